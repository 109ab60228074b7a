#include "world/scenery/Tumbleweed.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Time.h"
#include "player/Actor.h"
#include "player/Chaser.h"
#include "player/Player.h"

namespace vantrel {

FIELDS(Tumbleweed, acceleration, maxSpeed, threatDistanceMin, threatDistanceMid, threatDistanceMax, randomRadius, pivot,
       rotationAcceleration, rotationDeceleration)

std::string Tumbleweed::FindFault() const
{
    if (!GetComponent<Body2D>() || !GetComponent<CircleCollider2D>())
        return "needs a Body2D and a CircleCollider2D";
    return threatDistanceMin < threatDistanceMid && threatDistanceMid < threatDistanceMax
               ? ""
               : "threatDistanceMin, threatDistanceMid, threatDistanceMax: each above the last";
}

void Tumbleweed::OnCreated()
{
    m_rigidbody = GetComponent<Body2D>();
    m_collider = GetComponent<CircleCollider2D>();
    m_defaultRadius = m_collider->Radius();
}

void Tumbleweed::OnEnabled()
{
    float radius = randomRadius.GetRandomValue();
    m_collider->SetRadius(radius);
    pivot->SetScale(radius / m_defaultRadius);
    m_rotation = m_rotationSpeed = m_targetAngularSpeed = 0;
}

float Tumbleweed::PushFactor() const
{
    if (!Chaser::Now())
        return 1;
    float ahead = GetTransform().WorldPosition().x - Chaser::Now()->GetTransform().WorldPosition().x;
    return ahead > threatDistanceMid ? InverseLerp(threatDistanceMid, threatDistanceMax, ahead)
                                     : InverseLerp(threatDistanceMin, threatDistanceMid, ahead) - 1;
}

void Tumbleweed::OnFixedStep()
{
    // The hero doesn't stumble over it. Told in every step, as he may have got another body.
    if (Player* player = Player::Instance())
        player->GetActor().IgnoreCollision(m_collider.Get(), true);
    Vec2 velocity = m_rigidbody->Velocity();
    velocity.x += PushFactor() * acceleration * Time::FixedStep;
    float speed = velocity.Length();
    m_rigidbody->SetVelocity(speed > maxSpeed ? velocity * (maxSpeed / speed) : velocity);
}

void Tumbleweed::FollowSurface(const Contact2D& contact)
{
    if (contact.points.empty())
        return;
    const ContactPoint2D& point = contact.points[0];
    Vec2 along = GeometryUtils::RotateRight(point.normal);
    m_targetAngularSpeed = Dot(m_rigidbody->Velocity(), along) / m_collider->Radius() * RadToDeg;
}

void Tumbleweed::OnLateFrame()
{
    float change = m_targetAngularSpeed < m_rotationSpeed ? rotationDeceleration : rotationAcceleration;
    m_rotationSpeed = MoveTowards(m_rotationSpeed, m_targetAngularSpeed, change * Time::Delta());
    m_rotation += m_rotationSpeed * Time::Delta();
    pivot->SetEulerAngles({0, 0, -m_rotation});
}

} // namespace vantrel
