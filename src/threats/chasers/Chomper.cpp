#include "threats/chasers/Chomper.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/CollisionHandler.h"
#include "presentation/camera/MainCamera.h"
#include "threats/ThreatDestroyable.h"
#include "world/Location.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(Chomper::DistanceModifier, distance, farSpeedIncrease, closeSpeedIncrease, radiusIncrease)
FIELDS(Chomper, radius, coreRatio, height, caveHelperSpeedRatio, stopSpeedFilter, gravity, groundLayerMask,
       distanceModifiers, rotationPivot, rotationFilter, animator, nearPlayerDistance, nearPlayerHeight)

// With the ground below it this much lower, and other ground above it, it has been pressed through the snow.
static constexpr float SunkDepth = 20;

std::string Chomper::FindFault() const
{
    if (nearPlayerDistance <= 0 || nearPlayerHeight <= 0)
        return "nearPlayerDistance, nearPlayerHeight: above 0";
    return FindStageFault(distanceModifiers);
}

void Chomper::OnCreated()
{
    Super::OnCreated();
    m_rigidbody = GetComponent<Body2D>();
    m_coreRadius = radius * coreRatio;
    ListenForLife(Location::PreOriginChanged, &Chomper::OnLocationPreOriginChanged);
    ListenForLife(Location::PostOriginChanged, &Chomper::OnLocationPostOriginChanged);
}

void Chomper::OnStarted()
{
    GetObject().EachInChildren<ParticleSystem>([this](ParticleSystem& one) { m_particleSystems.push_back(&one); });
}

bool Chomper::Contains(Vec3 position) const
{
    Vec3 from = position - GetTransform().WorldPosition();
    return (std::fabs(from.x) <= m_coreRadius && from.y >= -height && from.y <= m_coreRadius) ||
           from.SqrLength() <= Square(m_coreRadius);
}

float Chomper::GetDistanceToPoint(Vec3 point) const { return Super::GetDistanceToPoint(point) - radius; }

void Chomper::OnContactBegin(const Contact2D& contact)
{
    auto* breakable = contact.other->GetComponent<BreakableCollisionHandler>();
    if (breakable && breakable->destroyableOwner)
        breakable->destroyableOwner->Destroy(nullptr);
    else
        OnContactStay(contact);
}

void Chomper::OnContactStay(const Contact2D& contact)
{
    for (const ContactPoint2D& point : contact.points) {
        if (point.normal.y <= 0)
            continue;
        m_isOnGround = true;
        m_groundNormal = point.normal;
    }
}

void Chomper::OnFrame()
{
    if (Time::Delta() == 0)
        return;
    UpdateStage(distanceModifiers);
    radius.GrowTo(Grown(radius.Setting(), distanceModifiers, &DistanceModifier::radiusIncrease));
    UpdateDestruction();
    UpdateAudio(GetComponent<AudioSource>());
}

void Chomper::UpdateDestruction()
{
    if (RunDistance() <= 0)
        return;
    CatchProps([](ThreatDestroyable& prop) { prop.Despawn(); });
    Player* player = Player::Instance();
    if (!player || !player->IsCaught()) {
        m_playerIsDead = false;
        return;
    }
    Vec3 before = player->LookAtPos();
    player->GetTransform().SetWorldPosition(GetTransform().WorldPosition());
    // The hero has just been moved into its mouth. The camera doesn't jump there with him.
    if (!std::exchange(m_playerIsDead, true))
        Player::ViewJumped.Raise(player->LookAtPos() - before);
}

void Chomper::OnFixedStep()
{
    if (m_rigidbody)
        UpdateMovement();
    m_isOnGround = false;
}

bool Chomper::FindGround(Vec2 position, float& ground, Vec2& normal) const
{
    PhysicsManager& physics = *PhysicsManager::Instance();
    if (!Terrain::Instance() || !Terrain::Instance()->IsPositionInBounds(position.x))
        return false;
    bool isBelow = physics.GetDynamicHeightAndNormal(position + Vec2{0, 2}, groundLayerMask, ground, normal);
    if (isBelow && position.y - ground < SunkDepth)
        return true;
    auto surface = physics.GetDynamicHeight(position.x, groundLayerMask);
    if (surface && *surface > position.y) {
        ground = *surface;
        normal = physics.RaycastResults().normal;
        return true;
    }
    if (isBelow)
        return true;
    auto lowest = physics.GetLowestDynamicHeight(position.x);
    ground = lowest.value_or(0);
    return lowest.has_value();
}

