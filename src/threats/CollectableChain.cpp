#include "threats/CollectableChain.h"

#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Random.h"
#include "player/Player.h"
#include "threats/Collectable.h"
#include "world/GroundLine.h"

namespace vantrel {

FIELDS(CollectableChain::ChainSettings, chainIgnitionLevel, chainEffect)
FIELDS(CollectableChain::SpawnSettings, minSeparation, maxSeparation, collectSeparationMultiplier,
       maxInitialHeightAboveGround, minHeightAboveGround, minDistanceToCeiling, minDistanceAfterLaunch,
       maxDistanceAfterLaunch, minClearDistanceAfterSpawn, matchSpawnDirection)
FIELDS(CollectableChain, collectablePrefab, chainCategory, height, radius, chainSettings, spawnSettings)
FIELDS(CollectableChain_Line, lineCount)
FIELDS(CollectableChain_Ring, ringRadius, ringDivisions)
FIELDS(CollectableChainSpawner, prefab, spawnChance, onGround)
FIELDS(CollectableClearRegion, offset, size)

void CollectableChain::OnCreated() { m_collectables.reserve(size_t(std::max(0, ChainCount()))); }

void CollectableChain::OnEnabled()
{
    m_hasDespawnedAnyCollectables = false;
    m_isDespawningAll = false;
}

Collectable* CollectableChain::Spawn(Vec3 position, const Quat& rotation)
{
    Collectable* spawned = Pool::Spawn(collectablePrefab.Get(), position, rotation);
    if (!spawned)
        return nullptr;
    spawned->GetObject().SetParent(&GetObject());
    spawned->SetChain(this);
    m_lastSpawnedPosition = position;
    m_collectables.push_back(spawned);
    return spawned;
}

bool CollectableChain::Remove(const Collectable& collectable)
{
    return std::erase_if(m_collectables, [&](auto& one) { return one.Get() == &collectable; }) > 0;
}

void CollectableChain::OnPlayerCollect(Player& player, Collectable& collectable)
{
    Remove(collectable);
    if (m_hasDespawnedAnyCollectables || HasCollectables())
        return;
    if (spawnSettings.collectSeparationMultiplier > 1 && CollectableManager::Instance())
        CollectableManager::Instance()->MultiplySeparation(*this, spawnSettings.collectSeparationMultiplier);
    if (chainSettings.chainIgnitionLevel == FlamePowerup::Level::None)
        return;
    player.Ignite(chainSettings.chainIgnitionLevel);
    const Transform& place = collectable.GetTransform();
    Pool::Spawn(chainSettings.chainEffect.Get(), place.WorldPosition(), place.WorldRotation());
    ChainCollected.Raise(player, collectable.category, chainCategory);
}

void CollectableChain::OnCollectableDespawn(Collectable& collectable)
{
    if (!m_isDespawningAll && Remove(collectable))
        m_hasDespawnedAnyCollectables = true;
}

void CollectableChain::DespawnAll()
{
    m_isDespawningAll = true;
    for (size_t i = 0; i < m_collectables.size();) {
        Ref<Collectable> one = m_collectables[i];
        if (one && one->IsAttractedToPlayer() && Player::Instance())
            one->Collect(*Player::Instance());
        // Whatever was collected has left the list.
        if (i < m_collectables.size() && m_collectables[i] == one)
            i++;
    }
    for (const Ref<Collectable>& one : std::exchange(m_collectables, {}))
        Pool::Despawn(one.Get());
    m_hasDespawnedAnyCollectables = true;
}

void CollectableChain_Line::SpawnChain(const std::vector<PositionNode>& positionNodes)
{
    for (const PositionNode& node : positionNodes)
        Spawn(node.position,
              spawnSettings.matchSpawnDirection ? GeometryUtils::QuaternionFromUp(node.normal.XY()) : Quat());
}

void CollectableChain_Ring::OnEnabled()
{
    Super::OnEnabled();
    m_hasTriggered = false;
}

void CollectableChain_Ring::SpawnChain(const std::vector<PositionNode>& positionNodes)
{
    const PositionNode& centre = positionNodes.front();
    for (int i = 0; i < ringDivisions; i++) {
        float angle = 360.0f / float(ringDivisions) * float(i);
        Vec3 place = centre.position + centre.normal * (Sin(angle) * float(ringRadius));
        place.z += Cos(angle) * radius;
        if (Collectable* spawned = Spawn(place, Quat()))
            spawned->SetDisallowCollect(true);
    }
}

void CollectableChain_Ring::OnTriggerEnter(Collider2D& other)
{
    auto* player = other.GetComponent<Player>();
    if (m_hasTriggered || !player || player->IsCaught())
        return;
    m_hasTriggered = true;
    for (const Ref<Collectable>& one : m_collectables)
        if (one)
            one->AttractToPlayer();
}

void CollectableChainSpawner::OnEnabled()
{
    if (prefab && Random::Value() <= spawnChance)
        Invoke(&CollectableChainSpawner::SpawnCollectables, 0);
}

void CollectableChainSpawner::SpawnCollectables()
{
    if (!prefab || !CollectableManager::Instance())
        return;
    const Transform& place = GetTransform();
    // Not the highest ground there: another way may lead above the one that this stands on.
    const auto* ground = GetComponentInParents<GroundLine>();
    std::vector<CollectableManager::PositionNode> nodes(size_t(std::max(0, prefab->NodeCount())));
    for (size_t i = 0; i < nodes.size(); i++) {
        Vec3 position = place.WorldPosition() + place.WorldRight() * (prefab->radius * float(i));
        if (ground) {
            Vec3 origin = ground->GetTransform().WorldPosition();
            float lowest = origin.y + ground->HeightAt(position.x - origin.x) + prefab->height;
            position.y = onGround ? lowest : std::max(position.y, lowest);
        }
        nodes[i] = {position, place.WorldUp()};
    }
    CollectableManager::Instance()->SpawnChain(*prefab, nodes);
}

void CollectableClearRegion::OnEnabled()
{
    Vec3 half{size * 0.5f + offset};
    Vec3 position = GetTransform().WorldPosition();
    m_min = position - half;
    m_max = position + half;
    if (CollectableManager::Instance())
        CollectableManager::Instance()->AddClearRegion(*this);
}

void CollectableClearRegion::OnDisabled()
{
    if (CollectableManager::Instance())
        CollectableManager::Instance()->RemoveClearRegion(*this);
}

} // namespace vantrel
