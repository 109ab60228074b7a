// A mesh that bends with the nodes of a figure: each of its points goes with the two bones that it lies nearest to.
#pragma once

#include "engine/object/Transform.h"
#include "engine/picture/DrawList.h"
#include "engine/picture/Renderer.h"

namespace engine {

class Skin : public Renderer {
    COMPONENT(Skin, Renderer)
public:
    // As it lies around this object while the bones are at rest.
    Ref<Mesh> mesh;
    // Each leads to the first of its children among them, the last of a row as far as the one before.
    std::vector<Ref<Transform>> bones;
    // What belongs to a missing bone goes with this one, or with this object.
    Ref<Transform> rootBone;

    // Takes the pose of this moment for the one at rest. The first time it is seen does it by itself; bones that are
    // exchanged later take over from those whose places they have.
    void Bind();

    // Where the points are now.
    void Bend(std::vector<Vertex>& vertices) const;

    Bounds GetBounds() const override;

protected:
    void OnStarted() override;

private:
    struct Hold {
        uint16_t bones[2];
        // Of the first.
        float share;
    };

    // A bone at rest, as this object sees it.
    struct Line {
        Vec3 start, end;

        float DistanceTo(Vec3 point) const;
    };

    const Transform& BoneAt(size_t index) const;
    Line LineOf(const Transform& bone) const;
    static Hold HoldOf(Vec3 point, const std::vector<Line>& lines);
    void Draw(DrawList& list, const Camera& camera) const override;

    std::vector<Hold> m_holds;
    // From this object to each bone, at rest.
    std::vector<Mat4> m_toBones;
    // How far points are from their bones.
    float m_reach = 0;
};

} // namespace engine