void Chomper::StandOn(float ground, Vec2 normal)
{
    m_rigidbody->SetPosition({m_rigidbody->Position().x, ground + radius});
    m_isOnGround = true;
    m_groundNormal = normal;
}

void Chomper::UpdateSpeed(const Vec3& target, Vec2& heading)
{
    PhysicsManager& physics = *PhysicsManager::Instance();
    float x = m_rigidbody->Position().x, lead = target.x - x;
    if (Player::Instance() && physics.IsPositionInOrAboveCave(int(x)) && physics.IsPointAboveCave(target))
        m_currentSpeed = closeSpeed * caveHelperSpeedRatio;
    else if (!PlayerManager::LivingPlayer())
        m_currentSpeed = closeSpeed;
    else if (lead >= 0)
        m_currentSpeed = PursuitSpeed(lead - m_coreRadius);
    else if (m_isOnGround)
        m_currentSpeed = Lerp(m_currentSpeed, 0, stopSpeedFilter * Time::Delta());
    else
        heading = {0, -1};
}

void Chomper::UpdateMovement()
{
    const MainCamera* camera = MainCamera::Instance();
    if (!PhysicsManager::Instance() || !camera)
        return;
    Vec2 position = m_rigidbody->Position(), velocity = m_rigidbody->Velocity();
    Vec2 heading = Vec2{velocity.x, velocity.y + gravity * Time::Delta()}.Normalized();
    const Player* player = Player::Instance();
    Vec3 target = (player ? player->GetTransform() : camera->GetTransform()).WorldPosition();
    UpdateSpeed(target, heading);

    float ground = 0;
    Vec2 normal{0, 1};
    if (FindGround(position, ground, normal)) {
        if (position.y < ground)
            StandOn(ground, normal);
        if (m_isOnGround)
            heading = GeometryUtils::RotateRight(m_groundNormal);
    } else if (PlayerManager::LivingPlayer()) {
        heading = (target.XY() - position).Normalized();
    } else if (PhysicsManager::Instance()->GetDynamicHeightAndNormal(position.x, groundLayerMask, ground, normal)) {
        StandOn(ground, normal);
        heading = GeometryUtils::RotateRight(normal);
    } else if (const Terrain* terrain = Terrain::Instance()) {
        // The ground below it has been taken away behind the view: it goes on to where there is some.
        Vec2 ahead = position + Vec2{10, 0};
        ahead.y = terrain->GetExtrapolatedHeight(ahead.x) + radius;
        heading = (ahead - position).Normalized();
    }
    m_rigidbody->AddImpulse((heading * m_currentSpeed - velocity) * m_rigidbody->Mass());
}

void Chomper::OnLateFrame()
{
    if (!m_rigidbody)
        return;
    Quat target = GeometryUtils::QuaternionFromRight(m_rigidbody->Velocity());
    float nearness = 0;
    if (const Player* prey = PlayerManager::LivingPlayer()) {
        Vec3 way = prey->GetTransform().WorldPosition() - GetTransform().WorldPosition();
        nearness = Clamp01(1 - (way.x - m_coreRadius) / nearPlayerDistance) *
                   Clamp01(1 - (way.y - m_coreRadius) / nearPlayerHeight);
        if (nearness > 0) {
            Vec2 direction = way.XY().Normalized();
            float turn = m_isOnGround ? nearness * std::max(0.0f, Dot(direction, m_groundNormal)) : nearness;
            target = Slerp(target, GeometryUtils::QuaternionFromRight(direction), turn);
        }
    }
    if (animator)
        animator->SetBool("near_player", nearness > 0);
    rotationPivot->SetWorldRotation(
        Lerp(rotationPivot->WorldRotation(), target, rotationFilter * Time::Delta()).Normalized());
}

void Chomper::OnLocationPreOriginChanged()
{
    for (const Ref<ParticleSystem>& one : m_particleSystems) {
        if (!one)
            continue;
        one->Clear();
        one->Stop();
    }
}

void Chomper::OnLocationPostOriginChanged()
{
    for (const Ref<ParticleSystem>& one : m_particleSystems)
        if (one)
            one->Play();
}

} // namespace vantrel
