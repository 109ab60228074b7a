// A line of heights along x, and things in a row on it.
#pragma once

#include "core/Common.h"
#include "core/Pool.h"
#include "engine/object/Asset.h"
#include "engine/system/Range.h"

namespace engine {
class EdgeCollider2D;
}

namespace vantrel {

class Spline : public Component {
    COMPONENT(Spline, Component)
public:
    struct Node {
        RECORD(Node)
        Vec2 pos;
        // Heads straight for its neighbours; otherwise the line is as steep as these say on each side, in degrees.
        bool autoTangent = false;
        float leftTangent = 0;
        float rightTangent = 0;
    };

    // What rides on the line needs an EdgeCollider2D beside it, which is given the line's shape.
    bool updateCollision = true;
    float collisionSegmentWidth = 1;
    // From left to right.
    std::vector<Node> nodes;

    float Length() const { return Length(nodes); }
    float EvaluateSpline(float x) const { return Evaluate(nodes, x); }
    Vec3 GetLocalPos(float x) const { return {x, EvaluateSpline(x), 0}; }
    Vec3 GetWorldPos(float x) const { return GetTransform().ToWorld(GetLocalPos(x)); }
    std::string FindFault() const override;

    // The same for others that keep nodes of their own, as MeshSpline.
    static float Length(const std::vector<Node>& nodes) { return nodes.empty() ? 0 : nodes.back().pos.x; }
    static float Evaluate(const std::vector<Node>& nodes, float x);
    static void ShapeCollider(EdgeCollider2D* collider, const std::vector<Node>& nodes, float segmentWidth);
    static std::string FindFault(const std::vector<Node>& nodes, float segmentWidth);

protected:
    void OnCreated() override;
};

// Can be placed along a Spline.
class SplineObject : public Component, public DespawnReceiver {
    COMPONENT(SplineObject, Component)
public:
    // How often it comes in each round of all.
    int occurances = 1;
    // From the thing before it.
    FloatRange separation{1, 1};
    bool matchSplineRotation = true;

    Event<SplineObject&> Despawned;

    void OnDespawn() override { Despawned.Raise(*this); }
};

// Lines the Spline on its object with things from the pool, others each time.
class SplineObjectSpawner : public Component {
    COMPONENT(SplineObjectSpawner, Component)
public:
    static constexpr float MinSeparation = 1;

    std::vector<Ref<SplineObject>> objects;
    // Where the first one stands.
    FloatRange initialSpawnX{0, 0};

    std::string FindFault() const override;

protected:
    void OnEnabled() override { SpawnObjects(); }
    void OnDisabled() override { DespawnObjects(); }

private:
    void SpawnObjects();
    void DespawnObjects();
    std::vector<SplineObject*> ShuffledBag() const;
    void OnInstanceDespawned(SplineObject& instance);

    std::vector<Ref<SplineObject>> m_instances;
};

} // namespace vantrel
