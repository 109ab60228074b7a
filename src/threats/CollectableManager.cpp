#include "threats/CollectableManager.h"

#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Collectable.h"
#include "threats/CollectableChain.h"
#include "world/Location.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(CollectableManager, collisionLayerMask, maxSpawnAheadDistance, minSpawnAheadDistance, stepDistance,
       maxHeightStepDistance, minHeightStepDistance, validAngleRange, speed, gravity, cullDistance,
       insideCaveCheckPeriod, minVelocityX)

// After a jump of the view the rider catches up over several fixed steps.
static constexpr int MostStepsAtOnce = 10;

CollectableManager::CollectableSpawnState::CollectableSpawnState(CollectableChain& prefab)
    : chainPrefab(&prefab), nextSpawnNodes(size_t(std::max(0, prefab.NodeCount())))
{
    RefreshCanSpawn();
    DrawSeparation();
}

void CollectableManager::CollectableSpawnState::RefreshCanSpawn()
{
    const Collectable* collectable = chainPrefab->collectablePrefab;
    enabled = collectable && collectable->CanSpawn() && !nextSpawnNodes.empty();
}

void CollectableManager::CollectableSpawnState::DrawSeparation()
{
    const auto& settings = chainPrefab->spawnSettings;
    distanceToNextSpawn = Random::Range(settings.minSeparation, settings.maxSeparation);
}

void CollectableManager::OnCreated()
{
    Super::OnCreated();
    m_container = &TransformUtils::CreateChild("Collectables", &GetTransform());
    ListenForLife(Location::Loaded, &CollectableManager::OnLocationLoaded);
    ListenForLife(Location::Unloaded, &CollectableManager::ClearCurrentSpawns);
    ListenForLife(Location::OriginChanged, &CollectableManager::OnLocationOriginChanged);
}

void CollectableManager::AddChainPrefabs(const std::vector<Ref<CollectableChain>>& chainPrefabs)
{
    for (const Ref<CollectableChain>& prefab : chainPrefabs) {
        if (!prefab)
            continue;
        if (!Contains(m_chainPrefabs, prefab) &&
            !(prefab->collectablePrefab && prefab->collectablePrefab->category == "token"))
            m_chainPrefabs.push_back(prefab);
        m_spawnStateList.emplace_back(*prefab);
    }
}

void CollectableManager::Clear()
{
    ClearCurrentSpawns();
    m_chainPrefabs.clear();
}

void CollectableManager::ClearCurrentSpawns()
{
    m_spawnStateList.clear();
    for (const Ref<CollectableChain>& chain : std::exchange(m_spawnedChains, {}))
        if (chain) {
            chain->DespawnAll();
            Pool::Despawn(chain.Get());
        }
}

void CollectableManager::RefreshCanSpawnStates()
{
    for (CollectableSpawnState& state : m_spawnStateList)
        state.RefreshCanSpawn();
}

void CollectableManager::MultiplySeparation(const CollectableChain& chainInstance, float amount)
{
    for (CollectableSpawnState& state : m_spawnStateList)
        if (state.chainPrefab->Name() == chainInstance.Name()) {
            state.separationMultiplier *= amount;
            return;
        }
    Log::Error("Unable to find state for chain: ", chainInstance.Name());
}

void CollectableManager::SpawnChain(CollectableChain& chainPrefab, const std::vector<PositionNode>& positionNodes)
{
    if (positionNodes.empty())
        return;
    CollectableChain* chain = TransformUtils::Spawn(&chainPrefab, m_container.Get());
    if (!chain)
        return;
    chain->GetTransform().SetWorldPosition(positionNodes.front().position);
    m_spawnedChains.push_back(chain);
    chain->SpawnChain(positionNodes);
}

void CollectableManager::AddClearRegion(CollectableClearRegion& region) { m_clearRegions.push_back(&region); }

void CollectableManager::RemoveClearRegion(const CollectableClearRegion& region)
{
    std::erase_if(m_clearRegions, [&](auto& one) { return !one || one.Get() == &region; });
}

// Each world begins with the same chances, whatever else has drawn some meanwhile.
void CollectableManager::OnLocationLoaded()
{
    m_randomState = RandomUtils::InitialState();
    SeededSection section(m_randomState, this);
    ClearCurrentSpawns();
    m_currentPosition = Location::Instance()->StartPos();
    m_currentNormal = Vec3::Up;
    m_currentAngle = 0;
    m_currentVelocity = {speed, 0, 0};
    m_lastGroundDistance = 0;
    for (const Ref<CollectableChain>& prefab : m_chainPrefabs)
        m_spawnStateList.emplace_back(*prefab);
}

