// Where an object is. Positions, rotations and scales are relative to the parent unless a name says World.
#pragma once

#include "engine/object/Ref.h"
#include "engine/system/Maths.h"

#include <string_view>

namespace engine {

class Object;
class Transform;

// Told when the game changes the pose of a transform or of anything above it. The physics body of an object is one.
struct PoseFollower {
    // The pose was written anew. What lies between the old one and the new one wasn't travelled.
    virtual void OnPoseSet() = 0;
    // Shifted together with everything around it: what is remembered shifts too.
    virtual void OnMoved(Vec3 offset) = 0;

protected:
    ~PoseFollower() = default;

private:
    friend class Transform;
    PoseFollower* m_next = nullptr;
};

class Transform final : public Thing {
public:
    const Type& GetType() const override { return StaticType(); }
    static const Type& StaticType();

    Object& GetObject() const { return m_object; }

    Vec3 Position() const { return m_position; }
    const Quat& Rotation() const { return m_rotation; }
    Vec3 EulerAngles() const { return m_rotation.EulerAngles(); }
    Vec3 Scale() const { return m_scale; }
    void SetPosition(Vec3 position);
    void SetRotation(const Quat& rotation);
    void SetEulerAngles(Vec3 degrees) { SetRotation(Quat::Euler(degrees)); }
    void SetScale(Vec3 scale);
    void SetScale(float scale) { SetScale(Vec3::One * scale); }

    Vec3 WorldPosition() const { return m_parent ? Matrix().Position() : m_position; }
    Quat WorldRotation() const { return m_parent ? m_parent->WorldRotation() * m_rotation : m_rotation; }
    Vec3 WorldEulerAngles() const { return WorldRotation().EulerAngles(); }
    // As near as a scale can come when a parent is turned and stretched.
    Vec3 WorldScale() const;
    void SetWorldPosition(Vec3 position);
    void SetWorldRotation(const Quat& rotation);
    void SetWorldPose(Vec3 position, const Quat& rotation);

    // Shifts the pose, what its body was in the last steps and what is drawn, all together.
    void Move(Vec3 worldOffset);

    Vec3 WorldRight() const { return WorldRotation() * Vec3::Right; }
    Vec3 WorldUp() const { return WorldRotation() * Vec3::Up; }
    Vec3 WorldForward() const { return WorldRotation() * Vec3::Forward; }
    void LookAt(Vec3 worldTarget, Vec3 up = Vec3::Up);
    void Rotate(Vec3 degrees) { SetRotation(m_rotation * Quat::Euler(degrees)); }

    const Mat4& Matrix() const;
    Vec3 ToWorld(Vec3 point) const { return Matrix().Point(point); }
    Vec3 FromWorld(Vec3 point) const { return Matrix().Inverse().Point(point); }
    // Directions keep their length: only the rotation counts.
    Vec3 DirectionToWorld(Vec3 direction) const { return WorldRotation() * direction; }
    Vec3 DirectionFromWorld(Vec3 direction) const { return WorldRotation().Inverse() * direction; }

    Transform* Parent() const { return m_parent; }
    // Keeps its place in the world, or its place relative to the parent.
    void SetParent(Transform* parent, bool keepWorldPose = true);
    int ChildCount() const;
    Transform* Child(int index) const;
    // "Model/Scarf"
    Transform* Find(std::string_view path) const;

    // A follower has to be removed before it or the object is gone.
    void AddFollower(PoseFollower& follower);
    void RemoveFollower(PoseFollower& follower);
    // For a follower itself: writes the pose without being told of it.
    void SetWorldPoseAs(const PoseFollower& follower, Vec3 position, const Quat& rotation);

private:
    friend class Cloning;
    friend class Object;
    explicit Transform(Object& object) : m_object(object) {}

    void Changed(const PoseFollower* except = nullptr);
    void TellMoved(Vec3 offset);

    Object& m_object;
    Transform* m_parent = nullptr;
    PoseFollower* m_firstFollower = nullptr;
    Vec3 m_position;
    Quat m_rotation;
    Vec3 m_scale = Vec3::One;
    mutable Mat4 m_matrix;
    // The matrix has to be made anew. Below a stale transform all are stale.
    mutable bool m_isStale = false;
};

} // namespace engine
