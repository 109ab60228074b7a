// The world that is loaded, and what happens to it.
#pragma once

#include "core/AssetManager.h"
#include "core/Common.h"
#include "core/Pool.h"
#include "player/ModifiableValue.h"
#include "presentation/camera/MainCamera.h"
#include "world/SpawnManager.h"

namespace vantrel {

class Player;
class SpawnParams;
class TerrainChunkSet;
class Threat;

class Location : public Component {
    COMPONENT(Location, Component)
public:
    struct SpawnSettings {
        RECORD(SpawnSettings)
        // Of the place where runs begin, above the origin.
        float playerSpawnHeightOffset = 3;
        Ref<TerrainChunkSet> initialChunkSet;
        Ref<Threat> threatPrefab;
        // Placed as early as they can be in every run.
        std::vector<SpawnManager::QueuedSpawn> initialQueuedSpawns;
        // What each layer places by chance; the first that fits has its place.
        std::vector<Ref<SpawnParams>> spawnParams;
        std::vector<Ref<SpawnParams>> npcSpawnParams;
        std::vector<Ref<SpawnParams>> cloudSpawnParams;
        Ref<SpawnParams> distanceMarkerSpawnParams;
        Ref<SpawnParams> bestDistanceSign;
        // Who passes by while the title is shown: after so many seconds, from that x on.
        std::vector<Ref<SpawnParams>> npcTitleSpawnParams;
        FloatRange npcTitleSpawnDelay{2, 10};
        float npcTitleSpawnPosition = -25;
    };
    struct EnvironmentSettings {
        RECORD(EnvironmentSettings)
        ModifiableFloat gravity = -50;
        float lateralDragMultiplier = 1;
        Ref<CameraSettings> cameraSettings;
        // Made with the world.
        std::vector<Ref<Object>> otherPrefabs;
    };

    static constexpr float RecentreOriginThresholdDistance = 10000;

    static Ref<Location> Instance() { return *s_instance; }

    static inline StaticEvent<> Loaded;
    static inline StaticEvent<> Unloaded;
    // The whole world is shifted back towards its origin: positions that are kept shift along.
    static inline StaticEvent<> PreOriginChanged;
    static inline StaticEvent<Vec3> OriginChanged;
    static inline StaticEvent<> PostOriginChanged;

    SpawnSettings spawnSettings;
    EnvironmentSettings environmentSettings;
    // What the player becomes when he is caught.
    Ref<Player> deadPlayerPrefab;
    std::vector<Pool::Preallocation> preallocations;

    static void Load(Location* location);
    // Begins anew in the same world.
    void Reload();
    // On the terrain, or where it would go on behind its first piece.
    void SpawnThreat(float posX);
    Vec3 StartPos() const { return {0, spawnSettings.playerSpawnHeightOffset, 0}; }
    // The sum of all shifts: with it taken off, a world x is the distance of the run.
    Vec2 AccumulatedOriginOffset() const { return m_accumulatedOriginOffset; }
    void RecentreOrigin();

protected:
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void SetUp();
    void TellShaders() const;
    void UpdateTitleSpawns();

    static inline PerGame<Ref<Location>> s_instance;
    Ref<Location> m_asset;
    Vec2 m_accumulatedOriginOffset;
    float m_titleSpawnTimer = 0;
    std::vector<Ref<SpawnParams>> m_titleSpawnQueue;
};

} // namespace vantrel
