#include "world/SpawnManager.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/SpawnParams.h"
#include "world/Terrain.h"
#include "world/scenery/Ocean.h"

namespace vantrel {

FIELDS(SpawnManager::QueuedSpawn, spawnParams, spawnFlags, minPosX)
FIELDS(SpawnManager, spawnLayer, groundLayerMask, spawnDistance, spawnStepSize, initialOffScreenSpawnOffset,
       depthOffset)

using SpawnFlags = SpawnManager::SpawnFlags;

static bool Has(SpawnFlags flags, SpawnFlags one) { return (int(flags) & int(one)) != 0; }
// Halves go to the even neighbour, not away from 0 as with lround.
static int Round(float value) { return int(std::nearbyint(value)); }

static int DrawSeparation(const SpawnParams& params)
{
    return Round(Random::Range(params.minSeparation, params.maxSeparation) * params.SeparationMultiplier());
}

std::string SpawnManager::FindFault() const { return spawnStepSize < 1 ? "spawnStepSize: at least 1" : ""; }

void SpawnManager::OnCreated()
{
    Ref<SpawnManager>& instance = (*s_instances)[size_t(spawnLayer)];
    if (instance)
        Log::Error("Replacing spawn manager for spawn layer: ", EnumName(spawnLayer));
    instance = this;
    ListenForLife(Location::Loaded, &SpawnManager::OnLocationLoaded);
    ListenForLife(Location::Unloaded, &SpawnManager::OnLocationUnloaded);
    ListenForLife(Location::OriginChanged, &SpawnManager::OnLocationOriginChanged);
    m_container = &TransformUtils::CreateChild(EnumName(spawnLayer), &GetTransform()).GetObject();
}

void SpawnManager::Reset()
{
    SetEnabled(false);
    SetEnabled(true);
}

void SpawnManager::OnLocationLoaded()
{
    m_randomState = RandomUtils::InitialState();
    if (!Pool::Instance())
        return;
    const Location::SpawnSettings& settings = Location::Instance()->spawnSettings;
    if (spawnLayer == SpawnLayer::Game)
        for (const QueuedSpawn& queued : settings.initialQueuedSpawns)
            QueueSpawn(*queued.spawnParams, queued.spawnFlags, queued.minPosX, queued.onSpawn);
    const auto& available = spawnLayer == SpawnLayer::Clouds ? settings.cloudSpawnParams
                            : spawnLayer == SpawnLayer::NPCs ? settings.npcSpawnParams
                                                             : settings.spawnParams;
    for (const Ref<SpawnParams>& params : available)
        m_availableSpawns.push_back(&RegisterSpawnParams(*params));
}

void SpawnManager::OnLocationUnloaded() { ReleaseAllResources(); }

void SpawnManager::ReleaseAllResources()
{
    for (const Ref<SpawnManager>& manager : *s_instances)
        if (manager)
            manager->ReleaseResources();
}

void SpawnManager::ReleaseResources()
{
    ClearCurrentSpawns();
    m_availableSpawns.clear();
    m_spawnInfoList.clear();
}

void SpawnManager::ClearCurrentSpawns()
{
    for (SpawnInfo& info : m_spawnInfoList)
        for (const auto& table : info.poolTables) {
            // By index: what is taken back may bring in something else.
            for (size_t i = 0; i < table->ActiveObjects().size(); i++)
                if (Object* object = table->ActiveObjects()[i])
                    table->Despawn(*object);
            table->Update();
        }
    m_minSpawnPosX = 0;
    m_currentPosX = NotStarted;
    m_queuedSpawns.clear();
    m_spawnAvoidances.clear();
}

void SpawnManager::OnLocationOriginChanged(Vec3 offset)
{
    TransformUtils::MoveChildren(m_container->GetTransform(), offset);
    int offsetX = Round(offset.x);
    m_minSpawnPosX += offsetX;
    if (m_currentPosX != NotStarted)
        m_currentPosX += offsetX;
    for (QueuedSpawn& queued : m_queuedSpawns)
        queued.minPosX += offsetX;
    for (SpawnInfo& info : m_spawnInfoList)
        info.lastSpawnPosX += offsetX;
    for (SpawnAvoidanceInfo& avoidance : m_spawnAvoidances) {
        avoidance.startPos += offset;
        avoidance.endPos += offset;
    }
}

SpawnManager::SpawnInfo& SpawnManager::RegisterSpawnParams(SpawnParams& spawnParams)
{
    for (SpawnInfo& info : m_spawnInfoList)
        if (info.spawnParams.Get() == &spawnParams)
            return info;
    SpawnInfo& info = m_spawnInfoList.emplace_back();
    info.spawnParams = &spawnParams;
    auto addTables = [](const std::vector<Ref<Object>>& prefabs, std::vector<std::shared_ptr<PoolTable>>& tables) {
        for (const Ref<Object>& prefab : prefabs)
            if (auto table = Pool::GetTable(prefab))
                tables.push_back(std::move(table));
    };
    addTables(spawnParams.prefabs, info.poolTables);
    addTables(spawnParams.indirectPrefabs, info.poolTables);
    addTables(spawnParams.additionalCountedPrefabs, info.additionalCountedPoolTables);
    return info;
}

void SpawnManager::QueueSpawn(SpawnParams& spawnParams, SpawnFlags spawnFlags, int minPosX, OnSpawnDelegate onSpawn)
{
    RegisterSpawnParams(spawnParams);
    auto after = std::find_if(m_queuedSpawns.begin(), m_queuedSpawns.end(),
                              [minPosX](const QueuedSpawn& one) { return one.minPosX > minPosX; });
    m_queuedSpawns.insert(after, {&spawnParams, spawnFlags, minPosX, std::move(onSpawn)});
}

void SpawnManager::AddSpawnAvoidance(Vec3 startPos, Vec3 endPos)
{
    if (float(m_minSpawnPosX) >= std::floor(endPos.x))
        return;
    auto after = std::find_if(m_spawnAvoidances.begin(), m_spawnAvoidances.end(),
                              [&](const SpawnAvoidanceInfo& one) { return one.startPos.x >= startPos.x; });
    m_spawnAvoidances.insert(after, {startPos, endPos});
}

void SpawnManager::RecalculateSeparation(const std::string& category)
{
    for (SpawnInfo& info : m_spawnInfoList)
        if (info.spawnParams->category == category)
            info.separation = DrawSeparation(*info.spawnParams);
}

void SpawnManager::OnFixedStep()
{
    if (!Location::Instance() || !Terrain::Instance() || !MainCamera::Instance())
        return;
    SeededSection seeded(m_randomState, this);
    float depth = Terrain::Instance()->GetTransform().WorldPosition().z;
    int left = MainCamera::Instance()->GetCameraLeftPosX(depth);
    int right = MainCamera::Instance()->GetCameraRightPosX(depth);
    UpdateCulling(left);
    // In the first steps of a new world the camera has no place yet, and shows nothing.
    if (left < right)
        UpdateSpawning(left, right);
}

void SpawnManager::UpdateCulling(int cameraLeftPosX)
{
    float maxX = std::ceil(Terrain::Instance()->GetMaxBoundsX());
    for (const SpawnInfo& info : m_spawnInfoList) {
        float minX = float(cameraLeftPosX - info.spawnParams->cullBehindDistance);
        for (const auto& table : info.poolTables)
            for (size_t i = 0; i < table->ActiveObjects().size(); i++) {
                Object* object = table->ActiveObjects()[i];
                if (object && (object->WorldPosition().x < minX || object->WorldPosition().x > maxX))
                    Pool::Despawn(object);
            }
    }
}

void SpawnManager::UpdateSpawning(int cameraLeftPosX, int cameraRightPosX)
{
    if (m_currentPosX == NotStarted) {
        m_minSpawnPosX = m_currentPosX = cameraLeftPosX - initialOffScreenSpawnOffset;
        for (SpawnInfo& info : m_spawnInfoList) {
            info.separation = 0;
            info.lastSpawnPosX = m_currentPosX;
        }
    }
    m_currentPosX = std::max(m_currentPosX, cameraLeftPosX);
    int stepSize = std::max(spawnStepSize, 1);
    while (m_currentPosX < cameraRightPosX + spawnDistance) {
        Ground ground;
        if (!FindGround(ground)) {
            // Over a gap the walk goes on; where the slope ends it waits for more.
            if (float(m_currentPosX) >= Terrain::Instance()->GetMaxBoundsX())
                return;
            m_currentPosX += stepSize;
            continue;
        }
        int limit = INT_MAX, jumpPosX = INT_MAX, posX = m_currentPosX;
        if (PassAvoidances(limit))
            continue;
        bool hasSpawned = SpawnQueued(ground, limit, jumpPosX);
        if (jumpPosX != INT_MAX)
            m_currentPosX = jumpPosX;
        else if (hasSpawned || SpawnAvailable(ground, limit))
            // Things without any clearance would stand in one place for ever.
            m_currentPosX = std::max(m_currentPosX, posX + 1);
        else
            m_currentPosX += stepSize;
    }
}

void SpawnManager::WalkTo(int posX)
{
    for (const QueuedSpawn& queued : m_queuedSpawns)
        if (queued.spawnParams->Radius() == 0 && queued.minPosX >= m_currentPosX)
            posX = std::min(posX, queued.minPosX);
    m_currentPosX = posX;
}

bool SpawnManager::FindGround(Ground& ground) const
{
    PhysicsManager* physics = PhysicsManager::Instance();
    if (!physics ||
        !physics->GetDynamicHeightAndNormal(float(m_currentPosX), groundLayerMask, ground.height, ground.normal))
        return false;
    ground.slope = -GeometryUtils::RotationFromUp(ground.normal);
    ground.category = Terrain::Instance()->GetChunkCategory(float(m_currentPosX));
    return true;
}

bool SpawnManager::PassAvoidances(int& limit)
{
    bool hasPassed = false;
    for (; !m_spawnAvoidances.empty(); m_spawnAvoidances.erase(m_spawnAvoidances.begin())) {
        const SpawnAvoidanceInfo& next = m_spawnAvoidances.front();
        if (next.startPos.x > float(m_currentPosX)) {
            limit = Round(next.startPos.x);
            break;
        }
        m_minSpawnPosX = std::max(m_minSpawnPosX, int(std::ceil(next.endPos.x)));
        WalkTo(std::max(m_currentPosX, m_minSpawnPosX));
        hasPassed = true;
    }
    return hasPassed;
}

bool SpawnManager::SpawnQueued(const Ground& ground, int& limit, int& jumpPosX)
{
    for (size_t i = 0; i < m_queuedSpawns.size(); i++) {
        const QueuedSpawn& queued = m_queuedSpawns[i];
        if (m_currentPosX < queued.minPosX) {
            int startPosX = queued.minPosX - queued.spawnParams->leftClearance;
            if (m_currentPosX < startPosX)
                limit = std::min(limit, startPosX);
            else
                jumpPosX = std::min(jumpPosX, queued.minPosX);
            continue;
        }
        SpawnInfo& info = RegisterSpawnParams(*queued.spawnParams);
        if (!CanSpawn(info, ground, INT_MAX, queued.spawnFlags))
            continue;
        // Out of the queue first: what is placed may queue more.
        OnSpawnDelegate onSpawn = queued.onSpawn;
        m_queuedSpawns.erase(m_queuedSpawns.begin() + ptrdiff_t(i));
        Object* spawned = Spawn(info, ground);
        if (spawned && onSpawn)
            onSpawn(*spawned);
        jumpPosX = INT_MAX;
        return true;
    }
    return false;
}

bool SpawnManager::SpawnAvailable(const Ground& ground, int limit)
{
    for (SpawnInfo* info : m_availableSpawns)
        if (CanSpawn(*info, ground, limit, SpawnFlags::None)) {
            Spawn(*info, ground);
            return true;
        }
    return false;
}

bool SpawnManager::CanSpawn(SpawnInfo& info, const Ground& ground, int limit, SpawnFlags flags)
{
    const SpawnParams& params = *info.spawnParams;
    if (params.PreventSpawning())
        return false;
    if (!Has(flags, SpawnFlags::IgnoreSlope) && (ground.slope < params.minSlope || ground.slope > params.maxSlope))
        return false;
    if (!IsDistanceAllowed(params, flags))
        return false;
    float elevation = ground.height - Location::Instance()->AccumulatedOriginOffset().y;
    if (params.checkElevation && (elevation < params.minElevation || elevation > params.maxElevation))
        return false;
    if (params.Radius() > 0 &&
        (m_currentPosX - m_minSpawnPosX < params.leftClearance || limit - m_currentPosX < params.rightClearance))
        return false;

    int gap = m_currentPosX - info.lastSpawnPosX;
    if (info.grouping && gap > 2 * params.Radius()) {
        info.grouping = false;
        return false;
    }
    if (!info.grouping && gap < info.separation)
        return false;
    if (!CheckActiveCount(info, flags))
        return false;

    const auto &black = params.blackListCurves, &white = params.whiteListCurves;
    if (!black.empty() &&
        (params.blackListCurveDistance == 0 ? Contains(black, ground.category)
                                            : Terrain::Instance()->ContainsAnyChunkCategories(
                                                  float(m_currentPosX), float(params.blackListCurveDistance), black)))
        return false;
    if (!white.empty() && !Contains(white, ground.category))
        return false;
    return Has(flags, SpawnFlags::IgnoreSlope) || !params.checkHeightDelta || IsHeightDeltaAllowed(params, ground);
}

bool SpawnManager::IsDistanceAllowed(const SpawnParams& params, SpawnFlags flags) const
{
    if (Has(flags, SpawnFlags::IgnoreDistance) || params.IgnoreRequiredDistance())
        return true;
    float distance = float(m_currentPosX) - Location::Instance()->AccumulatedOriginOffset().x;
    return distance >= float(params.requiredDistance) &&
           (!params.checkMaxDistance || distance <= float(params.maxDistance));
}

bool SpawnManager::IsHeightDeltaAllowed(const SpawnParams& params, const Ground& ground) const
{
    float posX = float(m_currentPosX + params.rightClearance);
    auto height = PhysicsManager::Instance()->GetDynamicHeight(posX, groundLayerMask);
    if (!height)
        return false;
    float delta = (*height - ground.height) * (params.matchSlopeRotation ? Cos(ground.slope) : 1);
    return params.minHeightDelta <= delta && delta <= params.maxHeightDelta;
}

bool SpawnManager::CheckActiveCount(const SpawnInfo& info, SpawnFlags flags) const
{
    if (Has(flags, SpawnFlags::IgnoreSpawnLimit))
        return true;
    const SpawnParams& params = *info.spawnParams;
    int count = 0, additional = 0;
    for (const auto& table : info.poolTables)
        count += table->ActiveCount();
    for (const auto& table : info.additionalCountedPoolTables)
        additional += table->ActiveCount();
    return count + std::max(0, additional - params.maxAdditionalActiveSpawns) <
           Round(float(params.maxActiveSpawns) * params.MaxActiveSpawnsMultiplier());
}

// The order of the draws is what a run's props depend on: the offset comes before what is spawned.
Vec3 SpawnManager::DrawOffset(const SpawnParams& params) const
{
    float height = params.terrainHeightOffset + Random::Value() * params.randomTerrainHeightOffset;
    return {0, height, depthOffset + params.depthOffset.GetRandomValue()};
}

Object* SpawnManager::SpawnInstance(const SpawnParams& params, Vec3 position, const Quat& rotation)
{
    Object* spawned = Pool::Spawn(Random::Pick(params.prefabs).Get(), position, rotation);
    if (spawned)
        spawned->SetParent(m_container);
    return spawned;
}

Object* SpawnManager::Spawn(SpawnInfo& info, const Ground& ground)
{
    const SpawnParams& params = *info.spawnParams;
    Vec3 position{float(m_currentPosX), Location::Instance()->AccumulatedOriginOffset().y,
                  Terrain::Instance()->GetTransform().WorldPosition().z};
    Vec3 offset = DrawOffset(params);
    float surface = ground.height - Terrain::Instance()->SinksBy(position.x, offset.z);
    if (params.matchTerrainHeight)
        position.y = surface;
    if (Ref<Ocean> ocean = Ocean::Instance(); ocean && params.offsetHeightFromOcean) {
        // Waves aren't known beyond the view.
        float water = ocean->GetHeight(position.x).value_or(ocean->SeaLevel());
        if (surface < water)
            position.y = water;
    }
    Object* spawned = SpawnInstance(
        params, position + offset, params.matchSlopeRotation ? GeometryUtils::QuaternionFromUp(ground.normal) : Quat());
    info.lastSpawnPosX = m_currentPosX;
    m_minSpawnPosX = std::max(m_minSpawnPosX, m_currentPosX + params.Radius());
    info.grouping = params.groupable && Random::Value() <= params.groupChance;
    WalkTo(m_minSpawnPosX + (info.grouping ? params.Radius() : spawnStepSize));
    info.separation = DrawSeparation(params);
    return spawned;
}

Object* SpawnManager::ManualSpawn(SpawnParams& spawnParams, Vec3 position, const Quat& rotation, SpawnFlags spawnFlags)
{
    if (spawnParams.PreventSpawning() || !CheckActiveCount(RegisterSpawnParams(spawnParams), spawnFlags) ||
        !IsDistanceAllowed(spawnParams, spawnFlags))
        return nullptr;
    auto contains = [&](const std::vector<std::string>& categories) {
        return Terrain::Instance() && Terrain::Instance()->ContainsAnyChunkCategories(
                                          float(m_currentPosX), float(spawnParams.blackListCurveDistance), categories);
    };
    if (!spawnParams.blackListCurves.empty() && contains(spawnParams.blackListCurves))
        return nullptr;
    if (!spawnParams.whiteListCurves.empty() && !contains(spawnParams.whiteListCurves))
        return nullptr;
    Object* spawned = SpawnInstance(spawnParams, position + DrawOffset(spawnParams), rotation);
    if (spawned && spawned->IsStatic() && spawnParams.Radius() > 0) {
        Vec3 radius{float(spawnParams.Radius()), 0, 0};
        AddSpawnAvoidance(spawned->WorldPosition() - radius, spawned->WorldPosition() + radius);
    }
    return spawned;
}

} // namespace vantrel
