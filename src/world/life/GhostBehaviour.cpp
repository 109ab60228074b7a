#include "world/life/GhostBehaviour.h"

#include "core/ParticleSystemUtils.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"
#include "player/Player.h"
#include "presentation/audio/SoundEffect.h"

namespace vantrel {

FIELDS(GhostBehaviour, startScale, scaleDuration, scaleEaseType, initialVelocity, hoverTargetDuration, hoverTargetRange,
       springConstant, springDamping, springMaxAccel, springLateralBraking, playerVelocityFactor, rotationRange,
       rotationMaxVel, rotationSlerpFactor, departAfterTime, departureTargetRange, departureScaleDelay,
       departureScaleDuration, departureScaleEaseType, initialEffect, particleEmitters, hauntSoundDelay, hauntSound)

static constexpr float SmallestScale = 0.01f;

void GhostBehaviour::OnEnabled()
{
    s_instances->push_back(this);
    GetTransform().SetScale(startScale);
    m_life = {.velocity = initialVelocity};
    if (Player* player = Player::Instance()) {
        m_life.previousPlayerVel = player->GetActor().Velocity();
        m_life.hoverPosRelative = GetTransform().WorldPosition() - player->GetTransform().WorldPosition();
        m_life.velocity -= Vec3(m_life.previousPlayerVel);
    }
    SelectNextHoverTarget();
    m_life.departureTime = Time::Now() + departAfterTime.GetRandomValue();
    m_life.departureTargetRelative = departureTargetRange.GetRandomValue();
    m_life.hauntSoundTime = Time::Now() + hauntSoundDelay.GetRandomValue();
    Invoke(&GhostBehaviour::PostEnable, 0);
}

void GhostBehaviour::OnDisabled()
{
    std::erase(*s_instances, this);
    Tween::KillAll(GetTransform());
    CancelInvokes();
}

void GhostBehaviour::PostEnable()
{
    Tween::Scale(GetTransform(), Vec3::One, scaleDuration).SetEase(scaleEaseType).UseGameTime();
    for (const Ref<ParticleSystem>& particles : particleEmitters)
        if (particles)
            ParticleSystemUtils::EnableEmission(*particles);
    Pool::Spawn(initialEffect.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    GhostSpawned.Raise(*this);
}

void GhostBehaviour::SelectNextHoverTarget()
{
    m_life.hoverTargetRelative = hoverTargetRange.GetRandomValue();
    m_life.nextHoverTargetTime = Time::Now() + hoverTargetDuration.GetRandomValue();
}

void GhostBehaviour::BeginDeparture()
{
    m_life.isDeparting = true;
    Tween::KillAll(GetTransform());
    Tween::Scale(GetTransform(), Vec3::One * SmallestScale, departureScaleDuration)
        .SetEase(departureScaleEaseType)
        .SetDelay(departureScaleDelay)
        .UseGameTime()
        .OnDone(this, &GhostBehaviour::OnDepartureCompleted);
    for (const Ref<ParticleSystem>& particles : particleEmitters)
        if (particles)
            ParticleSystemUtils::DisableEmission(*particles);
}

void GhostBehaviour::OnDepartureCompleted() { Pool::Despawn(this); }

void GhostBehaviour::OnFrame()
{
    if (Time::Now() >= m_life.nextHoverTargetTime)
        SelectNextHoverTarget();
    if (!m_life.isDeparting && Time::Now() >= m_life.departureTime)
        BeginDeparture();
    UpdateVelocity(m_life.isDeparting ? m_life.departureTargetRelative : m_life.hoverTargetRelative);
    m_life.hoverPosRelative += m_life.velocity * Time::Delta();
    FollowPlayer();
    UpdateRotation();
    Haunt();
}

void GhostBehaviour::UpdateVelocity(Vec3 target)
{
    constexpr float Nothing = std::numeric_limits<float>::min();
    Vec3 way = m_life.hoverPosRelative - target;
    float distance = way.Length(), speed = m_life.velocity.Length();
    if (distance <= Nothing)
        return;
    Vec3 away = way / distance;
    // 1 when it flies straight away from its target.
    float aim = speed > Nothing ? Dot(m_life.velocity / speed, away) : 0;
    float pull = Clamp(-distance * springConstant - aim * speed * springDamping, -springMaxAccel, springMaxAccel);
    Vec3 lateral = m_life.velocity * (1 - Clamp01(aim));
    m_life.velocity += (away * pull - lateral * springLateralBraking) * Time::Delta();
    if (Player* player = Player::Instance()) {
        Vec2 playerVel = player->GetActor().Velocity();
        m_life.velocity -= Vec3(playerVel - m_life.previousPlayerVel) * playerVelocityFactor;
        m_life.previousPlayerVel = playerVel;
    }
}

void GhostBehaviour::FollowPlayer()
{
    Player* player = Player::Instance();
    if (!player)
        return;
    Vec3 position = player->GetTransform().WorldPosition();
    GetTransform().SetWorldPosition(position + m_life.hoverPosRelative);
    PhysicsManager* physics = PhysicsManager::Instance();
    if (Time::Now() < m_life.departureTime && physics && physics->IsPointInCave(position.XY()))
        m_life.departureTime = Time::Now();
}

void GhostBehaviour::UpdateRotation()
{
    float lean = Clamp(m_life.velocity.x / rotationMaxVel, -1.0f, 1.0f) * rotationRange;
    GetTransform().SetRotation(
        Slerp(GetTransform().Rotation(), Quat::AngleAxis(lean, Vec3::Forward), rotationSlerpFactor * Time::Delta()));
}

void GhostBehaviour::Haunt()
{
    if (Time::Now() < m_life.hauntSoundTime || std::exchange(m_life.hasHaunted, true))
        return;
    if (hauntSound)
        hauntSound->PlayRandomSound();
    GhostHaunt.Raise(*this);
}

} // namespace vantrel
