#include "world/SpawnParams.h"

#include "engine/content/Fields.h"
#include "world/Ride.h"
#include "world/SpawnModifiers.h"

namespace vantrel {

FIELDS(SpawnParams, category, prefabs, indirectPrefabs, additionalCountedPrefabs, maxActiveSpawns,
       maxAdditionalActiveSpawns, requiredDistance, checkMaxDistance, maxDistance, blackListCurves,
       blackListCurveDistance, whiteListCurves, leftClearance, rightClearance, minSeparation, maxSeparation, groupable,
       groupChance, minSlope, maxSlope, checkHeightDelta, minHeightDelta, maxHeightDelta, matchSlopeRotation,
       maxElevation, minElevation, checkElevation, terrainHeightOffset, randomTerrainHeightOffset,
       offsetHeightFromOcean, matchTerrainHeight, depthOffset, cullBehindDistance)
FIELDS(SpawnBlocker, distance, spawnLayer)
FIELDS(SpawnSeed, spawnParams, spawnFlags, count)

// What a SpawnSeed brings is queued for a place this far behind it. The walk has passed that, so all are placed as soon
// as there is room.
static constexpr int SeedOffsetX = -100;

std::string SpawnParams::FindFault() const
{
    if (prefabs.empty())
        return "prefabs: at least one";
    if (leftClearance < 0 || rightClearance < 0)
        return "leftClearance, rightClearance: 0 or more";
    return "";
}

bool SpawnParams::PreventSpawning() const { return Modifier_SpawnParamsPreventSpawning::Test(category); }
bool SpawnParams::IgnoreRequiredDistance() const { return Modifier_SpawnParamsIgnoreRequiredDistance::Test(category); }
float SpawnParams::SeparationMultiplier() const { return Modifier_SpawnParamsSeparationMultiplier::GetValue(category); }
float SpawnParams::MaxActiveSpawnsMultiplier() const { return Modifier_SpawnParamsMaxActiveSpawns::GetValue(category); }

void SpawnBlocker::OnEnabled()
{
    Vec3 start = GetTransform().WorldPosition();
    if (Ref<SpawnManager> spawner = SpawnManager::GetInstance(spawnLayer))
        spawner->AddSpawnAvoidance(start, start + Vec3{distance, 0, 0});
}

void SpawnSeed::OnEnabled()
{
    Ref<SpawnManager> spawner = SpawnManager::GetInstance(SpawnLayer::Game);
    if (!spawner || !spawnParams || !Ride::Now())
        return;
    int posX = int(std::floor(GetTransform().WorldPosition().x)) + SeedOffsetX;
    for (int i = 0; i < count; i++)
        spawner->QueueSpawn(*spawnParams, spawnFlags, posX);
}

} // namespace vantrel
