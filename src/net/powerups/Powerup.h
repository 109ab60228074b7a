// Something that one player does to himself or to others, on each of their devices. Its kinds derive from this one.
#pragma once

#include "world/Location.h"

#include <string>

namespace vantrel {

class Sound;
class SpeechBag;

enum class PowerupTarget { Myself, AllOthers, SingleOther, Leader, All };

// The template's name is what travels. A player who is hit gets a copy of it.
class Powerup : public Component, public CrateContent {
    COMPONENT(Powerup, Component)
public:
    std::string displayName;
    std::string iconName;
    PowerupTarget target = PowerupTarget::Myself;
    Ref<Sound> soundOnUse;
    // One line is said by the user, the others by those it was meant for: when it has hit them, and when it has missed.
    Ref<SpeechBag> speechOnApply;
    Ref<SpeechBag> speechOnHit;
    Ref<SpeechBag> speechOnDenied;

    // Who used it.
    int OwnerPlayerUID() const { return m_ownerPlayerUID; }
    // Called on the user's device.
    virtual void OnPowerupUsed();
    // Called on the copy of the player who is hit, right after it was made.
    virtual void OnPowerupApplied(int ownerPlayer) { m_ownerPlayerUID = ownerPlayer; }

private:
    int m_ownerPlayerUID = 0;
};

} // namespace vantrel