void CollectableManager::OnLocationOriginChanged(Vec3 offset)
{
    TransformUtils::MoveChildren(*m_container, offset);
    m_currentPosition += offset;
    for (CollectableSpawnState& state : m_spawnStateList) {
        state.betweenSpawnPosition += offset;
        for (PositionNode& node : state.nextSpawnNodes)
            node.position += offset;
    }
}

void CollectableManager::OnFixedStep()
{
    const Terrain* terrain = Terrain::Instance();
    const MainCamera* camera = MainCamera::Instance();
    if (!Location::Instance() || !terrain || !camera || !PhysicsManager::Instance())
        return;
    SeededSection section(m_randomState, this);
    CheckInsideCave();
    float depth = terrain->GetTransform().WorldPosition().z;
    CullChains(float(camera->GetCameraLeftPosX(depth)));
    UpdateMovement(float(camera->GetCameraRightPosX(depth)));
    UpdateSpawning();
}

// Of two ways, one through a cave and one above it, the rider takes the hero's.
void CollectableManager::CheckInsideCave()
{
    const Player* player = Player::Instance();
    if (!player)
        return;
    m_checkInsideCaveTimer = std::max(0.0f, m_checkInsideCaveTimer - Time::Delta());
    if (m_checkInsideCaveTimer > 0)
        return;
    m_checkInsideCaveTimer = insideCaveCheckPeriod;
    PhysicsManager& physics = *PhysicsManager::Instance();
    Vec3 position = player->GetTransform().WorldPosition();
    bool isPlayerInside = physics.IsPointInCave(position.XY());
    if (isPlayerInside == physics.IsPointInCave(m_currentPosition.XY()) ||
        !physics.IsPointAboveCave(isPlayerInside ? m_currentPosition : position))
        return;
    m_currentPosition = position;
    m_currentVelocity = Vec3(player->GetActor().Velocity());
    m_currentVelocity.x = std::max(m_currentVelocity.x, minVelocityX);
    m_lastGroundDistance = 0;
    BreakPath();
}

void CollectableManager::CullChains(float left)
{
    // By index: DespawnAll gives the hero what is still flying to him, and a listener to that may lay new chains.
    for (size_t i = 0; i < m_spawnedChains.size();) {
        Ref<CollectableChain> chain = m_spawnedChains[i];
        if (chain && chain->HasCollectables() && left - chain->LastSpawnedPosition().x <= cullDistance) {
            i++;
            continue;
        }
        m_spawnedChains.erase(m_spawnedChains.begin() + ptrdiff_t(i));
        if (chain) {
            chain->DespawnAll();
            Pool::Despawn(chain.Get());
        }
    }
}

// False where the terrain isn't laid yet. Above a gap the ground is endlessly far below.
bool CollectableManager::FindGround(Vec3 next, float& height, Vec2& normal) const
{
    PhysicsManager& physics = *PhysicsManager::Instance();
    if (physics.GetDynamicHeightAndNormal(next.XY() + Vec2{0, maxHeightStepDistance}, collisionLayerMask, height,
                                          normal))
        return true;
    if (!Terrain::Instance()->IsPositionInBounds(next.x))
        return false;
    // The rider may have flown in below the far edge of the gap. Then the ground above him counts.
    if (!physics.GetDynamicHeightAndNormal(next.x, collisionLayerMask, height, normal))
        height = -Infinity;
    return true;
}

void CollectableManager::UpdateMovement(float right)
{
    float nearest = std::ceil(float(minSpawnAheadDistance) + right);
    float farthest = std::ceil(float(maxSpawnAheadDistance) + right);
    if (m_currentPosition.x < nearest)
        BreakPath();
    float step = stepDistance / speed;
    for (int i = 0; i < MostStepsAtOnce && m_currentPosition.x < farthest; i++) {
        Vec3 velocity = m_currentVelocity + Vec3{0, step * gravity, 0};
        Vec3 next = m_currentPosition + velocity * step;
        float groundHeight = 0;
        Vec2 groundNormal;
        if (!FindGround(next, groundHeight, groundNormal))
            return;

        float height = next.y - groundHeight;
        if (height <= 0) {
            if (-height > minHeightStepDistance)
                BreakPath();
            next.y = groundHeight;
            // Nobody rides up a wall, so the way isn't thrown up by it, but goes on from its top.
            if (groundNormal.x < 0 && Angle({0, 1}, groundNormal) > validAngleRange.max)
                groundNormal = {0, 1};
            m_currentVelocity = {groundNormal.y * speed, -groundNormal.x * speed, velocity.z};
            m_currentNormal = Vec3(groundNormal);
            m_lastGroundDistance = 0;
            height = 0;
        } else {
            m_currentVelocity = velocity;
            Vec3 direction = (next - m_currentPosition).Normalized();
            m_currentNormal = {-direction.y, direction.x, 0};
            m_lastGroundDistance += Distance(m_currentPosition, next);
        }
        float angle = std::atan2(m_currentNormal.y, m_currentNormal.x) * RadToDeg;
        if (!validAngleRange.IsInRange(DeltaAngle(std::exchange(m_currentAngle, angle), angle)))
            BreakPath();
        float distance = Distance(std::exchange(m_currentPosition, next), next);
        if (next.x >= nearest)
            OfferPoint(height, distance);
    }
}

