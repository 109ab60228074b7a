// What items and missions change about the world: what stands along the way and how close, and what chases.
#pragma once

#include "player/Modifier.h"
#include "world/SpawnManager.h"

namespace vantrel {

class Threat;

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

// Another threat takes over, and stays. It needs a player to chase.
class Modifier_Threat : public Modifier {
    COMPONENT(Modifier_Threat, Modifier)
public:
    Needed<Threat> prefab;
    // From the player.
    float startDistance = -200;

protected:
    void OnEnabled() override;
};

} // namespace vantrel
