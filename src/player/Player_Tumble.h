// Crashed, and rolling down the slope until the hero gets up. Taps help.
#pragma once

#include "player/Player_Skier.h"

namespace vantrel {

class Player_Tumble : public Player_Skier {
    COMPONENT(Player_Tumble, Player_Skier)
public:
    struct TumbleSettings {
        RECORD(TumbleSettings)
        // Speed along the slope that the hero gets at the first touch of the ground.
        float initialTangentKickSpeed = 20;
        float initialKickTimeout = 0.25f;
        // On the ground the hero counts as tumbling for this many seconds, or until he is slower than this.
        float minTime = 1;
        float minSpeed = 10;
    };
    struct GetUpSettings {
        RECORD(GetUpSettings)
        // The body that the hero gets. Without it he becomes the mission's hero.
        Ref<Player> playerPrefab;
        bool getUpOnIgnite = true;
        // The hero gets up after maxDelay seconds. Where that isn't above 0 he gets up once he is no faster than
        // minSpeedOnGround, which is off below 0.
        float minSpeedOnGround = -1;
        float maxDelay = -1;
        float decayPerTap = 0.1f;
        float delayBetweenTaps = 0.2f;
        float kickForwardSpeed = 20;
        float kickUpSpeed = 10;
        float animationDuration = 1;
    };

    TumbleSettings tumbleSettings;
    GetUpSettings getUpSettings;

    static inline StaticEvent<Player&, Player&> OnPlayerGetUp;

    bool IsTumbling() const { return m_tumbleTimer > 0; }
    void AddRecoveryTime(float duration);
    void GetUp();
    void FinishGettingUp(Level ignitionLevel);

    bool AlwaysBreakCombo() const override { return true; }
    void SetLiftInput(float liftInput) override;
    bool Ignite(Level minIgnitionLevel) override;
    bool CanMount(InteractionTrigger& interactionTrigger, bool forceInstantRemount) override;
    bool CanMount(PlayerSkierMountTrigger& mountTrigger, bool forceInstantRemount) override;

protected:
    void OnTakeDamage(DamageFlags) override {}
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void UpdateInitialKick();
    void UpdateTimers();

    bool m_initialKickGiven = false;
    float m_initialKickTimer = 0;
    float m_tumbleTimer = 0;
    float m_getUpTimer = 0;
    float m_tapTimer = 0;
    bool m_tapping = false;
    float m_getUpAnimationTimer = 0;
};

} // namespace vantrel
