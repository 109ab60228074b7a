// Held fast until something lets the hero go: in ice that taps crack, and asleep until the first bump.
#pragma once

#include "player/Player_Skier.h"

namespace vantrel {

class Player_Frozen : public Player_Skier {
    COMPONENT(Player_Frozen, Player_Skier)
public:
    // Seconds until the ice breaks by itself.
    float freezeTime = 10;
    float freezeDecayPerTap = 0.1f;
    float delayBetweenTaps = 0.2f;
    // Doesn't come from the pool: it has to destroy itself.
    Needed<Object> breakOutEffect;
    float breakOutKickForwardSpeed = 20;
    float breakOutKickUpSpeed = 10;
    Level breakOutIgnitionLevel = Level::Yellow;
    // Its material's _Cutoff runs from 1 to 0.
    Ref<Renderer> cracksSprite;
    std::vector<Ref<Sound>> crackSounds;

    // Raised with the body that is free.
    static inline StaticEvent<Player&> OnPlayerBreakOut;

    void BreakOut();
    bool IsFrozen() const override { return true; }
    void SetLiftInput(float liftInput) override;
    bool Ignite(Level minIgnitionLevel) override;
    bool CanMount(InteractionTrigger&, bool) override { return false; }
    bool CanMount(PlayerSkierMountTrigger&, bool) override { return false; }
    std::string FindFault() const override;

protected:
    void OnTakeDamage(DamageFlags) override { BreakOut(); }
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void ShowCracks() const;

    float m_freezeTimer = 0;
    float m_tapTimer = 0;
    bool m_tapping = false;
};

class Player_Sleeping : public Player_Skier {
    COMPONENT(Player_Sleeping, Player_Skier)
public:
    Ref<ModelRenderer> playerModel;
    // Seconds until the hero is seen to stir. Only a hit gets him up.
    float delayBeforeWake = 2;
    float breakOutKickForwardSpeed = 20;
    float breakOutKickUpSpeed = 3;
    // Doesn't come from the pool: it has to destroy itself.
    Needed<Object> breakOutEffect;

protected:
    bool HandleDamageCollision(DamageFlags damageFlags) override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    float m_wakeTimer = 0;
};

} // namespace vantrel
