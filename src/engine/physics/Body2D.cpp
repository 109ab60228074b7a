#include "engine/content/Fields.h"
#include "engine/physics/World2D.h"

namespace engine {

FIELDS(Body2D, kind, fixedRotation, m_mass, m_drag, m_gravityScale, m_isSimulated)

std::string Body2D::FindFault() const { return m_mass > 0 ? "" : "mass: above 0"; }

Body2D::~Body2D()
{
    if (m_body)
        OnDisabled();
}

void Body2D::OnEnabled()
{
    World2D& world = World2D::Get();
    b2BodyDef definition;
    definition.type = b2_dynamicBody;
    Transform& transform = GetTransform();
    definition.position = ToPhysics(transform.WorldPosition().XY());
    m_rotation = DeltaAngle(0, transform.WorldEulerAngles().z);
    definition.angle = m_rotation * DegToRad;
    definition.fixedRotation = fixedRotation;
    m_turnsByItself = !fixedRotation;
    definition.enabled = m_isSimulated;
    m_body = world.Library().CreateBody(&definition);
    m_previous = m_shown = PhysicalPose();
    m_poseWasSet = false;
    SetDrag(m_drag);
    SetGravityScale(m_gravityScale);
    SetVelocity(std::exchange(m_firstVelocity, {}));
    world.Add(*this);
    transform.AddFollower(*this);
    GetObject().EachInChildren<Collider2D>([this](Collider2D& collider) {
        if (collider.m_isOn && collider.FindBody() == this)
            collider.Attach();
    });
    SetMass(m_mass);
}

void Body2D::OnDisabled()
{
    World2D& world = World2D::Get();
    GetTransform().RemoveFollower(*this);
    world.Remove(*this);
    m_isMoving = false;
    b2Body* body = std::exchange(m_body, nullptr);
    while (b2Fixture* fixture = body->GetFixtureList()) {
        Collider2D& collider = ColliderOf(*fixture);
        collider.Detach();
        // Without the body the collider rests where it is, unless its object is switched off, too.
        if (collider.GetObject().IsActiveInHierarchy())
            collider.Attach();
    }
    world.Library().DestroyBody(body);
}

void Body2D::OnPoseSet()
{
    if (!std::exchange(m_poseWasSet, true))
        World2D::Get().Wait(*this);
}

Vec2 Body2D::Velocity() const { return m_body ? FromPhysics(m_body->GetLinearVelocity()) : m_firstVelocity; }

void Body2D::SetVelocity(Vec2 velocity)
{
    if (m_body)
        m_body->SetLinearVelocity(ToPhysics(velocity));
    else
        m_firstVelocity = velocity;
}

void Body2D::AddImpulse(Vec2 impulse) { SetVelocity(Velocity() + impulse / m_mass); }

float Body2D::AngularVelocity() const { return m_body ? m_body->GetAngularVelocity() * RadToDeg : 0; }

void Body2D::SetAngularVelocity(float degrees)
{
    if (m_body && m_turnsByItself)
        m_body->SetAngularVelocity(degrees * DegToRad);
}

Vec2 Body2D::VelocityAt(Vec2 worldPoint) const
{
    Vec2 arm = worldPoint - Position();
    return Velocity() + Vec2{-arm.y, arm.x} * (AngularVelocity() * DegToRad);
}

Body2D::Pose Body2D::PhysicalPose() const
{
    return {FromPhysics(m_body->GetPosition()), m_turnsByItself ? m_body->GetAngle() * RadToDeg : m_rotation};
}

void Body2D::SetPhysicalPose(Pose pose) const
{
    m_rotation = pose.rotation;
    m_body->SetTransform(ToPhysics(pose.position), pose.rotation * DegToRad);
}

void Body2D::Follow() const
{
    if (!std::exchange(m_poseWasSet, false))
        return;
    const Transform& transform = GetTransform();
    Vec2 position = transform.WorldPosition().XY();
    float rotation = transform.WorldEulerAngles().z;
    Pose pose = PhysicalPose();
    // Between two steps the transform shows the body a little behind its physics. Only what differs from that was set
    // by the game: turning a body would otherwise also set it back to where it was drawn.
    float rounding = 1e-4f + 1e-6f * (std::fabs(position.x) + std::fabs(position.y));
    if ((position - m_shown.position).Length() > rounding)
        pose.position = m_previous.position = m_shown.position = position;
    // The transform knows the rotation only within one turn.
    if (std::fabs(DeltaAngle(m_shown.rotation, rotation)) > 0.01f) {
        pose.rotation += DeltaAngle(pose.rotation, rotation);
        m_previous.rotation = m_shown.rotation = pose.rotation;
    }
    SetPhysicalPose(pose);
}

void Body2D::Teleport(Pose pose)
{
    Show(pose);
    SetPhysicalPose(pose);
    m_previous = m_shown = PhysicalPose();
}

void Body2D::Show(Pose pose)
{
    if (pose == m_shown)
        return;
    m_shown = pose;
    Transform& transform = GetTransform();
    transform.SetWorldPoseAs(*this, Vec3(pose.position, transform.WorldPosition().z),
                             Quat::AngleAxis(pose.rotation, Vec3::Forward));
}

void Body2D::OnMoved(Vec3 offset)
{
    // Physics hasn't taken over yet what the game wrote to the transform. That has moved already.
    if (m_poseWasSet)
        return;
    Vec2 shift = offset.XY();
    b2Vec2 position = m_body->GetPosition() + ToPhysics(shift);
    m_body->SetTransform(position, m_body->GetAngle());
    m_previous.position += shift;
    m_shown.position += shift;
    m_moveTarget += shift;
}

Vec2 Body2D::Position() const
{
    if (!m_body)
        return GetTransform().WorldPosition().XY();
    Follow();
    return FromPhysics(m_body->GetPosition());
}

float Body2D::Rotation() const
{
    if (!m_body)
        return GetTransform().WorldEulerAngles().z;
    Follow();
    return PhysicalPose().rotation;
}

void Body2D::SetPosition(Vec2 position)
{
    Transform& transform = GetTransform();
    if (m_body)
        Teleport({position, Rotation()});
    else
        transform.SetWorldPosition(Vec3(position, transform.WorldPosition().z));
}

void Body2D::SetRotation(float degrees)
{
    if (m_body)
        Teleport({Position(), degrees});
    else
        GetTransform().SetWorldRotation(Quat::AngleAxis(degrees, Vec3::Forward));
}

Vec2 Body2D::DrawnBehind() const
{
    return m_body && Time::IsInFixedStep() ? m_previous.position - PhysicalPose().position : Vec2();
}

void Body2D::SetDrawnBehind(Vec2 offset)
{
    if (m_body)
        m_previous.position = PhysicalPose().position + offset;
}

void Body2D::MovePosition(Vec2 position)
{
    m_moveTarget = position;
    m_isMoving = m_body != nullptr;
}

void Body2D::MoveRotation(float degrees)
{
    if (!m_body)
        return SetRotation(degrees);
    Follow();
    if (m_isRound && !m_turnsByItself)
        m_rotation = degrees;
    else
        SetPhysicalPose({FromPhysics(m_body->GetPosition()), degrees});
}

void Body2D::ApplyMass()
{
    if (!m_body)
        return;
    float radius = 0;
    bool isRound = true;
    for (const b2Fixture* fixture = m_body->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        b2AABB box;
        b2Transform still;
        still.SetIdentity();
        fixture->GetShape()->ComputeAABB(&box, still, 0);
        radius = std::max(radius, box.GetExtents().Length() * 0.7f);
        isRound &= fixture->GetType() == b2Shape::e_circle && box.GetCenter().Length() < 1e-5f;
    }
    if (std::exchange(m_isRound, isRound) && !isRound)
        SetPhysicalPose(PhysicalPose());
    // A kinematic body is so heavy that nothing it pushes can push it back.
    float mass = kind == Kind::Kinematic ? 1e9f : m_mass;
    b2MassData data{mass, {0, 0}, m_turnsByItself ? mass * std::max(radius * radius, 0.001f) / 2 : 0};
    m_body->SetMassData(&data);
}

void Body2D::SetMass(float mass)
{
    m_mass = std::max(mass, 1e-4f);
    ApplyMass();
}

void Body2D::SetDrag(float drag)
{
    m_drag = drag;
    if (m_body)
        m_body->SetLinearDamping(kind == Kind::Kinematic ? 0 : drag);
}

void Body2D::SetGravityScale(float scale)
{
    m_gravityScale = scale;
    if (m_body)
        m_body->SetGravityScale(kind == Kind::Kinematic ? 0 : scale);
}

void Body2D::SetSimulated(bool simulated)
{
    m_isSimulated = simulated;
    if (m_body)
        m_body->SetEnabled(simulated);
}

} // namespace engine
