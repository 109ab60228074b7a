// Fences, rails, walls: the same meshes over and over along a line, without an object for each. What chases the hero
// may knock out some of them as it comes by.
#pragma once

#include "engine/picture/Material.h"
#include "engine/picture/Mesh.h"
#include "world/life/Spline.h"

namespace vantrel {

// What stands at each segment.
class MeshSplineConfig : public Component {
    COMPONENT(MeshSplineConfig, Component)
public:
    struct MeshConfig {
        RECORD(MeshConfig)
        Needed<Mesh> mesh;
        Needed<Material> material;
        Vec3 position;
        Vec3 rotation;
        Vec3 scale = Vec3::One;
        bool destroyable = false;
        // Turned by up to this many degrees to either side.
        Vec3 randomAngleOffset;
    };

    std::vector<MeshConfig> meshes;
};

class MeshSpline : public Component {
    COMPONENT(MeshSpline, Component)
public:
    Needed<MeshSplineConfig> config;
    // Segments that stand between those that fall.
    IntRange destroySegmentSkip{3, 5};
    Ref<Object> destroyEffectPrefab;
    float segmentWidth = 1;
    // An EdgeCollider2D beside it is given the line's shape.
    float collisionSegmentWidth = 1;
    // The last segment reaches up to the end of the line. Otherwise the rest of that stays empty.
    bool stretchFinalSegment = true;
    std::vector<Spline::Node> splineNodes;

    float Length() const { return Spline::Length(splineNodes); }
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    struct Segment {
        // Local to the object.
        Vec3 pos;
        Quat rot;
        Vec3 scale;
        bool isDestroyed = false;
        Vec3 worldPos;
        Quat worldRot;
        // Where each of the meshes is in the world.
        std::vector<Mat4> meshInstances;
    };

    void LaySegments();
    void Initialise(Segment& segment) const;
    void DestroyNextSegment();
    void Draw() const;
    void OnLocationOriginChanged(Vec3 offset);

    std::vector<Segment> m_segments;
    bool m_destroySegments = false;
    // The only segment that is asked whether the threat has reached it.
    size_t m_nextSegmentIndexToDestroy = 0;
    int m_consecutiveSegmentDestroyCountRemaining = 0;
};

} // namespace vantrel
