#include "presentation/models/SecondaryMotion.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(SecondaryPositionMotion, accelerationInfluence, filter, range)
FIELDS(SecondaryRotationMotion, movementThreshold, rotationFilter, rotationLimit)

void SecondaryPositionMotion::OnLateFrame()
{
    float delta = Time::Delta();
    if (m_frozen || delta <= 0)
        return;
    Transform& part = GetTransform();
    if (!std::exchange(m_firstUpdate, true)) {
        part.SetPosition(m_initialLocalPosition);
        m_lastPosition = part.WorldPosition();
        m_lastLocalVelocity = {};
    }
    Vec2 way = part.WorldPosition().XY() - m_lastPosition.XY();
    Vec2 velocity = part.DirectionFromWorld(Vec3(way)).XY() / delta;
    Vec2 acceleration = (velocity - std::exchange(m_lastLocalVelocity, velocity)) / delta;

    Vec3 place = part.Position();
    Vec2 rest = m_initialLocalPosition.XY();
    Vec2 offset = range.Clamp(place.XY() - acceleration * accelerationInfluence * (delta * delta) - rest);
    part.SetPosition({rest.x + offset.x * (1 - Clamp01(filter.x * delta)),
                      rest.y + offset.y * (1 - Clamp01(filter.y * delta)), place.z});
    m_lastPosition = part.WorldPosition();
}

void SecondaryRotationMotion::OnEnabled()
{
    m_lastPosition = GetTransform().WorldPosition();
    m_targetRotation = m_lastRotation = {};
    m_frozen = false;
}

void SecondaryRotationMotion::OnLateFrame()
{
    if (m_frozen)
        return;
    Vec3 position = GetTransform().WorldPosition();
    Vec2 way = position.XY() - m_lastPosition.XY();
    if (way.Length() >= movementThreshold) {
        m_targetRotation = Quat::AngleAxis(std::atan2(way.y, way.x) * RadToDeg, Vec3::Forward);
        m_lastPosition = position;
    }
    m_lastRotation = Lerp(m_lastRotation, m_targetRotation, rotationFilter * Time::Delta());
    if (rotationLimit > 0)
        Limit();
    GetTransform().SetWorldRotation(m_lastRotation);
}

void SecondaryRotationMotion::Limit()
{
    const Transform* parent = GetTransform().Parent();
    float below = parent ? parent->WorldEulerAngles().z : 0;
    Vec3 angles = m_lastRotation.EulerAngles();
    float away = Clamp(DeltaAngle(m_initialLocalAngle, angles.z - below), -rotationLimit, rotationLimit);
    m_lastRotation = Quat::Euler(GetTransform().WorldEulerAngles().x, angles.y, below + m_initialLocalAngle + away);
}

} // namespace vantrel