void CollectableManager::BreakPath()
{
    for (CollectableSpawnState& state : m_spawnStateList)
        state.nextSpawnNodeCount = 0;
}

void CollectableManager::OfferPoint(float heightAboveGround, float distanceSinceLast)
{
    for (const Ref<CollectableClearRegion>& region : m_clearRegions)
        if (region && region->WorldBounds().Contains(m_currentPosition))
            return BreakPath();
    float distanceToCeiling =
        PhysicsManager::Instance()->GetDistanceToCeiling(m_currentPosition.XY() + Vec2{0, 0.1f}).value_or(Infinity);
    for (CollectableSpawnState& state : m_spawnStateList) {
        if (!state.enabled)
            continue;
        state.distanceSinceLastSpawn += distanceSinceLast;
        state.Offer({m_currentPosition, m_currentNormal, heightAboveGround}, distanceToCeiling, m_lastGroundDistance);
    }
}

void CollectableManager::CollectableSpawnState::Offer(const PositionNode& point, float distanceToCeiling,
                                                      float distanceSinceLaunch)
{
    const auto& settings = chainPrefab->spawnSettings;
    Vec3 position = point.position + Vec3{0, chainPrefab->height, 0};
    bool hasRoom =
        point.heightAboveGround >= settings.minHeightAboveGround && distanceToCeiling >= settings.minDistanceToCeiling;
    if (IsComplete()) {
        if (hasRoom)
            endClearanceDistance += Distance(position, betweenSpawnPosition);
        else
            nextSpawnNodeCount = 0;
        return;
    }
    if (!hasRoom || SeparationLeft() > 0 || distanceSinceLaunch < settings.minDistanceAfterLaunch ||
        distanceSinceLaunch > settings.maxDistanceAfterLaunch)
        return;
    if (nextSpawnNodeCount > 0)
        return AddFurtherNode(position);
    if (point.heightAboveGround > settings.maxInitialHeightAboveGround)
        return;
    nextSpawnNodes[nextSpawnNodeCount++] = {position, point.normal};
    betweenSpawnPosition = position;
    betweenSpawnDistance = 0;
    endClearanceDistance = 0;
}

void CollectableManager::CollectableSpawnState::AddFurtherNode(Vec3 position)
{
    Vec3 way = position - betweenSpawnPosition;
    float length = way.Length();
    float covered = betweenSpawnDistance + length;
    float spacing = chainPrefab->radius;
    if (covered >= 2 * spacing) {
        nextSpawnNodeCount = 0;
        return;
    }
    if (covered < spacing) {
        betweenSpawnPosition = position;
        betweenSpawnDistance = covered;
        return;
    }
    Vec3 direction = way / length;
    betweenSpawnPosition += direction * (spacing - betweenSpawnDistance);
    betweenSpawnDistance = 0;
    nextSpawnNodes[nextSpawnNodeCount++] = {betweenSpawnPosition, {-direction.y, direction.x, 0}};
}

void CollectableManager::UpdateSpawning()
{
    for (size_t i = 0; i < m_spawnStateList.size(); i++) {
        CollectableSpawnState& state = m_spawnStateList[i];
        const CollectableChain& prefab = *state.chainPrefab;
        if (!state.enabled || !state.IsComplete() ||
            state.endClearanceDistance < prefab.spawnSettings.minClearDistanceAfterSpawn)
            continue;
        SpawnChain(*state.chainPrefab, state.nextSpawnNodes);
        state.DrawSeparation();
        state.distanceSinceLastSpawn = 0;
        BreakPath();
        // No other kind begins too close to it.
        for (CollectableSpawnState& other : m_spawnStateList) {
            float gap = prefab.radius + other.chainPrefab->radius;
            if (&other != &state && other.SeparationLeft() < gap)
                other.distanceSinceLastSpawn -= gap - other.SeparationLeft();
        }
    }
}

} // namespace vantrel
