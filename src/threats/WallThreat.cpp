#include "threats/WallThreat.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"
#include "player/PlayerManager.h"
#include "threats/ThreatDestroyable.h"

namespace vantrel {

FIELDS(WallThreat, groundLayerMask, groundRaycastLookahead, enableSecondaryGroundRaycast,
       secondaryGroundRaycastLookahead, minXVelocity, speedFilter, closeDistance, playerBehindSpeedRatio,
       caveHelperSpeedRatio, onGroundTolerance, verticalMaxVelocityUp, verticalMaxVelocityDown, verticalSpringConstant,
       verticalSpringDamping, verticalSpringMaxAccel, verticalSpringAccelDownFactor, distanceModifiers, track,
       shakeDistanceStart, shakePeriod, shakeEaseType, shakeRotation)

TornadoShake::TornadoShake(ThreatDestroyable& destroyable, const WallThreat& tornado)
    : m_destroyable(&destroyable),
      m_target(destroyable.target ? destroyable.target.Get() : &destroyable.GetTransform()),
      m_tornado(&tornado),
      m_initialRotation(m_target->WorldRotation()),
      m_lastRotation(m_initialRotation),
      m_targetRotation(m_initialRotation)
{}

bool TornadoShake::Run()
{
    if (!m_destroyable || !m_target || !m_target->GetObject().IsActiveInHierarchy())
        return false;
    m_shakeTimer -= Time::Delta();
    if (m_shakeTimer > 0) {
        float ratio =
            EaseRatio(m_tornado->shakeEaseType, m_tornado->shakePeriod - m_shakeTimer, m_tornado->shakePeriod);
        m_target->SetWorldRotation(Slerp(m_lastRotation, m_targetRotation, ratio));
        return true;
    }
    m_target->SetWorldRotation(m_targetRotation);
    m_lastRotation = m_targetRotation;
    float ahead = m_target->WorldPosition().x - m_tornado->GetTransform().WorldPosition().x;
    float strength = 1 - ahead / m_tornado->shakeDistanceStart;
    m_targetRotation = Quat::Euler(m_tornado->shakeRotation.GetRandomValue() * strength) * m_initialRotation;
    m_shakeTimer = m_tornado->shakePeriod;
    return true;
}

std::string WallThreat::FindFault() const
{
    return farDistance > closeDistance ? FindStageFault(distanceModifiers) : "farDistance: more than closeDistance";
}

void WallThreat::OnCreated()
{
    Super::OnCreated();
    m_rigidbody = GetComponent<Body2D>();
    m_currentSpeed = closeSpeed;
}

void WallThreat::OnStarted()
{
    m_audioSource = GetComponent<AudioSource>();
    if (!m_audioSource)
        Log::Error("Missing audio source component: ", Name());
}

void WallThreat::OnDisabled()
{
    m_isOnGround = false;
    m_lastGroundHeight = 0;
}

float WallThreat::GetDistanceToPoint(Vec3 point) const { return point.x - GetTransform().WorldPosition().x; }

void WallThreat::OnLocationOriginChanged(Vec3 offset)
{
    Super::OnLocationOriginChanged(offset);
    m_lastHeightDelta = 0;
}

void WallThreat::OnUpdate()
{
    if (Time::Delta() == 0)
        return;
    // In matches it doesn't grow with the run.
    if (Ride::Now() && Ride::Now()->IsMultiplayer())
        UpdateStage(distanceModifiers, 0, true);
    else
        UpdateStage(distanceModifiers);
    UpdateSpeed();
    if (!m_rigidbody)
        UpdateMovement();
    UpdateTrack();
    UpdateDestruction();
    UpdateAudio(m_audioSource);
}

void WallThreat::OnFixedUpdate()
{
    if (m_rigidbody)
        UpdateMovement();
}

void WallThreat::UpdateSpeed()
{
    float target = std::max<float>(m_currentSpeed, closeSpeed);
    // A caught hero counts, too: the threat slows down past him, and with a second chance he can leave it behind.
    if (const Player* player = Player::Instance()) {
        Vec3 place = player->GetTransform().WorldPosition(), own = GetTransform().WorldPosition();
        float lead = place.x - own.x;
        PhysicsManager* physics = PhysicsManager::Instance();
        if (lead < 0)
            target = closeSpeed * playerBehindSpeedRatio;
        else if (physics && physics->IsPositionInOrAboveCave(int(own.x)) && physics->IsPointInCave(place.XY()))
            target = closeSpeed * caveHelperSpeedRatio;
        else
            target = Lerp(closeSpeed, farSpeed, (lead - closeDistance) / (farDistance - closeDistance));
    }
    m_currentSpeed = Lerp(m_currentSpeed, target, speedFilter * Time::Delta());
}

void WallThreat::UpdateTrack()
{
    if (!track)
        return;
    Vec3 place = track->WorldPosition();
    if (FindGround(place.x, place.y))
        track->SetWorldPosition(place);
}

bool WallThreat::FindGround(float posX, float& height) const
{
    PhysicsManager* physics = PhysicsManager::Instance();
    auto ground = physics ? physics->GetDynamicHeight(posX + groundRaycastLookahead, groundLayerMask) : std::nullopt;
    if (!ground)
        return false;
    height = *ground;
    if (enableSecondaryGroundRaycast)
        if (auto second = physics->GetDynamicHeight(posX + secondaryGroundRaycastLookahead, groundLayerMask))
            height = std::max(height, *second);
    return true;
}

void WallThreat::UpdateMovement()
{
    Vec2 position = m_rigidbody ? m_rigidbody->Position() : GetTransform().WorldPosition().XY(), next = position;
    // Physics takes short steps of its own, however slow the computer is.
    if (m_rigidbody)
        next = Advance(position, Time::Delta());
    else
        InSmallSteps([&](float seconds) { next = Advance(next, seconds); });
    m_lastHeightDelta = next.x - position.x;
    if (m_rigidbody)
        m_rigidbody->MovePosition(next);
    else
        GetTransform().SetWorldPosition(Vec3(next));
}

Vec2 WallThreat::Advance(Vec2 position, float seconds)
{
    Vec2 next = position + (m_direction * m_currentSpeed + Physics2D::Gravity() * seconds) * seconds;
    float ground = 0;
    if (FindGround(next.x, ground)) {
        float pull =
            -verticalSpringConstant * (position.y - ground) - verticalSpringDamping * m_currentVerticalVelocity;
        if (pull < 0)
            pull *= verticalSpringAccelDownFactor;
        pull = Clamp(pull + Physics2D::Gravity().y, -verticalSpringMaxAccel, verticalSpringMaxAccel);
        m_currentVerticalVelocity =
            Clamp(m_currentVerticalVelocity + pull * seconds, verticalMaxVelocityDown, verticalMaxVelocityUp);
        next = {std::max(next.x, position.x + minXVelocity * seconds),
                position.y + m_currentVerticalVelocity * seconds};
        m_direction = (next - position).Normalized();
        m_isOnGround = next.y <= ground + onGroundTolerance;
        m_lastGroundHeight = ground;
    } else {
        // Where there is no ground it heads straight for the hero.
        if (const Player* player = PlayerManager::LivingPlayer()) {
            m_direction = (player->GetTransform().WorldPosition().XY() - position).Normalized();
            next = position + m_direction * m_currentSpeed * seconds;
        }
        m_isOnGround = false;
    }
    return next;
}

void WallThreat::UpdateDestruction()
{
    Ref<Ride> ride = Ride::Now();
    if (!ride || (ride->CurrentDistance() <= 0 && !ride->IsMultiplayer()))
        return;
    float front = GetTransform().WorldPosition().x;
    for (ThreatDestroyable* prop : ThreatDestroyable::FreeInstances()) {
        if (!prop->allowTornadoShake)
            continue;
        auto shake = std::find_if(m_shakeList.begin(), m_shakeList.end(),
                                  [&](const TornadoShake& one) { return one.Target() == prop; });
        bool isNear = prop->TargetPos().x - front < shakeDistanceStart;
        if (isNear && shake == m_shakeList.end())
            m_shakeList.emplace_back(*prop, *this);
        else if (!isNear && shake != m_shakeList.end())
            m_shakeList.erase(shake);
    }
    CatchProps([this](ThreatDestroyable& prop) {
        std::erase_if(m_shakeList, [&](const TornadoShake& one) { return one.Target() == &prop; });
        if (prop.allowTornadoLift)
            OnLiftDestroyable(prop);
    });
    std::erase_if(m_shakeList, [](TornadoShake& shake) { return !shake.Run(); });
}

} // namespace vantrel
