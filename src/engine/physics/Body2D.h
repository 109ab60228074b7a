// A body that physics moves. Its colliders are those on its object and below it.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

class b2Body;

namespace engine {

class Body2D : public Component, PoseFollower {
    COMPONENT(Body2D, Component)
public:
    enum class Kind {
        Dynamic,
        Kinematic, // pushes others and is moved only by the game; its triggers meet resting colliders too
    };

    Kind kind = Kind::Dynamic;
    // Only the game turns it.
    bool fixedRotation = true;

    ~Body2D() override;

    Vec2 Velocity() const;
    void SetVelocity(Vec2 velocity);
    // The velocity can be read back at once.
    void AddImpulse(Vec2 impulse);
    // Degrees a second, counterclockwise.
    float AngularVelocity() const;
    void SetAngularVelocity(float degrees);
    // How a point of the body moves, in the world.
    Vec2 VelocityAt(Vec2 worldPoint) const;

    // The physical pose. Setting it teleports; a rotation may be any number of turns.
    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float Rotation() const;
    void SetRotation(float degrees);
    // On the way there it meets what lies between.
    void MovePosition(Vec2 position);
    // Turns there at once, and is seen turning.
    void MoveRotation(float degrees);

    // Drawn bodies are up to one step behind their physics. One that takes another's place within a step goes on from
    // there, or it would be seen leaping ahead.
    Vec2 DrawnBehind() const;
    void SetDrawnBehind(Vec2 offset);

    float Mass() const { return m_mass; }
    void SetMass(float mass);
    // The share of its speed that it loses in a second, for small values.
    float Drag() const { return m_drag; }
    void SetDrag(float drag);
    void SetGravityScale(float scale);
    void SetSimulated(bool simulated);

    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Collider2D;
    friend class World2D;

    struct Pose {
        Vec2 position;
        float rotation = 0;
        bool operator==(const Pose&) const = default;
    };

    void OnPoseSet() override;
    void OnMoved(Vec3 offset) override;
    // Takes over what the game wrote to the transform.
    void Follow() const;
    void ApplyMass();
    Pose PhysicalPose() const;
    void Teleport(Pose pose);
    void SetPhysicalPose(Pose pose) const;
    void Show(Pose pose);

    float m_mass = 1;
    float m_drag = 0;
    float m_gravityScale = 1;
    bool m_isSimulated = true;

    b2Body* m_body = nullptr;
    // Unless physics turns it, the rotation is kept here. The library isn't told how a circle turns in its place: each
    // time it would look for neighbours anew, which took a quarter of a step.
    mutable float m_rotation = 0;
    bool m_turnsByItself = false;
    bool m_isRound = false;
    // The velocity that was set before the body was switched on.
    Vec2 m_firstVelocity;
    mutable bool m_poseWasSet = false;
    // Where it was when the last step began, and what its transform shows now.
    mutable Pose m_previous;
    mutable Pose m_shown;
    Vec2 m_moveTarget;
    Vec2 m_velocityBefore;
    bool m_isMoving = false;
};

} // namespace engine
