// Out of the snow on rockets. The flight steers itself above the slope; the player only chooses between low and high.
#pragma once

#include "engine/system/Range.h"
#include "player/Player.h"

namespace vantrel {

class FXTrail;
class JetpackSounds;

class Player_SecondChance : public Player {
    COMPONENT(Player_SecondChance, Player)
public:
    // Real seconds in which time finds back to its own pace.
    float timeTransitionDuration = 5;
    Ref<Object> activationEffect, activeEffect, warnEffect;
    float lifetime = 16;
    // Seconds after the start.
    float warnAtTime = 14;
    std::vector<Ref<ParticleSystem>> particleSystems;
    Ref<FXTrail> trailPrefab;

    float targetHeightAboveGround = 5;
    float targetHeightAboveGroundLiftInput = 30;
    // The highest ground of this stretch counts.
    float heightLookAheadDistance = 40;
    int heightLookAheadRays = 4;
    float heightSpringConstant = 100;
    float heightDampingConstant = 10;
    float maxSpringAccel = 800;
    float collisionLookaheadSec = 0.2f;
    float minForwardSpeed = 30;
    float maxForwardSpeed = 80;
    float forwardAccel = 15;
    float maxDownwardSpeed = 100;
    // The share of the spring that also pulls the hero down. At 0 only gravity does.
    float springDownwardFactor = 0;
    float verticalVelocityFilter = 8;

    // The harder the spring pulls up, the more the figure tilts backwards.
    FloatRange rotationVerticalAccelRange{-30, 1};
    Vector3Range rotationRange{{0, 0, -40}, {0, 0, 120}};
    float rotationFilterCW = 1.2f;
    float rotationFilterCCW = 2.5f;
    Ref<Object> rotationPivot;
    Ref<Transform> particleSystemsRoot;
    Ref<JetpackSounds> jetpackSounds;

    float releaseForwardSpeed = 50;
    float releaseUpSpeed = -15;
    Vec3 releasePositionOffset{0, 0.1f, 0};
    Level releaseIgnitionLevel = Level::Yellow;
    Ref<Object> releaseEffect;

    // With the body that flew, and the one that rides again.
    static inline StaticEvent<Player_SecondChance&, Player&> OnPlayerReleased;

    void ReleasePlayer();
    void WarnPlayer() { ShowEffect(warnEffect); }
    void UpdatePlayerMovement();
    void UpdateEffects(float timeRemaining);

    Level IgnitionLevel() const override { return Level::None; }
    bool CanIgniteToLevel(Level) const override { return false; }
    bool Ignite(Level) override { return false; }
    float LiftInput() const override { return GetActor().LiftInput(); }
    void SetLiftInput(float liftInput) override { GetActor().SetLiftInput(liftInput); }
    bool HasTimeToLive() const override { return true; }
    float TimeToLiveRatio() const override { return lifetime > 0 ? m_state.releaseTimer / lifetime : 0; }
    bool CanDieByAvalanche() const override { return false; }
    bool CanMount(InteractionTrigger& interactionTrigger, bool forceInstantRemount) override;
    bool CanMount(PlayerSkierMountTrigger& mountTrigger, bool forceInstantRemount) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    static constexpr int MaxHits = 5;

    struct State {
        float releaseTimer = 0;
        float warnTimer = 0;
        float initialTimeScale = 1;
        // By the real clock.
        double enabledTime = 0;
        float springAccel = 0;
        Quat targetRotation;
    };

    void ShowEffect(const Ref<Object>& effect);
    void EaseTimeScale() const;
    float GroundLevelAhead();
    void TurnPivot();

    State m_state;
    std::array<RayHit2D, MaxHits> m_raycastResults;
    std::vector<Ref<Object>> m_activeEffects;
    std::vector<Ref<ParticleSystem>> m_particleSystemInstances;
};

} // namespace vantrel
