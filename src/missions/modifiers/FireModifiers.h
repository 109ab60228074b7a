// What sets the hero on fire besides his flips, and what makes the fire better.
#pragma once

#include "missions/modifiers/BodyModifiers.h"
#include "player/Player.h"
#include "scoring/stunts/Stunts.h"

namespace vantrel {

class GhostBehaviour;

class Modifier_PlayerFlameMaxSpeed : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerFlameMaxSpeed, Modifier_Tunables)
public:
    float yellowSpeedToAdd = 5;
    float redSpeedToAdd = 10;
    float blueSpeedToAdd = 15;

protected:
    virtual ModifiableFloat* SpeedOf(Player& player) const;

private:
    void Hook(Player& player, bool on) override;
    void ModifySpeed(float& value);
};

// Raises the speed that fire keeps the hero at on the ground. He hardly ever reaches his greatest speed.
class Modifier_PlayerFlameMinSpeed : public Modifier_PlayerFlameMaxSpeed {
    COMPONENT(Modifier_PlayerFlameMinSpeed, Modifier_PlayerFlameMaxSpeed)
private:
    ModifiableFloat* SpeedOf(Player& player) const override;
};

class Modifier_PlayerFlameDuration : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerFlameDuration, Modifier_Tunables)
public:
    FlamePowerup::Level level = FlamePowerup::Level::Yellow;
    // Seconds.
    float durationToAdd = 1;

private:
    void Hook(Player& player, bool on) override;
    void ModifyDuration(float& value) { value += durationToAdd; }
};

class Modifier_PlayerBurnIgnite : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerBurnIgnite, Modifier_Tunables)
private:
    void Hook(Player& player, bool on) override;
    void ModifyIgniteOnBurn(bool& value) { value = true; }
};

class Modifier_PlayerBurnImmunity : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerBurnImmunity, Modifier_Tunables)
private:
    void Hook(Player& player, bool on) override;
    void ModifyImmuneToBurn(bool& value) { value = true; }
};

// Hears what happens in the run as long as there is a body that it is for.
class Modifier_PlayerEvents : public Modifier_PlayerBase {
protected:
    virtual void HearEvents(bool on) = 0;

private:
    // Listens once, however many bodies there are, or each event would be answered several times.
    void ApplyToPlayer(Player& player) final
    {
        RemoveFromPlayer(player);
        HearEvents(true);
    }
    void RemoveFromPlayer(Player&) final { HearEvents(false); }
};

// Lights the hero's fire when he goes through a cloud.
class Modifier_PlayerAbortCollisionIgnite : public Modifier_PlayerEvents {
    COMPONENT(Modifier_PlayerAbortCollisionIgnite, Modifier_PlayerEvents)
public:
    std::string collisionCategory = "cloud";
    FlamePowerup::Level minLevel = FlamePowerup::Level::Yellow;

private:
    void HearEvents(bool on) override;
    void OnAbortedCollision(Player& player, CollisionHandler& handler);
};

// Lights the hero's fire when he leaves a rock along which he has slid.
class Modifier_PlayerSlideIgnite : public Modifier_PlayerEvents {
    COMPONENT(Modifier_PlayerSlideIgnite, Modifier_PlayerEvents)
public:
    std::string collisionCategory = "rock";
    FlamePowerup::Level minLevel = FlamePowerup::Level::Yellow;

private:
    void HearEvents(bool on) override;
    void OnCollided(Player& player, const Actor::ContactInfo& contact);
    void OnLeftGround(Player& player);

    bool m_isSliding = false;
};

// Lights the hero's fire when he passes something in the middle of a trick.
class Modifier_PlayerTriggerTrickIgnite : public Modifier_PlayerEvents {
    COMPONENT(Modifier_PlayerTriggerTrickIgnite, Modifier_PlayerEvents)
public:
    std::string interactionTriggerCategory = "candycane";
    FlamePowerup::Level ignitionLevel = FlamePowerup::Level::Yellow;
    int stuntPoints = 200;
    std::string stuntDescription;

private:
    void HearEvents(bool on) override;
    void OnPassed(InteractionTrigger& trigger, Player& player);
};

class Modifier_PlayerDismountIgnite : public Modifier_PlayerBase {
    COMPONENT(Modifier_PlayerDismountIgnite, Modifier_PlayerBase)
public:
    // Categories of the mounts that count when the hero gets off.
    std::vector<std::string> dismountPlayerCategory;
    FlamePowerup::Level ignitionLevel = FlamePowerup::Level::Blue;
    Vec2 extraKickVelocity;

protected:
    void OnEnabled() override;

private:
    void OnDismounted(Player& previousPlayer, Player& player);
};

class Modifier_PlayerSpawnGhostIgnite : public Modifier_PlayerBase {
    COMPONENT(Modifier_PlayerSpawnGhostIgnite, Modifier_PlayerBase)
public:
    FlamePowerup::Level minLevel = FlamePowerup::Level::Blue;

protected:
    void OnEnabled() override;

private:
    void OnGhostSpawned(GhostBehaviour& ghost);
};

// Lights the hero's fire once in a run, as soon as he is there.
class Modifier_Ignition : public Modifier {
    COMPONENT(Modifier_Ignition, Modifier)
public:
    FlamePowerup::Level ignitionLevel = FlamePowerup::Level::Yellow;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    bool m_hasTriggered = false;
};

// Changes how long the hero has to glide for the next flame, in all bodies of these categories.
class Modifier_PlayerFlameDelay : public Modifier {
    COMPONENT(Modifier_PlayerFlameDelay, Modifier)
public:
    std::vector<std::string> playerCategories;
    // The flame that burns already while the hero glides for the next one.
    FlamePowerup::Level level = FlamePowerup::Level::None;
    float delayToAdd = 1;

    // Null when there is none.
    Stunt_Glide::GlideLevel* GetGlideLevel(const std::string& playerCategory) const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ModifyGlideDelay(float& value) { value += delayToAdd; }
};

} // namespace vantrel
