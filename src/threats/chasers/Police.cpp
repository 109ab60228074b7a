#include "threats/chasers/Police.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/physics/Body2D.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Policeman, collisionRadius, gravity, launchDelay, launchVelocity, triumphPosition)
FIELDS(Police::VehicleStage, prefab, gravity, standPosition)
FIELDS(Police, policemanPrefab, vehicles, attackPlayerDistance, forgetPlayerDistance, slowDistance, stopDistance,
       distanceModifiers)

// Over a gap the last ground goes on.
static void FindGround(float posX, float& height, Vec2& normal)
{
    if (PhysicsManager* physics = PhysicsManager::Instance())
        physics->GetGroundHeightAndNormal(posX, height, normal);
}

// Where a body stands in this step, and where it goes to.
static Vec2 PositionOf(const Component& one, const Body2D* body)
{
    return body && body->IsEnabled() ? body->Position() : one.GetTransform().WorldPosition().XY();
}

static void MoveTo(Component& one, Body2D* body, Vec2 position)
{
    if (body && body->IsEnabled())
        body->MovePosition(position);
    else
        one.GetTransform().SetWorldPosition(Vec3(position, one.GetTransform().WorldPosition().z));
}

static void StandUpright(Component& one, Body2D* body, Vec2 normal)
{
    if (body && body->IsEnabled())
        body->MoveRotation(GeometryUtils::RotationFromUp(normal));
    else
        one.GetTransform().SetWorldRotation(GeometryUtils::QuaternionFromUp(normal));
}

void Policeman::OnCreated()
{
    m_animator = GetComponentInChildren<Animator>();
    m_rigidbody = GetComponent<Body2D>();
    ListenForLife(Location::OriginChanged, &Policeman::OnLocationOriginChanged);
}

void Policeman::OnStarted()
{
    m_groundHeight = GetTransform().WorldPosition().y;
    m_lastPosition = GetTransform().WorldPosition();
}

void Policeman::SetState(State state)
{
    m_state = state;
    if (m_animator)
        m_animator->SetInteger("state", int(state));
}

bool Policeman::Contains(Vec3 position) const
{
    return IsCollisionEnabled() && Distance(GetTransform().WorldPosition(), position) < collisionRadius;
}

void Policeman::Attack()
{
    if (!CanAttack() || !IsAttachedToVehicle())
        return;
    SetState(State::WindUp);
    m_launchTimer = launchDelay;
}

void Policeman::Launch()
{
    GetTransform().SetParent(nullptr);
    if (m_rigidbody)
        m_rigidbody->SetEnabled(true);
    m_velocity += launchVelocity;
    SetState(State::InAir);
}

void Policeman::Reset(Vec3 localPos, const Quat& localRot, Transform& parent)
{
    bool wasLeftBehind = !IsAttachedToVehicle();
    Vec3 seenAt = GetTransform().WorldPosition();
    if (m_rigidbody)
        m_rigidbody->SetEnabled(false);
    GetTransform().SetParent(&parent);
    GetTransform().SetPosition(localPos);
    GetTransform().SetRotation(localRot);
    m_lastPosition = GetTransform().WorldPosition();
    m_launchTimer = 0;
    m_leap = wasLeftBehind ? 1 : 0;
    m_leapFrom = GetTransform().FromWorld(seenAt);
    SetState(State::OnVehicle);
}

// The policeman and the hero whom he has caught are in one place, where nobody could tell them apart. So his figure
// climbs on top. His body couldn't, as time all but stands still by then.
void Policeman::OnFrame()
{
    if (!m_animator)
        return;
    Transform& figure = m_animator->GetTransform();
    const Player* caught = PlayerManager::LivingPlayer() ? nullptr : Player::Instance();
    if (IsAttachedToVehicle() || !caught) {
        // The car has passed him: he leaps back to it, over its roof.
        constexpr float leapLasts = 0.35f, height = 4;
        m_leap = std::max(0.0f, m_leap - Time::Delta() / leapLasts);
        return figure.SetPosition(m_leapFrom * m_leap + Vec3{0, 4 * height * m_leap * (1 - m_leap), 0});
    }
    Vec3 goal = caught->GetTransform().WorldPosition() + triumphPosition;
    figure.SetWorldPosition(Lerp(figure.WorldPosition(), goal, Clamp01(12 * Time::UnscaledDelta())));
}

void Policeman::OnFixedStep()
{
    if (Time::Delta() == 0)
        return;
    if (m_state == State::WindUp) {
        m_launchTimer = std::max(0.0f, m_launchTimer - Time::Delta());
        if (m_launchTimer == 0)
            SetState(State::AwaitingLaunch);
    }
    if (m_state == State::AwaitingLaunch)
        Launch();
    Move();
}

void Policeman::Move()
{
    float seconds = Time::Delta();
    Vec3 position = GetTransform().WorldPosition();
    if (IsAttachedToVehicle()) {
        m_velocity = (position - m_lastPosition) / seconds;
        m_lastPosition = position;
        return;
    }
    m_velocity.y -= gravity * seconds;
    Vec2 next = PositionOf(*this, m_rigidbody) + m_velocity.XY() * seconds;
    FindGround(next.x, m_groundHeight, m_groundNormal);
    if (next.y <= m_groundHeight) {
        SetState(State::OnGround);
        m_velocity = {m_velocity.x / 2, m_velocity.y / 2, m_velocity.z};
        next.y = m_groundHeight;
        StandUpright(*this, m_rigidbody, m_groundNormal);
    }
    MoveTo(*this, m_rigidbody, next);
    m_lastPosition = position;
}

