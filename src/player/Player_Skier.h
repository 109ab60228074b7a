// Riding: what a landing means, what becomes of damage, and when a flip is done.
#pragma once

#include "player/Actor_Skier.h"
#include "player/Player.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

class FXAirEffect;
class FXBackflipEffect;

class Player_Skier : public Player {
    COMPONENT(Player_Skier, Player)
public:
    // What this body turns into. Without a template that doesn't happen.
    struct PlayerPrefabs {
        RECORD(PlayerPrefabs)
        Ref<Player> collision, piledrive, frozen, snowball;
    };
    struct EffectsSettings {
        RECORD(EffectsSettings)
        Ref<FXAirEffect> airEffectPrefab;
        Ref<Transform> airEffectTrailNode;
        float glideTrailTransitionDuration = 0.25f;
        Ref<FXBackflipEffect> backflipEffectPrefab;
        float softLandingSpeed = 10;
        // After this many seconds in the air a landing throws up snow or dust.
        float landingEffectAirTime = 0.45f;
    };
    struct PushAccelerationSettings {
        RECORD(PushAccelerationSettings)
        float maxSpeedForAirPush = 20;
        // Added in every step.
        float airPushSpeed = 0;
    };
    struct CollisionSettings {
        RECORD(CollisionSettings)
        Ref<Object> effectPrefab;
        bool playSoundsWhileInvulnerable = false;
        float kickSpeed = 0;
        float kickAngle = 30;
    };
    struct HardLandingSettings {
        RECORD(HardLandingSettings)
        float minNormalSpeed = 5;
        // Between the ground's normal and the body's up.
        float angle = 135;
        ModifiableFloat speed = 50;
    };
    struct HardWaterLandingSettings {
        RECORD(HardWaterLandingSettings)
        float minAngle = -45;
        float maxAngle = 135;
    };
    struct PiledriveMaterial {
        RECORD(PiledriveMaterial)
        Ref<PhysicsMaterial2D> material;
        Ref<Object> effectPrefab;
    };
    // Head first into something soft.
    struct PiledriveSettings {
        RECORD(PiledriveSettings)
        float angle = 150;
        float speed = 20;
        std::vector<PiledriveMaterial> allowedMaterials;
    };

    PlayerPrefabs playerPrefabs;
    EffectsSettings effectsSettings;
    PushAccelerationSettings pushAccelerationSettings;
    CollisionSettings collisionSettings;
    HardLandingSettings hardLandingSettings;
    HardWaterLandingSettings hardWaterLandingSettings;
    PiledriveSettings piledriveSettings;

    // Null for bodies that move otherwise, like birds.
    Actor_Skier* Skier() const { return m_skier; }
    bool IsGliding() const override;
    float LiftInput() const override { return GetActor().LiftInput(); }
    void SetLiftInput(float liftInput) override { GetActor().SetLiftInput(HeededInput(liftInput)); }
    void TakeDamage(DamageFlags damageFlags) override;
    bool ShouldPass(PassableCollisionHandler& handler, const Actor::ContactInfo& contact) override;
    bool ShouldBreak(BreakableCollisionHandler& handler, const Actor::ContactInfo& contact) override;
    bool IsHardLanding(const Actor::ContactInfo& contact, bool& isPiledrive) const;
    // Called before the body touches water.
    void OnPreEnterWater(Vec2 waterPosition, Vec2 waterNormal);

protected:
    virtual void OnJump() {}
    void PlayCollisionVO(VOSource* target) { SendVOEvent(VOEvent::Collide, target); }
    // Nothing else has dealt with the damage.
    virtual void OnTakeDamage(DamageFlags damageFlags);
    virtual void OnSoftLanding() {}
    // True when the damage is dealt with.
    virtual bool HandleDamageCollision(DamageFlags damageFlags);
    virtual bool HandlePiledriveCollision();

    bool OnFreeze() override;
    bool OnSnowball(SnowballTrigger& snowballTrigger) override;
    void OnCollided(const Actor::ContactInfo& contact) override;
    void OnPreMount() override;

    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnFixedStep() override;

private:
    struct State {
        float airTimer = 0;
        float groundTimer = 0;
        float glideTrailTimer = 0;
        bool wasInAir = false;
        // It has been upside down since it left the ground.
        bool flippedInAir = false;
    };

    bool IsCarriedByFire(const Actor::ContactInfo& contact) const;
    void Land();
    void UpdateInAir();
    void UpdateEffects();
    void FinishBackflip();
    void OnSkim() { Skimmed.Raise(*this); }
    bool CanPiledriveOnMaterial(const PhysicsMaterial2D* material) const;
    Vec3 PositionFor(const Player& prefab) const;

    Ref<Actor_Skier> m_skier;
    Ref<FXAirEffect> m_airEffect;
    Ref<FXBackflipEffect> m_backflipEffect;
    Ref<ParticleSystem> m_invulnerabilityGlow;
    State m_state;
};

} // namespace vantrel
