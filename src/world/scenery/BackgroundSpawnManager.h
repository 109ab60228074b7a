// Dresses what is far, in three rows behind each other. Each row goes on ahead of the view, one thing beside the last,
// and what has been passed is taken back.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Random.h"
#include "engine/system/Range.h"
#include "world/scenery/ViewScenery.h"

#include <array>

namespace vantrel {

enum class BackgroundLayer { Near, Far, Distant };

// On the root of whatever stands there.
class BackgroundObject : public Component {
    COMPONENT(BackgroundObject, Component)
public:
    // Once the spawner has set it down.
    static constexpr int FrameOrder = 140;

    BackgroundLayer layer = BackgroundLayer::Near;
    // How often it comes in each round of its row.
    int occurances = 1;
    // Room until it may come again.
    FloatRange separation;
    // The next one may overlap its right end by this much.
    float boundsTrimX = 0;
    // On the ground of the riders, instead of the plain far below.
    bool matchTerrainHeight = false;
    // Sinks until its foot is hidden below the lower edge of the picture.
    bool snapToScreenEdge = false;
    // Pieces of ground behind which it can't stand.
    std::vector<std::string> terrainChunkBlackList;
    bool randomiseRotation = false;

    // The box around all that is seen of it, from where it stands. Templates answer too.
    const Bounds& LocalBounds() const;
    std::string FindFault() const override;

protected:
    void OnLateFrame() override;

private:
    mutable Bounds m_localBounds = Bounds::Nothing();
};

class BackgroundSpawnManager : public Singleton<BackgroundSpawnManager> {
    COMPONENT(BackgroundSpawnManager, Singleton<BackgroundSpawnManager>)
public:
    // Once the plain lies where it will be seen.
    static constexpr int FrameOrder = 130;
    static constexpr int MaxIterationsPerUpdate = 10;

protected:
    void OnCreated() override;
    void OnFixedStep() override;
    void OnLateFrame() override;

private:
    static constexpr int LayerCount = 3;

    struct SpawnInfo {
        Ref<BackgroundObject> prefab;
        // It comes again no further left than here.
        float nextValidSpawnPosX = 0;
    };
    struct LayerInfo {
        // Indices of `m_spawnInfoList`.
        std::vector<size_t> queue;
        // Where the next one goes.
        float posX = 0;
        int maxObjectCount = 0;
        // How far away its things reach, and how wide the view is there.
        float maxPosZ = 0;
        ViewWidth cameraWidth;
    };
    struct SpawnedObject {
        Ref<BackgroundObject> obj;
        // Once this has been passed it goes.
        Vec3 cullPos;
    };

    void OnLocationLoaded();
    void OnLocationUnloaded();
    void OnLocationOriginChanged(Vec3 offset);
    void InitialiseSpawnPositions();
    void FillQueue(BackgroundLayer layer);
    void TakeFromQueue(BackgroundLayer layer);
    void Cull();
    bool TrySpawn(BackgroundLayer layer);
    void Spawn(BackgroundLayer layer, SpawnInfo& info);
    LayerInfo& InfoOf(BackgroundLayer layer) { return m_layers[size_t(layer)]; }

    Ref<Transform> m_container;
    std::vector<SpawnInfo> m_spawnInfoList;
    std::array<LayerInfo, LayerCount> m_layers;
    std::vector<SpawnedObject> m_spawnedObjects;
    bool m_isSpawnPosInitialised = false;
    // Its own: how much is laid depends on the window, and the ride doesn't.
    Random::State m_randomState;
};

} // namespace vantrel
