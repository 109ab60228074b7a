#include "world/SpawnModifiers.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(Modifier_SpawnParamsPreventSpawning, category)
FIELDS(Modifier_SpawnParamsIgnoreRequiredDistance, category)
FIELDS(Modifier_SpawnParamsMaxActiveSpawns, category, maxActiveSpawnsMultiplier)
FIELDS(Modifier_SpawnParamsSeparationMultiplier, category, separationMultiplier, spawnLayer)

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

} // namespace vantrel
