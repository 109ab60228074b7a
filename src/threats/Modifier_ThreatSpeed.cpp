#include "threats/Modifier_ThreatSpeed.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(Modifier_ThreatSpeed, heightIncrease, closeSpeedMultiplier, closeSpeedIncrease, farSpeedMultiplier,
       farSpeedIncrease)

float Modifier_ThreatSpeed::Sum(float Modifier_ThreatSpeed::*field)
{
    float sum = 0;
    for (const Modifier_ThreatSpeed* one : Instances())
        sum += one->*field;
    return sum;
}

float Modifier_ThreatSpeed::Product(float Modifier_ThreatSpeed::*field)
{
    float product = 1;
    for (const Modifier_ThreatSpeed* one : Instances())
        product *= one->*field;
    return product;
}

void Modifier_ThreatSpeed::Apply(float& closeSpeed, float& farSpeed)
{
    closeSpeed = closeSpeed * CombinedCloseSpeedMultiplier() + CombinedCloseSpeedIncrease();
    farSpeed = farSpeed * CombinedFarSpeedMultiplier() + CombinedFarSpeedIncrease();
}

} // namespace vantrel
