#include "world/scenery/BackgroundSpawnManager.h"

#include "core/DataUtils.h"
#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Log.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/Terrain.h"
#include "world/scenery/SkyBox.h"

namespace vantrel {

FIELDS(BackgroundObject, layer, occurances, separation, boundsTrimX, matchTerrainHeight, snapToScreenEdge,
       terrainChunkBlackList, randomiseRotation)
FIELDS(BackgroundSpawnManager)

static constexpr std::array Layers{BackgroundLayer::Near, BackgroundLayer::Far, BackgroundLayer::Distant};

// Without the template's own place and rotation: copies keep only its size.
const Bounds& BackgroundObject::LocalBounds() const
{
    if (!m_localBounds.IsNothing())
        return m_localBounds;
    Mat4 toCopy = Mat4::Pose({}, {}, GetTransform().Scale()) * GetTransform().Matrix().Inverse();
    for (const Renderer* renderer : GetObject().GetComponentsInChildren<Renderer>(true))
        m_localBounds.Add(renderer->GetBounds().Transformed(toCopy));
    if (m_localBounds.IsNothing())
        m_localBounds = {};
    return m_localBounds;
}

std::string BackgroundObject::FindFault() const { return occurances < 0 ? "occurances: 0 or more" : ""; }

void BackgroundObject::OnLateFrame()
{
    Ref<MainCamera> main = MainCamera::Instance();
    if (!snapToScreenEdge || !main)
        return;
    Vec3 position = GetTransform().WorldPosition();
    float away = position.z + LocalBounds().max.z - main->GetTransform().WorldPosition().z;
    float edge = main->GetCamera().ViewportToWorld({0, main->FlipVertical() ? 1.0f : 0.0f, away}).y;
    float foot = position.y + LocalBounds().min.y;
    if (edge < foot)
        GetTransform().SetWorldPosition({position.x, position.y - (foot - edge), position.z});
}

void BackgroundSpawnManager::OnCreated()
{
    Super::OnCreated();
    m_container = &TransformUtils::CreateChild("Background", &GetTransform());
    ListenForLife(Location::Loaded, &BackgroundSpawnManager::OnLocationLoaded);
    ListenForLife(Location::Unloaded, &BackgroundSpawnManager::OnLocationUnloaded);
    ListenForLife(Location::OriginChanged, &BackgroundSpawnManager::OnLocationOriginChanged);
}

void BackgroundSpawnManager::OnLocationLoaded()
{
    m_randomState = Random::GetState();
    m_isSpawnPosInitialised = false;
    m_spawnInfoList.clear();
    for (const Ref<BackgroundObject>& prefab : Location::Instance()->spawnSettings.backgroundObjects) {
        if (!prefab)
            continue;
        // What takes no room would be laid again and again in one place.
        if (prefab->LocalBounds().Size().x - prefab->boundsTrimX + prefab->separation.max <= 0)
            Log::Error(prefab->GetObject().Path(), " is never finished: without width or trimmed to none");
        else
            m_spawnInfoList.push_back({prefab});
    }
}

void BackgroundSpawnManager::OnLocationUnloaded()
{
    for (const SpawnedObject& spawned : m_spawnedObjects)
        Pool::Despawn(spawned.obj);
    m_spawnedObjects.clear();
    m_spawnInfoList.clear();
    for (LayerInfo& layer : m_layers)
        layer = {};
}

void BackgroundSpawnManager::OnLocationOriginChanged(Vec3 offset)
{
    TransformUtils::MoveChildren(*m_container, offset);
    for (SpawnInfo& info : m_spawnInfoList)
        info.nextValidSpawnPosX += offset.x;
    for (LayerInfo& layer : m_layers)
        layer.posX += offset.x;
    for (SpawnedObject& spawned : m_spawnedObjects)
        spawned.cullPos += offset;
}

void BackgroundSpawnManager::OnFixedStep()
{
    if (!Location::Instance() || m_spawnInfoList.empty() || !MainCamera::Instance())
        return;
    SeededSection seeded(m_randomState, this);
    if (!m_isSpawnPosInitialised)
        InitialiseSpawnPositions();
    for (LayerInfo& layer : m_layers)
        layer.cameraWidth.Measure(layer.maxPosZ);
    Cull();
    for (BackgroundLayer layer : Layers)
        for (int i = 0; i <= MaxIterationsPerUpdate && TrySpawn(layer); i++) {
        }
}

void BackgroundSpawnManager::InitialiseSpawnPositions()
{
    m_isSpawnPosInitialised = true;
    float startX = Location::Instance()->StartPos().x;
    for (BackgroundLayer layer : Layers) {
        LayerInfo& info = InfoOf(layer);
        FillQueue(layer);
        info.maxPosZ = 0;
        for (size_t i : info.queue)
            info.maxPosZ = std::max(info.maxPosZ, m_spawnInfoList[i].prefab->LocalBounds().max.z);
        info.cameraWidth.Measure(info.maxPosZ);
        float left = startX - float(info.cameraWidth.left);
        info.posX = std::numeric_limits<float>::max();
        for (SpawnInfo& spawn : m_spawnInfoList)
            if (spawn.prefab->layer == layer) {
                spawn.nextValidSpawnPosX = left + spawn.prefab->separation.GetRandomValue();
                info.posX = std::min(info.posX, spawn.nextValidSpawnPosX);
            }
    }
}

void BackgroundSpawnManager::FillQueue(BackgroundLayer layer)
{
    std::vector<size_t>& queue = InfoOf(layer).queue;
    queue.clear();
    for (size_t i = 0; i < m_spawnInfoList.size(); i++)
        if (const BackgroundObject& prefab = *m_spawnInfoList[i].prefab; prefab.layer == layer && prefab.occurances > 0)
            queue.insert(queue.end(), size_t(prefab.occurances), i);
    ListUtils::Shuffle(queue);
    InfoOf(layer).maxObjectCount = int(queue.size());
}

void BackgroundSpawnManager::TakeFromQueue(BackgroundLayer layer)
{
    std::vector<size_t>& queue = InfoOf(layer).queue;
    queue.erase(queue.begin());
    if (queue.empty())
        FillQueue(layer);
}

void BackgroundSpawnManager::Cull()
{
    float eye = MainCamera::Instance()->GetTransform().WorldPosition().x;
    std::erase_if(m_spawnedObjects, [&](const SpawnedObject& spawned) {
        if (spawned.obj && spawned.cullPos.x >= eye - float(InfoOf(spawned.obj->layer).cameraWidth.left))
            return false;
        Pool::Despawn(spawned.obj);
        return true;
    });
}

bool BackgroundSpawnManager::TrySpawn(BackgroundLayer layer)
{
    LayerInfo& info = InfoOf(layer);
    if (info.queue.empty())
        return false;
    constexpr float None = std::numeric_limits<float>::max();
    float lowest = None;
    for (int i = 0; i < info.maxObjectCount; i++) {
        SpawnInfo& next = m_spawnInfoList[info.queue.front()];
        if (info.posX < next.nextValidSpawnPosX) {
            TakeFromQueue(layer);
            continue;
        }
        const std::vector<std::string>& blackList = next.prefab->terrainChunkBlackList;
        bool hasFound = false;
        float free = info.posX;
        // What `boundsTrimX` cuts off may reach beyond the terrain that is laid.
        float width = next.prefab->LocalBounds().Size().x - next.prefab->boundsTrimX;
        if (Terrain::Instance())
            free = Terrain::Instance()->GetNextPosWithoutChunkCategories(info.posX, width, blackList, hasFound);
        if ((hasFound && free == info.posX) || (free <= info.posX && blackList.empty())) {
            float eye = MainCamera::Instance()->GetTransform().WorldPosition().x;
            if (info.posX > eye + float(info.cameraWidth.right))
                return false;
            Spawn(layer, next);
            return true;
        }
        next.nextValidSpawnPosX = free;
        lowest = std::min(lowest, free);
        TakeFromQueue(layer);
    }
    if (lowest == None)
        for (const SpawnInfo& one : m_spawnInfoList)
            if (one.prefab->layer == layer)
                lowest = std::min(lowest, one.nextValidSpawnPosX);
    info.posX = std::max(info.posX, lowest);
    return false;
}

void BackgroundSpawnManager::Spawn(BackgroundLayer layer, SpawnInfo& info)
{
    const BackgroundObject& prefab = *info.prefab;
    const Bounds& bounds = prefab.LocalBounds();
    LayerInfo& row = InfoOf(layer);
    Vec3 position{row.posX - bounds.min.x, Location::Instance()->AccumulatedOriginOffset().y};
    if (prefab.matchTerrainHeight && Terrain::Instance())
        position.y = Terrain::Instance()->GetExtrapolatedHeight(position.x);
    float turn = prefab.randomiseRotation ? Random::Range(0.0f, 360.0f) : 0;
    if (BackgroundObject* spawned = Pool::Spawn(&prefab, position, Quat::Euler(0, turn, 0))) {
        spawned->GetObject().SetParent(&m_container->GetObject());
        m_spawnedObjects.push_back({spawned, position + bounds.max});
    }
    row.posX += bounds.Size().x - prefab.boundsTrimX;
    info.nextValidSpawnPosX = row.posX + prefab.separation.GetRandomValue();
    TakeFromQueue(layer);
}

void BackgroundSpawnManager::OnLateFrame()
{
    Ref<SkyBox> box = SkyBox::Instance();
    if (!box)
        return;
    float plain = box->GetTransform().WorldPosition().y + box->groundPlaneOffset;
    for (const SpawnedObject& spawned : m_spawnedObjects)
        if (spawned.obj && !spawned.obj->matchTerrainHeight) {
            Transform& transform = spawned.obj->GetTransform();
            Vec3 position = transform.WorldPosition();
            transform.SetWorldPosition({position.x, plain, position.z});
        }
}

} // namespace vantrel
