#include "threats/ThreatModifiers.h"

#include "core/GameManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "player/Player.h"
#include "threats/Threat.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(Modifier_ThreatSpeed, heightIncrease, closeSpeedMultiplier, closeSpeedIncrease, farSpeedMultiplier,
       farSpeedIncrease)
FIELDS(Modifier_Threat, prefab, startDistance)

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

void Modifier_Threat::OnEnabled()
{
    Ref<Player> player = Player::Instance();
    if (!player) {
        Log::Warning("No player when spawning unstoppable threat");
        return;
    }
    if (Ref<Threat> before = Threat::Instance()) {
        Log::Warning("Destroying old unstoppable threat: ", before->Name());
        Destroy(&before->GetObject());
    }
    // This far behind the hero most of the ground has been taken away. GetExtrapolatedHeight tells where it would be.
    float x = player->GetTransform().WorldPosition().x + startDistance;
    float y = Terrain::Instance() ? Terrain::Instance()->GetExtrapolatedHeight(x) : 0;
    Instantiate(prefab.Get(), Vec3{x, y, 0}, Quat(),
                GameManager::Instance() ? &GameManager::Instance()->GetObject() : nullptr);
}

} // namespace vantrel
