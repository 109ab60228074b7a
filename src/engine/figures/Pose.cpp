#include "engine/figures/Pose.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"

namespace engine {

int Puppet::FindJoint(const AnimationTrack& track)
{
    std::string name = Concat(track.node, " ", track.property);
    for (size_t i = 0; i < m_joints.size(); i++)
        if (m_joints[i].name == name)
            return int(i);

    Transform* node = track.node == "." ? &m_root->GetTransform() : m_root->GetTransform().Find(track.node);
    Joint joint{name, node, Kind::Field};
    if (node && track.property == "position") {
        joint.kind = Kind::Position;
    } else if (node && track.property == "rotation") {
        joint.kind = Kind::Rotation;
    } else if (node && track.property == "scale") {
        joint.kind = Kind::Scale;
    } else {
        // Component.field, made of plain numbers or a switch.
        size_t dot = track.property.find('.');
        const Type* type = Type::Find(std::string_view(track.property).substr(0, dot));
        const Field* field = type && dot != track.property.npos
                                 ? type->FindField(std::string_view(track.property).substr(dot + 1))
                                 : nullptr;
        Component* component = nullptr;
        if (node && field)
            for (Component* one : node->GetObject().Components())
                if (one->GetType().IsA(*type))
                    component = one;
        bool isNumbers = field && (field->kind == &KindOf<float>() || field->kind == &KindOf<Vec2>() ||
                                   field->kind == &KindOf<Vec3>() || field->kind == &KindOf<Color>());
        bool isSwitch = field && field->kind == &KindOf<bool>();
        if (!component || (!isNumbers && !isSwitch)) {
            Content::Complain(Concat("A clip moves \"", name, "\", which ", m_root->Path(), " doesn't have"));
            return -1;
        }
        joint.kind = isSwitch ? Kind::Switch : Kind::Field;
        joint.target = component;
        joint.offset = field->offset;
        joint.count = field->kind->size / sizeof(float);
    }
    m_joints.push_back(joint);
    m_rest.push_back(Read(joint));
    return int(m_joints.size() - 1);
}

Vec4 Puppet::Read(const Joint& joint) const
{
    if (joint.kind == Kind::Switch)
        return {float(*reinterpret_cast<bool*>(reinterpret_cast<char*>(joint.target.Get()) + joint.offset))};
    if (joint.kind == Kind::Field) {
        float values[4] = {};
        std::memcpy(values, reinterpret_cast<char*>(joint.target.Get()) + joint.offset, joint.count * sizeof(float));
        return {values[0], values[1], values[2], values[3]};
    }
    auto& transform = static_cast<Transform&>(*joint.target);
    Vec3 v = joint.kind == Kind::Position   ? transform.Position()
             : joint.kind == Kind::Rotation ? transform.EulerAngles()
                                            : transform.Scale();
    // From -180 to 180, as clips are written. Blended with a clip's -10, an angle of 350 would turn nearly all the way
    // round.
    if (joint.kind == Kind::Rotation)
        v = {DeltaAngle(0, v.x), DeltaAngle(0, v.y), DeltaAngle(0, v.z)};
    return {v.x, v.y, v.z, 0};
}

void Puppet::Bind(const AnimationClip& clip)
{
    auto [joints, isNew] = m_bound.try_emplace(clip.Id());
    if (isNew)
        for (const AnimationTrack& track : clip.tracks)
            // One with a fault has no keys, and moves nothing.
            joints->second.push_back(track.keys.empty() ? -1 : FindJoint(track));
}

void Puppet::Sample(const AnimationClip& clip, float time, Pose& pose) const
{
    const std::vector<int>& joints = m_bound.at(clip.Id());
    for (size_t i = 0; i < joints.size(); i++)
        if (joints[i] >= 0)
            pose[size_t(joints[i])] = clip.ValueAt(clip.tracks[i], time);
}

void Puppet::Apply(const Pose& pose) const
{
    for (size_t i = 0; i < m_joints.size(); i++) {
        const Joint& joint = m_joints[i];
        Thing* target = joint.target;
        if (!target)
            continue;
        const Vec4& v = pose[i];
        if (joint.kind == Kind::Switch) {
            *reinterpret_cast<bool*>(reinterpret_cast<char*>(target) + joint.offset) = v.x > 0.5f;
            continue;
        }
        if (joint.kind == Kind::Field) {
            float values[4] = {v.x, v.y, v.z, v.w};
            std::memcpy(reinterpret_cast<char*>(target) + joint.offset, values, joint.count * sizeof(float));
            continue;
        }
        auto& transform = static_cast<Transform&>(*target);
        if (joint.kind == Kind::Position)
            transform.SetPosition({v.x, v.y, v.z});
        else if (joint.kind == Kind::Rotation)
            transform.SetEulerAngles({v.x, v.y, v.z});
        else
            transform.SetScale({v.x, v.y, v.z});
    }
}

} // namespace engine
