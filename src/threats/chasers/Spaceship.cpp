#include "threats/chasers/Spaceship.h"

#include "core/Pool.h"
#include "core/ScreenEvents.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/CollisionHandler.h"
#include "presentation/audio/SoundManager.h"
#include "threats/ThreatDestroyable.h"

namespace vantrel {

FIELDS(SpaceshipDestroyable, root, effect)
FIELDS(Spaceship, beam, beamHeight, saucer, aboveSaucerPushAcceleration, aboveSaucerPushRegionWidth, saucerRotateAnim,
       saucerRotateAnimSpeed, saucerRotateAnimMaxDistance, collision, destroyDistance, destroyHeightBelowTolerance,
       destroyHeightAboveTolerance, liftDuration, liftVerticalAlignmentFilter, liftSelfAngularVelocityRange,
       scaleTarget, scaleEaseType, consumeParticles, consumePlayerSound, groundParticles, cameraEaseType,
       cameraEaseDuration, cameraOffsetRange)

SpaceshipDebris::SpaceshipDebris(ThreatDestroyable& destroyable, const Spaceship& spaceship)
    : LiftedProp(destroyable),
      m_player(destroyable.GetComponent<Player>()),
      m_originalScale(m_target->Scale()),
      m_finalScale(m_originalScale * spaceship.scaleTarget.GetRandomValue()),
      m_liftSelfAngularVelocity(spaceship.liftSelfAngularVelocityRange.GetRandomValue())
{
    float height = m_target->WorldPosition().y;
    m_liftVerticalOffset = height - spaceship.GetTransform().WorldPosition().y;
    m_liftVerticalSpeed = (spaceship.SaucerPosition().y - height) / spaceship.liftDuration.GetRandomValue();
}

bool SpaceshipDebris::Run(Spaceship& spaceship)
{
    if (!m_target)
        return false;
    if (!IsHeld()) {
        m_target->SetScale(m_originalScale);
        return false;
    }
    float seconds = Time::Delta();
    Vec3 ground = spaceship.GroundPosition();
    m_liftVerticalOffset += m_liftVerticalSpeed * seconds;
    ground.y = Lerp(m_target->WorldPosition().y, ground.y + m_liftVerticalOffset,
                    spaceship.liftVerticalAlignmentFilter * seconds);
    m_target->SetWorldPose(ground, m_target->WorldRotation() * Quat::Euler(m_liftSelfAngularVelocity * seconds));
    m_target->SetScale(Lerp(m_originalScale, m_finalScale,
                            EaseRatio(spaceship.scaleEaseType, Clamp(m_liftVerticalOffset, 0.0f, spaceship.beamHeight),
                                      spaceship.beamHeight)));
    if (m_liftVerticalOffset < spaceship.beamHeight)
        return true;
    spaceship.OnDebrisConsumed(*this);
    // The hero stays in the saucer while a second chance is offered. At his own size he would stick out of it.
    if (!m_player)
        m_target->SetScale(m_originalScale);
    m_destroyable->Despawn();
    return false;
}

void SpaceshipDestroyable::Destroy()
{
    TransformUtils::SpawnAt(effect.Get(), &GetTransform());
    Pool::Despawn(root.Get());
}

std::string Spaceship::FindFault() const
{
    if (beamHeight <= 0 || cameraEaseDuration <= 0 || liftDuration.min <= 0 || liftDuration.max <= 0)
        return "beamHeight, cameraEaseDuration, liftDuration: above 0";
    // A hero caught above the saucer would have to float down to it.
    if (saucer && SaucerPosition().y - GetTransform().WorldPosition().y <= beamHeight + destroyHeightAboveTolerance)
        return "saucer: higher than beamHeight and destroyHeightAboveTolerance, or what it catches above itself never "
               "gets in";
    return Super::FindFault();
}

void Spaceship::OnCreated()
{
    Super::OnCreated();
    s_instance = this;
}

void Spaceship::OnEnabled()
{
    Super::OnEnabled();
    Listen(Ride::PlayerKilled, &Spaceship::OnPlayerKilled);
    Listen(ScreenEvents::SecondChanceUsed, [this](Item_Booster&) { LetPlayerPass(); });
    if (collision)
        collision->SetEnabled(false);
}

bool Spaceship::Contains(Vec3 position) const
{
    Vec3 from = position - GetTransform().WorldPosition();
    return destroyDistance.IsInRange(from.x) && from.y >= -destroyHeightBelowTolerance &&
           from.y <= beamHeight + destroyHeightAboveTolerance;
}

Vec3 Spaceship::GetCameraTarget() const
{
    return GetTransform().WorldPosition() + cameraOffsetRange.GetValue(m_cameraOffsetPercent);
}

void Spaceship::OnTriggerEnter(Collider2D& other)
{
    if (auto* breakable = other.GetComponent<BreakableCollisionHandler>(); breakable && breakable->destroyableOwner)
        breakable->destroyableOwner->Destroy(nullptr);
    else if (auto* destroyable = other.GetComponentInParents<SpaceshipDestroyable>())
        destroyable->Destroy();
}

void Spaceship::OnLiftDestroyable(ThreatDestroyable& prop)
{
    // One that the pool has brought back floats anew.
    std::erase_if(m_debrisList, [&](const SpaceshipDebris& debris) { return debris.Destroyable() == &prop; });
    m_debrisList.emplace_back(prop, *this);
    // The beam takes the hero to its middle at once. The camera doesn't jump there with him.
    if (m_debrisList.back().PlayerRef())
        Player::ViewJumped.Raise({GroundPosition().x - prop.GetTransform().WorldPosition().x, 0, 0});
}

void Spaceship::OnDebrisConsumed(const SpaceshipDebris& debris)
{
    if (consumeParticles)
        consumeParticles->Play();
    if (debris.PlayerRef())
        SoundManager::PlaySound(consumePlayerSound, SoundGroup::UI);
}

void Spaceship::OnPlayerKilled()
{
    m_cameraEaseStartTime = Time::Now();
    m_cameraEaseReversed = true;
    m_cameraOffsetPercent = 1;
}

void Spaceship::LetPlayerPass()
{
    const Player* player = Player::Instance();
    if (Collider2D* body = player && collision ? player->GetComponent<Collider2D>() : nullptr)
        collision->SetIgnoring(*body, true);
}

void Spaceship::OnUpdate()
{
    Super::OnUpdate();
    if (Time::Delta() == 0)
        return;
    UpdateEffects();
    UpdateCameraSwing();
    UpdateDebris();
}

void Spaceship::UpdateEffects()
{
    for (const Ref<ParticleSystem>& dust : groundParticles) {
        if (!dust)
            continue;
        dust->SetEmitting(IsOnGround());
        Vec3 position = dust->GetTransform().WorldPosition();
        dust->GetTransform().SetWorldPosition({position.x, LastGroundHeight(), position.z});
    }
    if (saucerRotateAnim && Ride::Now())
        saucerRotateAnim->speed = saucerRotateAnimSpeed.GetValue(RunDistance() / saucerRotateAnimMaxDistance);
}

void Spaceship::UpdateCameraSwing()
{
    double now = Time::Now();
    if (now > m_cameraEaseStartTime + cameraEaseDuration) {
        m_cameraEaseStartTime = now;
        m_cameraEaseReversed = !m_cameraEaseReversed;
    }
    float share = EaseRatio(cameraEaseType, float(now - m_cameraEaseStartTime), cameraEaseDuration);
    m_cameraOffsetPercent = m_cameraEaseReversed ? 1 - share : share;
}

void Spaceship::UpdateDebris()
{
    std::erase_if(m_debrisList, [this](SpaceshipDebris& debris) { return !debris.Run(*this); });
    Player* player = Player::Instance();
    if (player && player->IsCaught() &&
        std::ranges::none_of(m_debrisList, [](const SpaceshipDebris& debris) { return debris.PlayerRef(); }))
        player->GetTransform().SetWorldPosition(SaucerPosition());
}

void Spaceship::OnFixedUpdate()
{
    Super::OnFixedUpdate();
    if (collision && !collision->IsEnabled() && RunDistance() > 0)
        collision->SetEnabled(true);
    Vec3 middle = SaucerPosition();
    for (Actor* actor : Actor::AllActors()) {
        Vec3 from = actor->GetTransform().WorldPosition() - middle;
        if (from.x >= aboveSaucerPushRegionWidth || from.y <= 0)
            continue;
        float push = from.x > 0 ? 1 - from.x / aboveSaucerPushRegionWidth : 1;
        actor->SetVelocity(actor->Velocity() + Vec2{push * aboveSaucerPushAcceleration * Time::Delta(), 0});
    }
}

} // namespace vantrel
