// The world that is loaded, and what happens to it.
#pragma once

#include "core/AssetManager.h"
#include "core/Common.h"
#include "core/Pool.h"
#include "core/WorldEvents.h"
#include "player/ModifiableValue.h"
#include "presentation/camera/MainCamera.h"
#include "world/SpawnManager.h"

namespace vantrel {

class BackgroundObject;
class Bundle;
class Chaser;
class Player;
class SkyDome;
class SpawnParams;
class TerrainChunkSet;

// What crates of matches can hold: powerups, of which a slope knows nothing.
class CrateContent {
protected:
    virtual ~CrateContent() = default;
};

class Location : public Component {
    COMPONENT(Location, Component)
public:
    struct AssetSettings {
        RECORD(AssetSettings)
        // Loaded as long as the world lives.
        std::vector<Ref<Bundle>> environmentBundles;
        // What is equipped in these sets of items is loaded as long, too.
        std::vector<std::string> actorItemSetNames;
    };
    struct SpawnSettings {
        RECORD(SpawnSettings)
        // How far above the origin the hero begins.
        float playerSpawnHeightOffset = 3;
        Ref<TerrainChunkSet> initialChunkSet;
        // Rides of a mission begin with this one instead, until one of them has come as far as `lessonsEndAt`. Matches
        // don't.
        Ref<TerrainChunkSet> lessonChunkSet;
        int lessonsEndAt = 0;
        Ref<Chaser> threatPrefab;
        // Placed as early as they can be in every run.
        std::vector<SpawnManager::QueuedSpawn> initialQueuedSpawns;
        // What each layer places by chance. They are tried in this order: the first that fits takes the place.
        std::vector<Ref<SpawnParams>> spawnParams;
        std::vector<Ref<SpawnParams>> npcSpawnParams;
        std::vector<Ref<SpawnParams>> cloudSpawnParams;
        // What is far, in its three depths.
        std::vector<Ref<BackgroundObject>> backgroundObjects;
        Ref<SpawnParams> distanceMarkerSpawnParams;
        Ref<SpawnParams> bestDistanceSign;
        // Who passes by while the title is shown: after this many seconds, from that x on. Nobody does without
        // `npcSpawnParams`.
        std::vector<Ref<SpawnParams>> npcTitleSpawnParams;
        FloatRange npcTitleSpawnDelay{2, 10};
        float npcTitleSpawnPosition = -25;
        std::vector<Ref<CrateContent>> powerups;
    };
    struct EnvironmentSettings {
        RECORD(EnvironmentSettings)
        ModifiableFloat gravity = -50;
        float lateralDragMultiplier = 1;
        Ref<CameraSettings> cameraSettings;
        // Where the game's name stands over the title, from its usual place.
        Vec3 titlePivotOffset;
        Ref<SkyDome> skyDomePrefab;
        // Made with the world, after its sky.
        std::vector<Ref<Object>> otherPrefabs;
    };

    static constexpr float RecentreOriginThresholdDistance = 10000;

    // Null until the world can be used.
    static Ref<Location> Instance() { return *s_instance && (*s_instance)->m_isSetUp ? *s_instance : Ref<Location>(); }

    static constexpr auto& Loaded = WorldEvents::Loaded;
    static constexpr auto& Unloaded = WorldEvents::Unloaded;
    static constexpr auto& LoadFailed = WorldEvents::LoadFailed;
    static constexpr auto& PreOriginChanged = WorldEvents::PreOriginChanged;
    static constexpr auto& OriginChanged = WorldEvents::OriginChanged;
    static constexpr auto& PostOriginChanged = WorldEvents::PostOriginChanged;
    // For those who keep loaded what it needs: before it is set up, and when nothing of it is left.
    static inline StaticEvent<Location&> Made;
    static inline StaticEvent<Location&> Gone;

    AssetSettings assetSettings;
    SpawnSettings spawnSettings;
    EnvironmentSettings environmentSettings;
    // The hero's body once the threat has caught him.
    Ref<Player> deadPlayerPrefab;
    std::vector<Pool::Preallocation> preallocations;

    // Ends in Loaded or LoadFailed, in a later frame. Of several that are asked for, only the last one comes.
    static void Load(const AssetReference& reference);
    // The same with a template that is loaded already.
    static void Load(Location* location);
    // Begins anew in the same world.
    void Reload();
    // On the ground there. Left of the first piece, as high as the slope would be if it went on.
    void SpawnThreat(float posX);
    Player* GetDeadPlayerPrefab() const;
    Vec3 StartPos() const { return {0, spawnSettings.playerSpawnHeightOffset, 0}; }
    // The sum of all shifts: with it taken off, a world x is the distance of the run.
    Vec2 AccumulatedOriginOffset() const { return m_accumulatedOriginOffset; }
    void RecentreOrigin();

protected:
    void OnFrame() override;
    void OnDestroyed() override;

private:
    using Asset = GameObjectAsset<Location>;
    static void OnLoaded(Asset* asset);
    static void CleanUp();
    void OnInstantiated();
    Routine DoSetupAfterLoad();
    void AddReferences();
    void RemoveReferences();
    void TellLoaded() const;
    void TellShaders() const;
    void UpdateTitleSpawns();

    static inline PerGame<Ref<Location>> s_instance;
    // Null for a world whose template was loaded already.
    Asset* m_asset = nullptr;
    bool m_isSetUp = false;
    Vec2 m_accumulatedOriginOffset;
    float m_titleSpawnTimer = 0;
    std::vector<Ref<SpawnParams>> m_titleSpawnQueue;
};

} // namespace vantrel
