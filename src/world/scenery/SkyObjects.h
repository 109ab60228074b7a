// What crosses the sky now and then: geese, a balloon, somebody in a bathtub.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace vantrel {

class SkyObject : public Component {
    COMPONENT(SkyObject, Component)
public:
    enum class SpawnEdge { Left, Right, Both };

    // Half its width.
    float radius = 20;
    SpawnEdge spawnEdge = SpawnEdge::Both;
    // Seconds until the next of its kind.
    FloatRange spawnDelay{5, 30};
    // From the lower edge of the picture to the upper one.
    FloatRange verticalRatio{0.5f, 0.9f};
    FloatRange depth{500, 800};
    // Forwards, and up. From the right it comes turned round.
    FloatRange speed{20, 30};
    FloatRange verticalSpeed{-10, 10};

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    float m_speed = 0;
    float m_verticalSpeed = 0;
};

// Needs a sky box, which says how far one sees.
class SkyObjectSpawner : public Component {
    COMPONENT(SkyObjectSpawner, Component)
public:
    std::vector<Ref<SkyObject>> prefabs;
    // This far beyond the view they are taken back.
    float cullDistance = 100;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    struct SpawnInfo {
        Ref<SkyObject> prefab;
        std::vector<Ref<SkyObject>> instances;
        float spawnDelay = 0;
    };
    static void Spawn(SpawnInfo& info);

    std::vector<SpawnInfo> m_spawnInfoList;
};

// Keeps weather round the camera.
class SkyParticles : public Component {
    COMPONENT(SkyParticles, Component)
public:
    static constexpr int FrameOrder = 120;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
};

// Sinks as the camera rises above the ground.
class AltitudeParallax : public Component {
    COMPONENT(AltitudeParallax, Component)
public:
    // After the camera.
    static constexpr int FrameOrder = 110;

    float movementRatio = 0.2f;
    // The share of the way per second.
    float filter = 2;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    void Reset();
};

} // namespace vantrel
