// What items, missions and tricks change about the hero's body: how fast he gets, how he jumps and turns, how soon he
// is up again. A body without the tunable stays as it is.
#pragma once

#include "engine/system/Range.h"
#include "player/ModifiableValue.h"
#include "player/Modifier.h"

namespace vantrel {

class AttachNode;

// Hooks its callbacks into a body's tunables. One place names them, for coming and for going.
class Modifier_Tunables : public Modifier_PlayerBase {
protected:
    virtual void Hook(Player& player, bool on) = 0;

    template <class T, class Owner>
    static void Hook(ModifierChain<T>& chain, Owner* owner, void (Owner::*change)(T&), bool on)
    {
        if (on)
            chain.Add(owner, change);
        else
            chain.Remove(owner, change);
    }

private:
    void ApplyToPlayer(Player& player) final { Hook(player, true); }
    void RemoveFromPlayer(Player& player) final { Hook(player, false); }
};

class Modifier_PlayerMaxSpeed : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerMaxSpeed, Modifier_Tunables)
public:
    float maxSpeedToAdd = 10;

private:
    void Hook(Player& player, bool on) override;
    void ModifyMaxSpeed(float& value) { value += maxSpeedToAdd; }
};

// The nearer the threat, the faster the hero.
class Modifier_PlayerEscapeBoost : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerEscapeBoost, Modifier_Tunables)
public:
    // Up to the first distance it acts in full, from the second on not at all.
    FloatRange threatDistance{10, 30};
    float maxSpeedToAdd = 10;
    float groundAccelerationToAdd = 10;

protected:
    void OnFrame() override;

private:
    void Hook(Player& player, bool on) override;
    void ModifyMaxSpeed(float& value) { value += m_ratio * maxSpeedToAdd; }
    void ModifyGroundAcceleration(float& value) { value += m_ratio * groundAccelerationToAdd; }

    float m_ratio = 0;
};

class Modifier_PlayerGravity : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerGravity, Modifier_Tunables)
public:
    float gravityMultiplier = 1.5f;

private:
    void Hook(Player& player, bool on) override;
    void ModifyGravity(float& value) { value *= gravityMultiplier; }
};

class Modifier_PlayerGroundAcceleration : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerGroundAcceleration, Modifier_Tunables)
public:
    float accelerationToAdd = 10;

private:
    void Hook(Player& player, bool on) override;
    void ModifyGroundAcceleration(float& value) { value += accelerationToAdd; }
};

class Modifier_PlayerJump : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerJump, Modifier_Tunables)
public:
    float jumpImpulseToAdd = 20;

private:
    void Hook(Player& player, bool on) override;
    void ModifyJumpImpulse(float& value) { value += jumpImpulseToAdd; }
};

// The wind carries the hero further along the way that he faces.
class Modifier_PlayerGlide : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerGlide, Modifier_Tunables)
public:
    float lateralDragToAdd = 20;

private:
    void Hook(Player& player, bool on) override;
    void ModifyLateralDrag(float& value) { value += lateralDragToAdd; }
};

class Modifier_PlayerInputRotationSpeed : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerInputRotationSpeed, Modifier_Tunables)
public:
    // Degrees a second.
    float inputRotationSpeedToAdd = 90;

private:
    void Hook(Player& player, bool on) override;
    void ModifyInputRotationSpeed(float& value) { value += inputRotationSpeedToAdd; }
};

// Survives harder landings.
class Modifier_PlayerHardLanding : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerHardLanding, Modifier_Tunables)
public:
    float speedToAdd = 10;

private:
    void Hook(Player& player, bool on) override;
    void ModifySpeed(float& value) { value += speedToAdd; }
};

class Modifier_PlayerSnowball : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerSnowball, Modifier_Tunables)
public:
    float lifetimeMultiplier = 1;
    float growRateMultiplier = 1;

private:
    void Hook(Player& player, bool on) override;
    void ModifySnowballLifetime(float& value) { value *= lifetimeMultiplier; }
    void ModifySnowballGrowRate(float& value) { value *= growRateMultiplier; }
};

// Opens or closes a seat on the hero's body.
class Modifier_PlayerAttachNode : public Modifier_Tunables {
    COMPONENT(Modifier_PlayerAttachNode, Modifier_Tunables)
public:
    std::string attachNodeName;
    bool locked = false;

    bool CheckAttachNode(const AttachNode& attachNode) const;

private:
    void Hook(Player& player, bool on) override;
    void ModifyLocked(bool& value) { value = locked; }
};

// Changes how long the hero lies, once in each fall.
class Modifier_PlayerRecovery : public Modifier_PlayerBase {
    COMPONENT(Modifier_PlayerRecovery, Modifier_PlayerBase)
public:
    float recoveryTimeToAdd = -1;

private:
    void ApplyToPlayer(Player& player) override;
};

} // namespace vantrel
