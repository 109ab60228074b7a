// Riding an animal or a vehicle, and how one gets off again: by damage, after a while, after some jumps, too high or
// too slow. What was ridden stays behind in the world.
#pragma once

#include "player/Player_Skier.h"

namespace vantrel {

class Player_Mounted : public Player_Skier {
    COMPONENT(Player_Mounted, Player_Skier)
public:
    struct DismountSettings {
        RECORD(DismountSettings)
        // The body that the hero gets. Without it he becomes the mission's hero.
        Ref<Player> overridePrefab;
        Ref<Object> mounteePrefab;
        Level ignitionLevel = Level::None;
        Ref<Object> effectPrefab;
        ModelMesh::ModelEvent modelEvent{"detach"};
        Vec2 offset;
        bool allowTransferToAttachments = false;
        bool dontSendDamageEvent = false;
        bool transferIgnition = false;
        bool preserveRotation = false;
        float speedKick = 0;
        // The old mount as a rider on the next one. Without any it stays behind when the hero changes mounts.
        std::vector<Ref<Attachment>> mounteeAttachments;
    };
    // Each rule is off unless above 0, the number of jumps unless 0 or more.
    struct AutoDismountSettings {
        RECORD(AutoDismountSettings)
        float delay = -1;
        float height = -1;
        float heightLookAhead = 20;
        float minForwardSpeed = 0;
        bool enableMinForwardSpeed = false;
        int jumps = -1;
        float delayAfterMaxJumps = 1;
        float warnAtTimeRemaining = 1.5f;
        // The hero gets off only after the mount has slowed down and stood still.
        bool onlyWhenStopped = false;
        float groundDragWhenSlowing = 0.1f;
        float stoppedMinSpeed = 1;
        float stoppedFallbackTimeout = 5;
        std::string slowAnimationBool;
        float delayAfterStopped = 1;
        std::string stoppedAnimationBool;
    };
    enum class DetachState { Waiting, Slowing, Stopped };

    DismountSettings dismountSettings;
    AutoDismountSettings autoDismountSettings;

    static inline StaticEvent<Player_Mounted&> MountWillDetach;

    bool HasTimeToLive() const override { return HasAutoDismountTimer(); }
    bool HasAutoDismountTimer() const { return autoDismountSettings.delay > 0; }
    float TimeToLiveRatio() const override;
    Player* Dismount(const GettingOff& how) override;
    Player* OnMount(Player& newPlayer) override;
    // Shortens or lengthens this ride.
    void SetDetachTimer(float seconds) { m_detachTimer = seconds; }

protected:
    void OnDespawnAsLeader() override;
    void OnJump() override;
    void OnTakeDamage(DamageFlags damageFlags) override;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    bool CheckSpeed();
    bool CheckHeight();
    void UpdateDetachTimer();
    void WarnOnce();
    void AutoDismount(bool transfers);
    void LeaveMountee(const Quat& rotation);
    void ModifyStoppedParam(float& value);
    void ModifyGroundDrag(float& value);

    float m_detachTimer = 0;
    int m_jumpsUntilDetach = 0;
    bool m_detachWarningSoundPlayed = false;
    float m_greatestForwardSpeed = 0;
    DetachState m_detachState = DetachState::Waiting;
};

// The hero is locked in a block of ice that cracks piece by piece.
class Player_IceCube : public Player_Mounted {
    COMPONENT(Player_IceCube, Player_Mounted)
public:
    float delayBeforeAutoHit = 3;
    float landCrackSpeed = 30;
    int hitsToShatter = 3;
    Ref<MeshRenderer> iceCubeMesh;
    std::string crackShaderCutoffVar = "_OverlayCutoff";
    std::string crackShaderAlphaVar = "_OverlayAlpha";
    std::vector<float> crackShaderCutoffValues;
    std::vector<Ref<Object>> crackObjects;
    Ref<Object> mountEffectPrefab, crackEffectPrefab, shatterEffectPrefab;

    void Crack();

protected:
    bool HandleDamageCollision(DamageFlags damageFlags) override;
    void OnCollided(const Actor::ContactInfo& contact) override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void SpawnHere(const Ref<Object>& effect) const;
    void ShowCracks(float cutoff, float alpha);

    bool m_hasSpawnedMountEffect = false;
    int m_hitsReceived = 0;
    float m_autoHitTimer = 0;
};

} // namespace vantrel
