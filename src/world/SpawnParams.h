// What the spawn managers place: which templates, where, how often, and how they sit on the ground.
#pragma once

#include "engine/system/Range.h"
#include "world/SpawnManager.h"

namespace vantrel {

class SpawnParams : public Component {
    COMPONENT(SpawnParams, Component)
public:
    // Modifiers call the entry by it.
    std::string category;

    // One of them each time.
    std::vector<Ref<Object>> prefabs;
    // Placed by others, but counted and taken back as if by this entry.
    std::vector<Ref<Object>> indirectPrefabs;
    // Count towards `maxActiveSpawns` as well, but for the first `maxAdditionalActiveSpawns` of them.
    std::vector<Ref<Object>> additionalCountedPrefabs;
    int maxActiveSpawns = 10;
    int maxAdditionalActiveSpawns = 0;

    // Units from where the run began.
    int requiredDistance = 0;
    bool checkMaxDistance = false;
    int maxDistance = 0;

    // Categories of ground: where it never stands, and, if any are named, where alone it does. With a distance, no
    // ground of the black list may begin that near ahead of it either.
    std::vector<std::string> blackListCurves;
    int blackListCurveDistance = 0;
    std::vector<std::string> whiteListCurves;

    // Free ground behind and ahead.
    int leftClearance = 1;
    int rightClearance = 1;
    // To the next one of the same entry.
    float minSeparation = 20;
    float maxSeparation = 40;
    // With this chance the next one stands right beside it, without separation.
    bool groupable = false;
    float groupChance = 0.5f;

    // Degrees, positive where the ground falls to the right.
    float minSlope = 30;
    float maxSlope = 90;
    // How much higher the ground may be at the end of `rightClearance` than here.
    bool checkHeightDelta = false;
    float minHeightDelta = -5;
    float maxHeightDelta = 0;
    bool matchSlopeRotation = true;
    // Above the place where the run began.
    float maxElevation = 0;
    float minElevation = 0;
    bool checkElevation = false;

    float terrainHeightOffset = 0;
    float randomTerrainHeightOffset = 0;
    // Floats where there is water.
    bool offsetHeightFromOcean = false;
    bool matchTerrainHeight = true;
    FloatRange depthOffset{0, 0};
    // This far behind the left edge of the picture it is taken back.
    int cullBehindDistance = 50;

    bool PreventSpawning() const;
    bool IgnoreRequiredDistance() const;
    float SeparationMultiplier() const;
    float MaxActiveSpawnsMultiplier() const;
    int Radius() const { return leftClearance + rightClearance; }
    std::string FindFault() const override;
};

// Keeps the ground ahead of a thing free.
class SpawnBlocker : public Component {
    COMPONENT(SpawnBlocker, Component)
public:
    float distance = 10;
    SpawnLayer spawnLayer = SpawnLayer::Game;

protected:
    void OnEnabled() override;
};

// Brings `count` more things, which are placed near it as soon as there is room.
class SpawnSeed : public Component {
    COMPONENT(SpawnSeed, Component)
public:
    Ref<SpawnParams> spawnParams;
    SpawnManager::SpawnFlags spawnFlags = SpawnManager::SpawnFlags::None;
    int count = 0;

protected:
    void OnEnabled() override;
};

} // namespace vantrel
