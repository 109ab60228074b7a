#include "missions/modifiers/WorldModifiers.h"

#include "core/GameManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "player/Player.h"
#include "threats/Threat.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(Modifier_SpawnParamsPreventSpawning, category)
FIELDS(Modifier_SpawnParamsIgnoreRequiredDistance, category)
FIELDS(Modifier_SpawnParamsMaxActiveSpawns, category, maxActiveSpawnsMultiplier)
FIELDS(Modifier_SpawnParamsSeparationMultiplier, category, separationMultiplier, spawnLayer)
FIELDS(Modifier_Threat, prefab, startDistance)

template <class T>
static bool HasAny(const std::string& category)
{
    const auto& all = T::Instances();
    return std::any_of(all.begin(), all.end(), [&](const T* one) { return one->category == category; });
}

template <class T>
static float Product(float T::*multiplier, const std::string& category)
{
    float product = 1;
    for (const T* one : T::Instances())
        if (one->category == category)
            product *= one->*multiplier;
    return product;
}

bool Modifier_SpawnParamsPreventSpawning::Test(const std::string& category)
{
    return HasAny<Modifier_SpawnParamsPreventSpawning>(category);
}

bool Modifier_SpawnParamsIgnoreRequiredDistance::Test(const std::string& category)
{
    return HasAny<Modifier_SpawnParamsIgnoreRequiredDistance>(category);
}

float Modifier_SpawnParamsMaxActiveSpawns::GetValue(const std::string& category)
{
    return Product(&Modifier_SpawnParamsMaxActiveSpawns::maxActiveSpawnsMultiplier, category);
}

float Modifier_SpawnParamsSeparationMultiplier::GetValue(const std::string& category)
{
    return Product(&Modifier_SpawnParamsSeparationMultiplier::separationMultiplier, category);
}

void Modifier_SpawnParamsSeparationMultiplier::OnEnabled()
{
    Super::OnEnabled();
    Recalculate();
}

void Modifier_SpawnParamsSeparationMultiplier::OnDisabled()
{
    Super::OnDisabled();
    Recalculate();
}

void Modifier_SpawnParamsSeparationMultiplier::Recalculate() const
{
    if (Ref<SpawnManager> spawner = SpawnManager::GetInstance(spawnLayer))
        spawner->RecalculateSeparation(category);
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
    // So far behind the ground has mostly been taken away.
    float x = player->GetTransform().WorldPosition().x + startDistance;
    float y = Terrain::Instance() ? Terrain::Instance()->GetExtrapolatedHeight(x) : 0;
    Instantiate(prefab.Get(), Vec3{x, y, 0}, Quat(),
                GameManager::Instance() ? &GameManager::Instance()->GetObject() : nullptr);
}

} // namespace vantrel
