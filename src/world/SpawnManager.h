// Places single things on the slope as soon as there is ground for them, and takes them away behind the camera.
#pragma once

#include "core/Common.h"
#include "core/Pool.h"
#include "engine/system/Range.h"

namespace vantrel {

enum class SpawnLayer { Game, NPCs, Clouds };

// What is placed, and how it sits on the ground.
class SpawnParams : public Component {
    COMPONENT(SpawnParams, Component)
public:
    // One of them each time.
    std::vector<Ref<Object>> prefabs;
    bool matchSlopeRotation = true;
    float terrainHeightOffset = 0;
    FloatRange depthOffset{0, 0};
    int cullBehindDistance = 50;
};

class SpawnManager : public Component {
    COMPONENT(SpawnManager, Component)
public:
    SpawnLayer spawnLayer = SpawnLayer::Game;

    // Null when there is none for the layer.
    static SpawnManager* GetInstance(SpawnLayer layer);
    // There, or later.
    void QueueSpawn(SpawnParams& spawnParams, int minPosX);
    // Here and now. Null when there is nothing to spawn.
    Object* ManualSpawn(const SpawnParams& spawnParams, Vec3 position, const Quat& rotation);

protected:
    void OnCreated() override;
    void OnFixedStep() override;

private:
    struct QueuedSpawn {
        Ref<SpawnParams> spawnParams;
        float minPosX;
    };
    struct ActiveSpawn {
        Ref<Object> object;
        float cullBehindDistance;
    };

    bool Spawn(const QueuedSpawn& queued);
    void OnLocationUnloaded();
    void OnLocationOriginChanged(Vec3 offset);

    static inline PerGame<std::array<Ref<SpawnManager>, 3>> s_instances;
    // The nearest first.
    std::vector<QueuedSpawn> m_queue;
    std::vector<ActiveSpawn> m_active;
};

} // namespace vantrel
