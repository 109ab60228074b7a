// The nodes and fields below an object that clips move, and their values in between.
#pragma once

#include "engine/figures/AnimationClip.h"
#include "engine/object/Object.h"

namespace engine {

class Puppet {
public:
    // One value for each joint.
    using Pose = std::vector<Vec4>;

    explicit Puppet(Object& root) : m_root(&root) {}

    // Joints are added as clips name them; unknown nodes are complained about once.
    void Bind(const AnimationClip& clip);
    // As it was before any clip moved it.
    const Pose& Rest() const { return m_rest; }
    // What the clip doesn't move stays in the pose as it is.
    void Sample(const AnimationClip& clip, float time, Pose& pose) const;
    void Apply(const Pose& pose) const;

private:
    enum class Kind : uint8_t { Position, Rotation, Scale, Field, Switch };
    struct Joint {
        std::string name;
        Ref<Thing> target;
        Kind kind;
        // For a field: where its numbers are, and how many.
        size_t offset = 0;
        size_t count = 0;
    };

    int FindJoint(const AnimationTrack& track);
    Vec4 Read(const Joint& joint) const;

    Ref<Object> m_root;
    std::vector<Joint> m_joints;
    Pose m_rest;
    // By clip: which joint each of its tracks moves, or -1.
    std::unordered_map<uint64_t, std::vector<int>> m_bound;
};

} // namespace engine
