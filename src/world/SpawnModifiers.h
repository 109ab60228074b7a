// What items and missions change about what stands along the way, and how close.
#pragma once

#include "player/Modifier.h"
#include "world/SpawnManager.h"

namespace vantrel {

// All of these speak of the entries of one category.
class Modifier_SpawnParamsPreventSpawning : public Modifier_List<Modifier_SpawnParamsPreventSpawning> {
    COMPONENT(Modifier_SpawnParamsPreventSpawning, Modifier_List<Modifier_SpawnParamsPreventSpawning>)
public:
    std::string category;

    static bool Test(const std::string& category);
};

class Modifier_SpawnParamsIgnoreRequiredDistance : public Modifier_List<Modifier_SpawnParamsIgnoreRequiredDistance> {
    COMPONENT(Modifier_SpawnParamsIgnoreRequiredDistance, Modifier_List<Modifier_SpawnParamsIgnoreRequiredDistance>)
public:
    std::string category;

    static bool Test(const std::string& category);
};

class Modifier_SpawnParamsMaxActiveSpawns : public Modifier_List<Modifier_SpawnParamsMaxActiveSpawns> {
    COMPONENT(Modifier_SpawnParamsMaxActiveSpawns, Modifier_List<Modifier_SpawnParamsMaxActiveSpawns>)
public:
    std::string category;
    float maxActiveSpawnsMultiplier = 2;

    static float GetValue(const std::string& category);
};

class Modifier_SpawnParamsSeparationMultiplier : public Modifier_List<Modifier_SpawnParamsSeparationMultiplier> {
    COMPONENT(Modifier_SpawnParamsSeparationMultiplier, Modifier_List<Modifier_SpawnParamsSeparationMultiplier>)
public:
    std::string category;
    float separationMultiplier = 2;
    SpawnLayer spawnLayer = SpawnLayer::Game;

    static float GetValue(const std::string& category);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Recalculate() const;
};

} // namespace vantrel
