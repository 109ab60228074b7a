// The fire that tricks light behind the hero. It makes him faster and nothing can hurt him while it burns, and it lasts
// as long as he stays in the air.
#pragma once

#include "player/ModifiableValue.h"
#include "presentation/audio/Sound.h"
#include "presentation/effects/FXTrail.h"

namespace vantrel {

class Actor;
class Actor_Skier;
class SoundEffect;

class FlamePowerup : public Component {
    COMPONENT(FlamePowerup, Component)
public:
    enum class Level { None, Yellow, Red, Blue, SuperBlue };

    struct Flame {
        RECORD(Flame)
        bool available = true;
        // Seconds, from the first touch of the ground on.
        ModifiableFloat duration = 3;
        float speedIncrease = 5;
        float minSpeedIncrease = 0;
        // The kick when it is lit, as a share of the greatest speed.
        float minSpeedRatioOnIgnite = 0.65f;
        float lateralDragScale = 1;
        // Burns down in the air too.
        bool douseImmediately = false;
        Ref<ParticleSystem> fireParticlesPrefab;
        Ref<FXTrail> fireTrailPrefab;
        Ref<Sound> igniteSound;

        Ref<ParticleSystem> m_fireParticles;
        Ref<FXTrail> m_fireTrail;
        bool m_isFlaming = false;

        void SetRatio(float ratio);
        void Reset();

    private:
        void Show(float ratio);
    };

    Vec3 pivotOffset;
    Vec3 flameTrailOffset;
    Flame yellowFlame, redFlame, blueFlame, superBlueFlame;
    // From these shares of a glide on, particles show that the next flame is near.
    float stage1Ratio = 0.33f;
    Ref<ParticleSystem> stage1ParticlesPrefab;
    float stage2Ratio = 0.66f;
    Ref<ParticleSystem> stage2ParticlesPrefab;
    float directionFilter = 4;

    Actor* GetActor() const;
    // The body whose speed and drag the fire changes.
    void SetActor(Actor* actor);
    Transform* OffsetNode() const { return m_pivot ? m_pivot->Parent() : nullptr; }
    void SetOffsetNode(Transform* node);
    bool IsIgnited() const { return m_state.flameTimer > 0; }
    bool IsDwindling() const { return m_state.touchedGroundAfterIgnite; }
    bool IsEmitting() const;
    float FlameRatio() const { return m_state.activeFlame ? m_state.flameTimer / m_state.activeFlame->duration : 0; }
    Level IgnitionLevel() const { return m_state.activeLevel; }

    bool CanIgniteToLevel(Level level) const;
    // Null for a flame that this body can't have.
    const Flame* GetFlame(Level level) const { return const_cast<FlamePowerup*>(this)->GetFlame(level); }
    Flame* GetFlame(Level level);
    // Each call climbs a level. The highest has to be asked for.
    bool Ignite(Level minLevel);
    void RefillActiveLevel();
    // How near the next flame is, 0..1.
    void PreIgnite(float ratio);
    void Douse();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnLateFrame() override;
    void OnDestroyed() override { SetActor(nullptr); }

private:
    struct State {
        Level activeLevel = Level::None;
        Flame* activeFlame = nullptr;
        Flame* nextFlame = nullptr;
        float flameTimer = 0;
        bool touchedGroundAfterIgnite = false;
        bool wasEmittingFlameEffects = false;
        Vec3 filteredDir = Vec3::Right;
        float lastRatio = 0;
    };

    void GoOut();
    void KickSpeed();
    void ShowStage(ParticleSystem* particles, float threshold, float ratio) const;
    void ModifyMaxSpeed(float& value);
    void ModifyMinSpeed(float& value);
    void ModifyLateralDrag(float& value);

    Ref<Actor> m_actor;
    Ref<Actor_Skier> m_actorSkier;
    Ref<SoundEffect> m_soundEffect;
    Ref<Transform> m_pivot;
    Ref<ParticleSystem> m_stage1Particles, m_stage2Particles;
    State m_state;
};

} // namespace vantrel
