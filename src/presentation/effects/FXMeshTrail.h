// A trail of single things: hoof prints in the snow, one mesh at each place that the object has passed.
#pragma once

#include "core/Common.h"
#include "core/WorldPoint.h"

namespace engine {
class Material;
class Mesh;
} // namespace engine

namespace vantrel {

class FXMeshTrail : public Component {
    COMPONENT(FXMeshTrail, Component)
public:
    static constexpr int FrameOrder = 50;

    int maxSegments = 50;
    float minSegmentDistance = 0.25f;
    Needed<Mesh> mesh;
    Needed<Material> material;
    // Off whenever it is enabled: clips of the figure that leaves the trail switch it on and off.
    bool Emit = false;

    // Begins anew where it is.
    void Clear();
    std::string FindFault() const override { return maxSegments < 1 ? "maxSegments: at least 1" : ""; }

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    struct Segment {
        WorldPoint position;
        Quat rotation;
    };
    void GenerateSegment();
    void DrawMeshes() const;

    // The oldest is written over.
    std::vector<Segment> m_segments;
    size_t m_currentSegment = 0;
    WorldPoint m_lastPosition;
};

} // namespace vantrel
