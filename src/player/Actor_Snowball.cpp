#include "player/Actor_Snowball.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/audio/SnowballRumbleSounds.h"

namespace vantrel {

FIELDS(Actor_Snowball::ExpandNode, node, offsetAngle, maxOffsetDistance)
FIELDS(Actor_Snowball, growOffsetNode, rotationNode, scaleNode, expandNodes, growRate, minRadius, maxRadius,
       minRotationSpeed, maxRotationSpeed, rotationSpeedMultiplier, minJumpImpulse, maxJumpImpulse, groundAcceleration,
       groundSuction, groundRotationFriction, airRotationDrag, rumbleSounds)

void Actor_Snowball::ExpandNode::Init()
{
    m_initialPos = node->Position();
    m_offsetDir = Vec3(GeometryUtils::DirFromAngle(offsetAngle));
}

void Actor_Snowball::ExpandNode::Offset(float amount) const
{
    node->SetPosition(m_initialPos + m_offsetDir * std::min(maxOffsetDistance, amount));
}

void Actor_Snowball::OnCreated()
{
    Super::OnCreated();
    for (ExpandNode& node : expandNodes)
        node.Init();
}

void Actor_Snowball::OnEnabled()
{
    Super::OnEnabled();
    m_jumpInput = false;
    m_groundSpeed = 0;
    m_airTimer = 0;
    m_visualRadius = minRadius;
    m_rotationSpeed = minRotationSpeed;
    if (rumbleSounds)
        rumbleSounds->GrowPercentage = 0;
    ShowRadius();
}

void Actor_Snowball::ShowRadius()
{
    if (growOffsetNode)
        growOffsetNode->SetPosition({0, m_visualRadius - minRadius, 0});
    if (scaleNode)
        scaleNode->SetScale(m_visualRadius);
}

void Actor_Snowball::SetLiftInput(float liftInput)
{
    if (liftInput > 0 && m_life.liftInput == 0 && OnGround())
        m_jumpInput = true;
    m_life.liftInput = liftInput;
}

void Actor_Snowball::Grow(float growAmount)
{
    float before = std::exchange(m_visualRadius, std::min(m_visualRadius + growAmount, maxRadius));
    ShowRadius();
    if (m_visualRadius == before)
        return;
    float percent = (m_visualRadius - minRadius) / std::max(maxRadius - minRadius, 0.01f);
    if (rumbleSounds)
        rumbleSounds->GrowPercentage = percent;
    Grown.Raise(*this, percent);
}

void Actor_Snowball::OnUpdateMovement()
{
    float step = Time::FixedStep;
    SetCurrentGroundSuction(LiftInput() > 0 || m_jumpInput ? 0 : groundSuction);
    float maxSpeed = basePhysics.maxSpeed;
    float ratio = Clamp01(Dot(Right(), Velocity()) / maxSpeed);

    // All of this also counts in the step in which the ball jumps.
    if (OnGround()) {
        Vec2 forward = GeometryUtils::RotateRight(LastGroundContactNormal());
        if (std::exchange(m_jumpInput, false)) {
            ApplyJumpImpulse({0, Lerp(minJumpImpulse, maxJumpImpulse, ratio)});
            ActorJumped.Raise(*this);
        }
        m_groundSpeed = Dot(forward, Velocity());
        if (m_groundSpeed < maxSpeed)
            SetVelocity(Velocity() + forward * std::min(maxSpeed - m_groundSpeed, groundAcceleration * step));
        if (scaleNode || growOffsetNode)
            Grow(growRate * step);
        m_airTimer = 0;
    } else {
        m_groundSpeed = 0;
        m_airTimer += step;
    }
    if (rumbleSounds)
        rumbleSounds->IsOnGround = OnGround();
}

void Actor_Snowball::OnUpdateVisuals()
{
    float delta = Time::Delta();
    if (m_groundSpeed > 0) {
        float rolling = m_groundSpeed / (2 * Pi * m_visualRadius) * 360;
        m_rotationSpeed =
            Lerp(m_rotationSpeed, Clamp(rolling, minRotationSpeed, maxRotationSpeed), groundRotationFriction * delta);
    } else {
        m_rotationSpeed = std::max(Lerp(m_rotationSpeed, 0, airRotationDrag * delta), minRotationSpeed);
    }
    if (rotationNode)
        rotationNode->Rotate({0, 0, -m_rotationSpeed * delta * rotationSpeedMultiplier});
    for (const ExpandNode& node : expandNodes)
        node.Offset(m_visualRadius - minRadius);
}

} // namespace vantrel
