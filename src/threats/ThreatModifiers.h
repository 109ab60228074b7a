// What items and missions change about what chases.
#pragma once

#include "player/Modifier.h"

namespace vantrel {

class Threat;

// Makes whatever chases the hero faster and higher, for as long as it is switched on.
class Modifier_ThreatSpeed : public Modifier_List<Modifier_ThreatSpeed> {
    COMPONENT(Modifier_ThreatSpeed, Modifier_List<Modifier_ThreatSpeed>)
public:
    float heightIncrease = 5;
    float closeSpeedMultiplier = 1.25f;
    float closeSpeedIncrease = 5;
    float farSpeedMultiplier = 2;
    float farSpeedIncrease = 5;

    // Of all modifiers that are on, increases add up and multipliers multiply.
    static float CombinedHeightIncrease() { return Sum(&Modifier_ThreatSpeed::heightIncrease); }
    static float CombinedCloseSpeedMultiplier() { return Product(&Modifier_ThreatSpeed::closeSpeedMultiplier); }
    static float CombinedCloseSpeedIncrease() { return Sum(&Modifier_ThreatSpeed::closeSpeedIncrease); }
    static float CombinedFarSpeedMultiplier() { return Product(&Modifier_ThreatSpeed::farSpeedMultiplier); }
    static float CombinedFarSpeedIncrease() { return Sum(&Modifier_ThreatSpeed::farSpeedIncrease); }
    static void Apply(float& closeSpeed, float& farSpeed);

private:
    static float Sum(float Modifier_ThreatSpeed::*field);
    static float Product(float Modifier_ThreatSpeed::*field);
};

// Another threat takes over, and stays. It needs a hero to chase.
class Modifier_Threat : public Modifier {
    COMPONENT(Modifier_Threat, Modifier)
public:
    Needed<Threat> prefab;
    // From the hero.
    float startDistance = -200;

protected:
    void OnEnabled() override;
};

} // namespace vantrel