void Policeman::OnLocationOriginChanged(Vec3 offset)
{
    if (!IsAttachedToVehicle())
        GetTransform().Move(offset);
    m_groundHeight += offset.y;
}

std::string Police::FindFault() const
{
    if (slowDistance <= stopDistance)
        return "slowDistance: more than stopDistance";
    return FindStageFault(distanceModifiers);
}

void Police::OnCreated()
{
    Super::OnCreated();
    m_rigidbody = GetComponent<Body2D>();
}

void Police::OnStarted()
{
    Transform& transform = GetTransform();
    if (vehicles.empty())
        Log::Warning("[Threat] No vehicles set up for Police threat");
    else
        m_vehicle = TransformUtils::Instantiate(vehicles[0].prefab.Get(), &transform);
    m_policeman = TransformUtils::Instantiate(policemanPrefab.Get(), &transform);
    if (!m_policeman)
        Log::Warning("[Threat] No policeman template set up for Police threat");
    Vec3 position = transform.WorldPosition();
    m_groundHeight = position.y;
    FindGround(position.x, m_groundHeight, m_groundNormal);
    transform.SetWorldPose({position.x, m_groundHeight, position.z}, GeometryUtils::QuaternionFromUp(m_groundNormal));
    ResetPoliceman();
}

void Police::OnDestroyed()
{
    if (m_vehicle)
        Destroy(m_vehicle.Get());
    if (m_policeman)
        Destroy(&m_policeman->GetObject());
}

bool Police::Contains(Vec3 position) const
{
    return (m_policeman && m_policeman->Contains(position)) || position.x <= GetTransform().WorldPosition().x;
}

void Police::OnFrame()
{
    if (Time::Delta() > 0)
        UpdateAudio(GetComponent<AudioSource>());
    ShowVehicle();
}

// While time all but stands still the car creeps on, but isn't seen to roll over whom it has caught.
void Police::ShowVehicle()
{
    constexpr float Room = 5;
    if (!m_vehicle)
        return;
    const Player* caught = PlayerManager::LivingPlayer() ? nullptr : Player::Instance();
    bool waits = caught && Time::Scale() < 1 && m_policeman && !m_policeman->IsAttachedToVehicle();
    float lead = waits ? caught->GetTransform().WorldPosition().x - GetTransform().WorldPosition().x : Room;
    Transform& car = m_vehicle->GetTransform();
    Vec3 position = car.Position();
    position.x = Lerp(position.x, std::min(0.0f, lead - Room), Clamp01(12 * Time::UnscaledDelta()));
    car.SetPosition(position);
}

void Police::OnFixedStep()
{
    if (Time::Delta() == 0)
        return;
    UpdateStage(distanceModifiers);
    if (!vehicles.empty())
        UpdateVehicle();
    UpdatePoliceman();
}

void Police::UpdateVehicle()
{
    float seconds = Time::Delta();
    Vec2 position = PositionOf(*this, m_rigidbody);
    const Player* prey = PlayerManager::LivingPlayer();
    float lead = prey ? prey->GetTransform().WorldPosition().x - position.x : 1000;
    m_velocity.x = prey ? PursuitSpeed(lead) * Clamp01((lead - stopDistance) / (slowDistance - stopDistance))
                        : PursuitSpeed(std::nullopt);
    if (m_policeman && m_policeman->IsLaunched())
        m_velocity.x *= 0.75f;
    m_velocity.y -= vehicles[0].gravity * seconds;
    Vec2 next = position + m_velocity.XY() * seconds;
    FindGround(next.x, m_groundHeight, m_groundNormal);
    if (next.y <= m_groundHeight) {
        m_velocity.y /= 2;
        next.y = m_groundHeight;
        StandUpright(*this, m_rigidbody, m_groundNormal);
    }
    if (lead < stopDistance)
        next.x = Lerp(position.x, position.x + lead - stopDistance, 0.8f);
    MoveTo(*this, m_rigidbody, next);
}

void Police::UpdatePoliceman()
{
    const Player* prey = PlayerManager::LivingPlayer();
    if (!prey || !m_policeman)
        return;
    float x = PositionOf(*this, m_rigidbody).x;
    float lead = prey->GetTransform().WorldPosition().x - x;
    if (lead < attackPlayerDistance && m_policeman->CanAttack())
        m_policeman->Attack();
    else if (m_policeman->IsAttacking() &&
             (m_policeman->IsAttachedToVehicle() ? lead > forgetPlayerDistance
                                                 : m_policeman->GetTransform().WorldPosition().x < x - 5))
        ResetPoliceman();
}

void Police::ResetPoliceman()
{
    if (m_policeman)
        m_policeman->Reset(vehicles.empty() ? Vec3{1.4f, 2, 0} : vehicles[0].standPosition, Quat(), GetTransform());
}

void Police::OnLocationOriginChanged(Vec3 offset)
{
    Super::OnLocationOriginChanged(offset);
    m_groundHeight += offset.y;
}

} // namespace vantrel
