#include "world/SpawnManager.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "player/PhysicsManager.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(SpawnParams, prefabs, matchSlopeRotation, terrainHeightOffset, depthOffset, cullBehindDistance)
FIELDS(SpawnManager, spawnLayer)

SpawnManager* SpawnManager::GetInstance(SpawnLayer layer) { return (*s_instances)[size_t(layer)]; }

void SpawnManager::OnCreated()
{
    (*s_instances)[size_t(spawnLayer)] = this;
    ListenForLife(Location::Unloaded, &SpawnManager::OnLocationUnloaded);
    ListenForLife(Location::OriginChanged, &SpawnManager::OnLocationOriginChanged);
}

void SpawnManager::OnLocationUnloaded()
{
    m_queue.clear();
    // The pool takes back what it has handed out.
    m_active.clear();
}

void SpawnManager::OnLocationOriginChanged(Vec3 offset)
{
    for (QueuedSpawn& queued : m_queue)
        queued.minPosX += offset.x;
}

void SpawnManager::QueueSpawn(SpawnParams& spawnParams, int minPosX)
{
    auto after = std::find_if(m_queue.begin(), m_queue.end(),
                              [&](const QueuedSpawn& one) { return one.minPosX > float(minPosX); });
    m_queue.insert(after, {&spawnParams, float(minPosX)});
}

void SpawnManager::OnFixedStep()
{
    // From the front, as far as there is ground.
    while (!m_queue.empty() && Spawn(m_queue.front()))
        m_queue.erase(m_queue.begin());
    if (!MainCamera::Instance())
        return;
    float left = float(MainCamera::Instance()->GetCameraLeftPosX(0));
    float right = Terrain::Instance() ? Terrain::Instance()->GetMaxBoundsX() : Infinity;
    std::erase_if(m_active, [left, right](const ActiveSpawn& one) {
        if (!one.object || !one.object->IsActiveInHierarchy())
            return true;
        float x = one.object->WorldPosition().x;
        // Whoever runs on by himself falls for ever where no slope is laid yet.
        bool isGone = x < left - one.cullBehindDistance || x > right;
        if (isGone)
            Pool::Despawn(one.object.Get());
        return isGone;
    });
}

Object* SpawnManager::ManualSpawn(const SpawnParams& spawnParams, Vec3 position, const Quat& rotation)
{
    const auto& prefabs = spawnParams.prefabs;
    if (prefabs.empty())
        return nullptr;
    Object* spawned = Pool::Spawn(prefabs[size_t(Random::Range(0, int(prefabs.size())))].Get(), position, rotation);
    if (spawned)
        m_active.push_back({spawned, float(spawnParams.cullBehindDistance)});
    return spawned;
}

bool SpawnManager::Spawn(const QueuedSpawn& queued)
{
    SpawnParams* params = queued.spawnParams;
    if (!params)
        return true;
    float height = 0;
    Vec2 normal{0, 1};
    if (!Terrain::Instance() || !Terrain::Instance()->IsPositionInBounds(queued.minPosX) || !PhysicsManager::Instance())
        return false;
    // Over a gap there is nothing to stand on.
    if (!PhysicsManager::Instance()->GetGroundHeightAndNormal(queued.minPosX, height, normal))
        return queued.minPosX < Terrain::Instance()->GetMaxBoundsX() - 100;
    Vec3 position{queued.minPosX, height + params->terrainHeightOffset,
                  Random::Range(params->depthOffset.min, params->depthOffset.max)};
    ManualSpawn(*params, position, params->matchSlopeRotation ? GeometryUtils::QuaternionFromUp(normal) : Quat());
    return true;
}

} // namespace vantrel
