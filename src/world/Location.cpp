#include "world/Location.h"

#include "core/BundleManager.h"
#include "core/DataUtils.h"
#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/ScreenEvents.h"
#include "core/TransformUtils.h"
#include "core/WorldPoint.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/Lighting.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/Chaser.h"
#include "player/Player.h"
#include "world/Ride.h"
#include "world/SkyDome.h"
#include "world/SpawnParams.h"
#include "world/StartingMount.h"
#include "world/Terrain.h"
#include "world/scenery/BackgroundSpawnManager.h"

namespace vantrel {

FIELDS(Location::AssetSettings, environmentBundles, actorItemSetNames)
FIELDS(Location::SpawnSettings, playerSpawnHeightOffset, initialChunkSet, lessonChunkSet, lessonsEndAt, threatPrefab,
       initialQueuedSpawns, spawnParams, npcSpawnParams, cloudSpawnParams, backgroundObjects, distanceMarkerSpawnParams,
       bestDistanceSign, npcTitleSpawnParams, npcTitleSpawnDelay, npcTitleSpawnPosition, powerups)
FIELDS(Location::EnvironmentSettings, gravity, lateralDragMultiplier, cameraSettings, titlePivotOffset, skyDomePrefab,
       otherPrefabs)
FIELDS(Location, assetSettings, spawnSettings, environmentSettings, deadPlayerPrefab, preallocations)

namespace {
// A world that is being loaded. Until it is there no bundle is let go, as it may need the same ones.
struct Request {
    AssetReference reference;
    GameObjectAsset<Location>::LoadedCallback onLoaded;
    GameObjectAsset<Location>* asset = nullptr;
};
PerGame<Request> s_request;
} // namespace

static void Abandon(const Request& request)
{
    AssetManager::ReleaseAsset(request.asset, request.onLoaded);
    if (BundleManager* bundles = BundleManager::Instance())
        bundles->EndReferenceScope(request.reference.AssetGUID);
}

// The scope of the new world opens before the old one goes: what both need stays loaded.
void Location::Load(const AssetReference& reference)
{
    if (s_request->reference.IsValid() && s_request->reference == reference)
        return;
    Ref<Location> current = *s_instance;
    if (current && current->m_asset && !current->m_asset->IsNotReferencing(reference)) {
        Log::Info("[LOCATION] Already have the correct location loaded: ", current->Name());
        current->Reload();
        return;
    }
    Request previous = std::exchange(*s_request, {reference, &Location::OnLoaded});
    if (BundleManager* bundles = BundleManager::Instance())
        bundles->BeginReferenceScope(reference.AssetGUID);
    Abandon(previous);
    CleanUp();
    // A world that is in memory already calls OnLoaded from in here: then there is no request any more.
    Asset* asset = AssetManager::LoadAssetAsync<Location>(reference, s_request->onLoaded);
    if (s_request->onLoaded)
        s_request->asset = asset;
}

void Location::CleanUp()
{
    if (!*s_instance)
        return;
    Log::Info("Cleaning up old location: ", (*s_instance)->Name());
    DestroyNow(&(*s_instance)->GetObject());
}

void Location::OnLoaded(Asset* asset)
{
    Request request = std::exchange(*s_request, {});
    request.asset = asset;
    if (!asset || !asset->IsLoaded()) {
        Log::Error("Failed to load location");
        Abandon(request);
        LoadFailed.Raise();
        return;
    }
    Ref<Location> location = Instantiate(asset->Prefab.Get());
    s_instance = location;
    location->m_asset = asset;
    location->AddReferences();
    if (BundleManager* bundles = BundleManager::Instance())
        bundles->EndReferenceScope(request.reference.AssetGUID);
    location->OnInstantiated();
}

void Location::Load(Location* location)
{
    Abandon(std::exchange(*s_request, {}));
    CleanUp();
    Ref<Location> made = Instantiate(location);
    s_instance = made;
    // A world that was made in code may still be switched off.
    made->GetObject().SetActive(true);
    made->AddReferences();
    made->OnInstantiated();
}

void Location::OnInstantiated() { StartRoutine(DoSetupAfterLoad()); }

void Location::AddReferences()
{
    if (BundleManager* bundles = BundleManager::Instance())
        bundles->AddReference(assetSettings.environmentBundles, Name());
    Made.Raise(*this);
}

void Location::RemoveReferences()
{
    if (BundleManager* bundles = BundleManager::Instance())
        bundles->RemoveReference(assetSettings.environmentBundles, Name());
    Gone.Raise(*this);
}

Routine Location::DoSetupAfterLoad()
{
    co_await WaitUntil([] { return !BundleManager::Instance() || !BundleManager::Instance()->IsLoading(); });
    m_isSetUp = true;
    TellShaders();
    if (environmentSettings.skyDomePrefab)
        TransformUtils::Instantiate(&environmentSettings.skyDomePrefab->GetObject(), &GetTransform());
    for (const Ref<Object>& prefab : environmentSettings.otherPrefabs)
        TransformUtils::Instantiate(prefab.Get(), &GetTransform());
    if (!spawnSettings.npcTitleSpawnParams.empty())
        m_titleSpawnTimer = spawnSettings.npcTitleSpawnDelay.GetRandomValue();
    Physics2D::SetGravity({0, environmentSettings.gravity});
    if (PhysicsManager::Instance())
        PhysicsManager::Instance()->SetLateralDragMultiplier(environmentSettings.lateralDragMultiplier);
    TellLoaded();
    Log::Info("[LOCATION] Finished loading location: ", Name());
}

void Location::Reload()
{
    // Still being set up: it will tell that it is loaded when that is done.
    if (!m_isSetUp)
        return;
    Unloaded.Raise();
    m_accumulatedOriginOffset = {};
    TellShaders();
    TellLoaded();
}

// The pool is ready first: a listener may spawn at once.
void Location::TellLoaded() const
{
    if (Pool* pool = Pool::Instance())
        for (const Pool::Preallocation& one : preallocations)
            pool->DoPreallocate(one.prefab, one.count);
    Loaded.Raise();
}

Player* Location::GetDeadPlayerPrefab() const { return deadPlayerPrefab; }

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
    if (*s_instance == this)
        s_instance = nullptr;
    RemoveReferences();
    if (!App::IsQuitting())
        Unloaded.Raise();
    AssetManager::ReleaseAsset(m_asset);
}

