#include "world/Location.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/physics/Physics2D.h"
#include "engine/picture/Lighting.h"
#include "engine/system/Log.h"
#include "player/PhysicsManager.h"
#include "player/Player.h"
#include "threats/Threat.h"
#include "world/SpawnManager.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(Location::SpawnSettings, playerSpawnHeightOffset, initialChunkSet, threatPrefab, distanceMarkerSpawnParams,
       bestDistanceSign)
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

void Location::OnFrame()
{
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
