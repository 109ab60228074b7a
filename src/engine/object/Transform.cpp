#include "engine/object/Transform.h"

#include "engine/object/Object.h"

namespace engine {

const Type& Transform::StaticType()
{
    static const Type type({.name = "Transform"}, {});
    return type;
}

void Transform::SetPosition(Vec3 position)
{
    m_position = position;
    Changed();
}

void Transform::SetRotation(const Quat& rotation)
{
    m_rotation = rotation;
    Changed();
}

void Transform::SetScale(Vec3 scale)
{
    m_scale = scale;
    Changed();
}

Vec3 Transform::WorldScale() const
{
    if (!m_parent)
        return m_scale;
    // What is left of the matrix along each axis once the rotation is taken out.
    const Mat4& matrix = Matrix();
    Quat rotation = WorldRotation();
    return {Dot(matrix.Column(0), rotation * Vec3::Right), Dot(matrix.Column(1), rotation * Vec3::Up),
            Dot(matrix.Column(2), rotation * Vec3::Forward)};
}

void Transform::SetWorldPosition(Vec3 position) { SetPosition(m_parent ? m_parent->FromWorld(position) : position); }

void Transform::SetWorldRotation(const Quat& rotation)
{
    SetRotation(m_parent ? m_parent->WorldRotation().Inverse() * rotation : rotation);
}

void Transform::SetWorldPose(Vec3 position, const Quat& rotation)
{
    m_rotation = m_parent ? m_parent->WorldRotation().Inverse() * rotation : rotation;
    SetWorldPosition(position);
}

void Transform::AddFollower(PoseFollower& follower)
{
    follower.m_next = m_firstFollower;
    m_firstFollower = &follower;
}

void Transform::RemoveFollower(PoseFollower& follower)
{
    for (PoseFollower** link = &m_firstFollower; *link; link = &(*link)->m_next)
        if (*link == &follower) {
            *link = std::exchange(follower.m_next, nullptr);
            return;
        }
}

void Transform::SetWorldPoseAs(const PoseFollower& follower, Vec3 position, const Quat& rotation)
{
    m_position = m_parent ? m_parent->FromWorld(position) : position;
    m_rotation = m_parent ? m_parent->WorldRotation().Inverse() * rotation : rotation;
    Changed(&follower);
}

void Transform::Move(Vec3 worldOffset)
{
    m_position += m_parent ? m_parent->FromWorld(worldOffset) - m_parent->FromWorld({}) : worldOffset;
    TellMoved(worldOffset);
}

void Transform::TellMoved(Vec3 offset)
{
    m_isStale = true;
    for (PoseFollower* follower = m_firstFollower; follower; follower = follower->m_next)
        follower->OnMoved(offset);
    // A transform that wasn't read since the last change hears of no further one from above.
    if (m_firstFollower)
        Matrix();
    for (Object* child : m_object.Children())
        child->GetTransform().TellMoved(offset);
}

void Transform::Changed(const PoseFollower* except)
{
    // Below a stale transform all are stale, and their followers have been told.
    bool wasStale = std::exchange(m_isStale, true);
    for (PoseFollower* follower = m_firstFollower; follower; follower = follower->m_next)
        if (follower != except)
            follower->OnPoseSet();
    if (!wasStale)
        for (Object* child : m_object.Children())
            child->GetTransform().Changed();
}

const Mat4& Transform::Matrix() const
{
    if (m_isStale) {
        m_matrix = Mat4::Pose(m_position, m_rotation, m_scale);
        if (m_parent)
            m_matrix = m_parent->Matrix() * m_matrix;
        m_isStale = false;
    }
    return m_matrix;
}

void Transform::LookAt(Vec3 worldTarget, Vec3 up)
{
    SetWorldRotation(Quat::LookRotation(worldTarget - WorldPosition(), up));
}

void Transform::SetParent(Transform* parent, bool keepWorldPose)
{
    m_object.SetParent(parent ? &parent->m_object : nullptr, keepWorldPose);
}

int Transform::ChildCount() const { return int(m_object.Children().size()); }

Transform* Transform::Child(int index) const { return &m_object.Children().at(size_t(index))->GetTransform(); }

Transform* Transform::Find(std::string_view path) const
{
    size_t slash = path.find('/');
    std::string_view name = path.substr(0, slash);
    for (Object* child : m_object.Children())
        if (child->Name() == name) {
            Transform& found = child->GetTransform();
            return slash == path.npos ? &found : found.Find(path.substr(slash + 1));
        }
    return nullptr;
}

} // namespace engine
