#include "world/Location.h"

#include "core/DataUtils.h"
#include "core/GeometryUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/Lighting.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/PhysicsManager.h"
#include "player/Player.h"
#include "threats/Threat.h"
#include "ui/front/GUIScreen_Title.h"
#include "world/SpawnParams.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(Location::SpawnSettings, playerSpawnHeightOffset, initialChunkSet, threatPrefab, initialQueuedSpawns,
       spawnParams, npcSpawnParams, cloudSpawnParams, distanceMarkerSpawnParams, bestDistanceSign, npcTitleSpawnParams,
       npcTitleSpawnDelay, npcTitleSpawnPosition)
FIELDS(Location::EnvironmentSettings, gravity, lateralDragMultiplier, cameraSettings, otherPrefabs)
FIELDS(Location, spawnSettings, environmentSettings, deadPlayerPrefab, preallocations)

void Location::Load(Location* location)
{
    if (!location) {
        Log::Error("Failed to load location");
        return;
    }
    if (Instance() && Instance()->m_asset.Get() == location) {
        Log::Info("[LOCATION] Already have the correct location loaded: ", location->Name());
        Instance()->Reload();
        return;
    }
    if (Instance()) {
        Log::Info("Cleaning up old location: ", Instance()->Name());
        DestroyNow(&Instance()->GetObject());
    }
    s_instance = Instantiate(location);
    Instance()->m_asset = location;
    Instance()->SetUp();
}

void Location::SetUp()
{
    for (const Ref<Object>& prefab : environmentSettings.otherPrefabs)
        TransformUtils::Instantiate(prefab.Get(), &GetTransform());
    Physics2D::SetGravity({0, environmentSettings.gravity});
    if (PhysicsManager::Instance())
        PhysicsManager::Instance()->SetLateralDragMultiplier(environmentSettings.lateralDragMultiplier);
    Loaded.Raise();
    Log::Info("[LOCATION] Finished loading location: ", Name());
}

void Location::Reload()
{
    Unloaded.Raise();
    m_accumulatedOriginOffset = {};
    TellShaders();
    Loaded.Raise();
}

void Location::SpawnThreat(float posX)
{
    if (!spawnSettings.threatPrefab) {
        Log::Error("Location doesn't have a threat to spawn: ", Name());
        return;
    }
    float height = Terrain::Instance() ? Terrain::Instance()->GetExtrapolatedHeight(posX) : 0;
    Instantiate(spawnSettings.threatPrefab.Get(), Vec3{posX, height}, Quat(), &GetObject());
}

void Location::OnDestroyed()
{
    if (Instance() == this)
        s_instance = nullptr;
    if (!App::IsQuitting())
        Unloaded.Raise();
}

// Patterns of the ground run on when the world is shifted.
void Location::TellShaders() const { Lighting::SetGlobal("_OriginOffset", Vec4{m_accumulatedOriginOffset.x}); }

// Each comes twice before the row begins again.
void Location::UpdateTitleSpawns()
{
    const SpawnSettings& settings = spawnSettings;
    SpawnManager* spawner = SpawnManager::GetInstance(SpawnLayer::NPCs);
    m_titleSpawnTimer -= Time::Delta();
    if (m_titleSpawnTimer > 0 || settings.npcTitleSpawnParams.empty() || !spawner || !PhysicsManager::Instance())
        return;
    if (m_titleSpawnQueue.empty()) {
        for (const Ref<SpawnParams>& params : settings.npcTitleSpawnParams)
            m_titleSpawnQueue.insert(m_titleSpawnQueue.end(), 2, params);
        ListUtils::Shuffle(m_titleSpawnQueue);
    }
    SpawnParams& params = *m_titleSpawnQueue.back();
    m_titleSpawnQueue.pop_back();
    float height = 0;
    Vec2 normal{0, 1};
    PhysicsManager::Instance()->GetGroundHeightAndNormal(settings.npcTitleSpawnPosition, height, normal);
    spawner->ManualSpawn(params, {settings.npcTitleSpawnPosition, height + params.terrainHeightOffset},
                         params.matchSlopeRotation ? GeometryUtils::QuaternionFromUp(normal) : Quat(),
                         SpawnManager::SpawnFlags::IgnoreDistance);
    m_titleSpawnTimer = Random::Range(settings.npcTitleSpawnDelay.min, settings.npcTitleSpawnDelay.max);
}

void Location::OnFrame()
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    if (title && title->IsOpen())
        UpdateTitleSpawns();
    else
        m_titleSpawnQueue.clear();
    const MainCamera* camera = MainCamera::Instance();
    if (camera && camera->GetTransform().WorldPosition().x > RecentreOriginThresholdDistance)
        RecentreOrigin();
    // Modifiers reach the bodies within a frame.
    Physics2D::SetGravity({0, environmentSettings.gravity});
}

void Location::RecentreOrigin()
{
    Vec3 camera = MainCamera::Instance()->GetTransform().WorldPosition();
    Vec2 offset{-std::nearbyint(camera.x), -std::nearbyint(camera.y)};
    PreOriginChanged.Raise();
    m_accumulatedOriginOffset += offset;
    TellShaders();
    OriginChanged.Raise(Vec3(offset));
    PostOriginChanged.Raise();
}

} // namespace vantrel
