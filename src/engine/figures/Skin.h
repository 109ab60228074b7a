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
    // A bone reaches to its first child among these. The last of a row has none, and is as long as the one before it.
    std::vector<Ref<Transform>> bones;
    // What belongs to a missing bone goes with this one, or with this object.
    Ref<Transform> rootBone;

    // Takes the pose of this moment for the one at rest, as happens by itself at the start. A bone that is put in
    // another's place later moves the points of that one.
    void Bind();

    // Where the points are now.
    void Bend(std::vector<Vertex>& vertices) const;

    Bounds GetBounds() const override;

protected:
    void OnStarted() override;

private:
    struct Hold {
        uint16_t bones[2];
        // How much of the movement comes from the first. The second gives the rest.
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
    // The greatest distance of a point from its bone, for the bounds.
    float m_reach = 0;
};

} // namespace engine