// Patterns of the ground run on when the world is shifted.
void Location::TellShaders() const
{
    Lighting::SetGlobal("_OriginOffset", Vec4{m_accumulatedOriginOffset.x, m_accumulatedOriginOffset.y});
}

// Each of those who may pass by comes twice, in any order, before all are drawn again.
void Location::UpdateTitleSpawns()
{
    const SpawnSettings& settings = spawnSettings;
    SpawnManager* spawner = SpawnManager::GetInstance(SpawnLayer::NPCs);
    if (settings.npcSpawnParams.empty())
        return;
    m_titleSpawnTimer -= Time::Delta();
    if (m_titleSpawnTimer > 0 || settings.npcTitleSpawnParams.empty() || !spawner || !PhysicsManager::Instance())
        return;
    if (m_titleSpawnQueue.empty()) {
        // The animal that the player has chosen to ride waits at the start. It doesn't pass by as well.
        Ref<StartingMount> mount = Ride::Now() ? Ride::Now()->GetCurrentStartingMount() : nullptr;
        for (const Ref<SpawnParams>& params : settings.npcTitleSpawnParams)
            if (!mount || !Contains(mount->excludeTitleSpawnParams, params))
                m_titleSpawnQueue.insert(m_titleSpawnQueue.end(), 2, params);
        if (m_titleSpawnQueue.empty())
            return;
        ListUtils::Shuffle(m_titleSpawnQueue);
    }
    SpawnParams& params = *m_titleSpawnQueue.back();
    m_titleSpawnQueue.pop_back();
    float height = 0;
    Vec2 normal{0, 1};
    PhysicsManager::Instance()->GetGroundHeightAndNormal(settings.npcTitleSpawnPosition, height, normal);
    spawner->ManualSpawn(params, {settings.npcTitleSpawnPosition, height},
                         params.matchSlopeRotation ? GeometryUtils::QuaternionFromUp(normal) : Quat(),
                         SpawnManager::SpawnFlags::IgnoreDistance);
    m_titleSpawnTimer = Random::Range(settings.npcTitleSpawnDelay.min, settings.npcTitleSpawnDelay.max);
}

void Location::OnFrame()
{
    if (*ScreenEvents::IsTitleOpen)
        UpdateTitleSpawns();
    else
        m_titleSpawnQueue.clear();
    const MainCamera* camera = MainCamera::Instance();
    if (camera && camera->GetTransform().WorldPosition().x > RecentreOriginThresholdDistance)
        RecentreOrigin();
    // Modifiers may have changed it since the last frame.
    Physics2D::SetGravity({0, environmentSettings.gravity});
}

void Location::RecentreOrigin()
{
    Vec3 camera = MainCamera::Instance()->GetTransform().WorldPosition();
    Vec2 offset{-std::nearbyint(camera.x), -std::nearbyint(camera.y)};
    PreOriginChanged.Raise();
    m_accumulatedOriginOffset += offset;
    TellShaders();
    WorldEvents::ShiftOrigin(Vec3(offset));
    PostOriginChanged.Raise();
}

} // namespace vantrel
