// Birds and fish that live in the distance and touch nobody.
#pragma once

#include "core/Common.h"
#include "core/WorldPoint.h"
#include "engine/object/Asset.h"
#include "engine/physics/Contact2D.h"
#include "engine/system/Range.h"

#include <memory>

namespace engine {
class AnimationClip;
class ClipPlayer;
} // namespace engine

namespace vantrel {

class Boid;

struct BoidGroup {
    std::vector<Ref<Boid>> Boids;
};

// Keeps to its flock, and to where the flock wants to go.
class Boid : public Component {
    COMPONENT(Boid, Component)
public:
    float maxSpeed = 10;
    // Those that are nearer than this count.
    float flockingRadius = 10;
    float alignmentStrength = 10;
    float cohesionStrength = 10;
    // And those that are nearer than this are too near.
    float separationRadius = 1;
    float separationStrength = 10;
    // Nearer than this to where it wants to go, it is drawn there less and less.
    float carrotRadius = 50;
    float carrotStrength = 10;
    // Share of its speed that it loses in a frame.
    float drag = 0.01f;
    Ref<ClipPlayer> anim;

    void SetGroup(std::shared_ptr<const BoidGroup> group) { m_group = std::move(group); }
    void SetCarrotPosition(Vec3 position) { m_carrotPosition = position; }
    Vec3 Velocity() const { return m_velocity; }

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Vec3 Steer() const;

    std::shared_ptr<const BoidGroup> m_group;
    WorldPoint m_carrotPosition;
    Vec3 m_velocity;
};

// Lets a flock come in from beyond the right edge of the picture.
class BoidSpawner : public Component {
    COMPONENT(BoidSpawner, Component)
public:
    Needed<Boid> boidPrefab;
    int count = 1;
    // Half of the cube in which they begin.
    float spawnRadius = 10;
    FloatRange spawnDepth{0, 0};
    // Where they want to go, from where they begin.
    FloatRange spawnTargetOffsetX{0, 0};

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    std::shared_ptr<BoidGroup> m_group;
};

// Swims to and fro.
class FishSchool : public Component {
    COMPONENT(FishSchool, Component)
public:
    Needed<Object> fishPrefab;
    int minFishCount = 5;
    // One more than are ever seen.
    int maxFishCount = 20;
    // To each side, up and down; and away from the viewer.
    Vec3 bounds{5, 5, 3};
    float moveSpeed = 5;

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    struct FishInfo {
        Ref<Transform> transform;
        float velocity = 0;
    };
    void Turn(FishInfo& fish, float direction) const;

    std::vector<FishInfo> m_fishInfoList;
    size_t m_currentFishCount = 0;
};

// Sits about, and may start when something comes near.
class AmbientPigeon : public Component, public TriggerReceiver {
    COMPONENT(AmbientPigeon, Component)
public:
    // Seconds between two things it does.
    FloatRange idleDelay{1, 3};
    float flinchChance = 0;
    Needed<ClipPlayer> anim;
    std::vector<Ref<AnimationClip>> idleClips;
    std::vector<Ref<AnimationClip>> flinchClips;

    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnEnabled() override { m_idleTimer = idleDelay.GetRandomValue(); }
    void OnFrame() override;

private:
    float m_idleTimer = 0;
};

} // namespace vantrel
