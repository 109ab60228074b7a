#include "threats/AvalancheTendril.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(AvalancheTendril, speed, drag, gravity, lifetime)
FIELDS(TendrilThrower, prefab, interval, height, angle)

std::string AvalancheTendril::FindFault() const
{
    if (!GetComponent<TrailRenderer>())
        return "nothing of it is seen without a TrailRenderer";
    return lifetime > 0 ? "" : "lifetime: above 0";
}

void AvalancheTendril::OnCreated()
{
    m_trailRenderer = GetComponent<TrailRenderer>();
    m_initialTime = m_trailRenderer->time;
    m_initialStartWidth = m_trailRenderer->startWidth;
}

void AvalancheTendril::OnEnabled()
{
    m_speed = speed;
    m_lifetimer = 0;
}

void AvalancheTendril::OnFrame()
{
    float seconds = Time::Delta();
    m_lifetimer += seconds;
    if (m_lifetimer > lifetime)
        return Pool::Despawn(this);
    float left = 1 - m_lifetimer / lifetime;
    m_trailRenderer->time = m_initialTime * left;
    m_trailRenderer->startWidth = m_initialStartWidth * left;
    m_speed -= m_speed * drag * seconds;
    Transform& transform = GetTransform();
    Vec2 velocity = transform.WorldRight().XY() * m_speed;
    Vec3 next = transform.WorldPosition() + Vec3(velocity * seconds);
    Quat rotation = transform.WorldRotation();
    float ground = 0;
    Vec2 normal;
    PhysicsManager* physics = PhysicsManager::Instance();
    if (physics && physics->GetGroundHeightAndNormal(next.x, ground, normal)) {
        if (next.y > ground) {
            velocity.y += gravity * seconds;
            rotation = GeometryUtils::QuaternionFromUp(Vec2{-velocity.y, velocity.x}.Normalized());
        } else {
            rotation = GeometryUtils::QuaternionFromUp(normal);
            next.y = ground;
        }
    }
    transform.SetWorldPose(next, rotation);
}

std::string TendrilThrower::FindFault() const { return interval.min > 0 ? "" : "interval: above 0"; }

void TendrilThrower::OnFrame()
{
    m_timeToNext -= Time::Delta();
    if (m_timeToNext > 0)
        return;
    m_timeToNext = Random::Range(interval.min, interval.max);
    const Transform& place = GetTransform();
    Quat upwards = Quat::Euler(0, 0, Random::Range(angle.min, angle.max));
    Pool::Spawn(prefab.Get(), place.ToWorld({0, Random::Range(height.min, height.max), 0}),
                place.WorldRotation() * upwards);
}

} // namespace vantrel
