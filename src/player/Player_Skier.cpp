#include "player/Player_Skier.h"

#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "player/Player_Piledrive.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/Hazard.h"
#include "player/effects/ActorEffects.h"

namespace vantrel {

FIELDS(Player_Skier::PlayerPrefabs, collision, piledrive, frozen, snowball)
FIELDS(Player_Skier::EffectsSettings, airEffectPrefab, airEffectTrailNode, glideTrailTransitionDuration,
       backflipEffectPrefab, softLandingSpeed, landingEffectAirTime)
FIELDS(Player_Skier::PushAccelerationSettings, maxSpeedForAirPush, airPushSpeed)
FIELDS(Player_Skier::CollisionSettings, effectPrefab, playSoundsWhileInvulnerable, kickSpeed, kickAngle)
FIELDS(Player_Skier::HardLandingSettings, minNormalSpeed, angle, speed)
FIELDS(Player_Skier::HardWaterLandingSettings, minAngle, maxAngle)
FIELDS(Player_Skier::PiledriveMaterial, material, effectPrefab)
FIELDS(Player_Skier::PiledriveSettings, angle, speed, allowedMaterials)
FIELDS(Player_Skier, playerPrefabs, effectsSettings, pushAccelerationSettings, collisionSettings, hardLandingSettings,
       hardWaterLandingSettings, piledriveSettings)

void Player_Skier::OnCreated()
{
    Super::OnCreated();
    m_skier = GetComponent<Actor_Skier>();
    if (m_skier)
        ListenForLife(m_skier->Skimmed, &Player_Skier::OnSkim);
    m_airEffect = TransformUtils::Instantiate(effectsSettings.airEffectPrefab.Get(), &GetTransform());
    if (m_airEffect)
        m_airEffect->SetTrailNode(effectsSettings.airEffectTrailNode);
    m_backflipEffect = TransformUtils::Instantiate(effectsSettings.backflipEffectPrefab.Get(), &GetTransform());
    m_invulnerabilityGlow = TransformUtils::Instantiate(invulnerabilitySettings.glowPrefab.Get(), &GetTransform());
    if (m_invulnerabilityGlow)
        m_invulnerabilityGlow->SetEmitting(false);
}

void Player_Skier::OnEnabled()
{
    Super::OnEnabled();
    m_state = {};
}

void Player_Skier::OnStarted()
{
    if (m_skier)
        ListenForLife(m_skier->Jumped, &Player_Skier::OnJump);
}

bool Player_Skier::IsGliding() const
{
    return m_skier && m_skier->IsGliding() && (!CurrentTrick() || CurrentTrick()->allowGlide);
}

void Player_Skier::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling)
        return;
    if (GetActor().InWater()) {
        Land();
        m_state.groundTimer = 0;
    } else if (GetActor().OnGround()) {
        m_state.groundTimer += Time::FixedStep;
        Land();
    } else {
        UpdateInAir();
    }
    if (!IsDisabling)
        UpdateEffects();
}

void Player_Skier::Land()
{
    if (!m_state.wasInAir)
        return;
    if (m_state.airTimer > effectsSettings.landingEffectAirTime && GetActorEffects() && !GetActor().InWater())
        GetActorEffects()->PlayLandingEffect(GetActor().LastGroundContactNormal());
    m_state.flippedInAir = false;
    m_state.airTimer = 0;
    m_state.wasInAir = false;
    Landed.Raise(*this);
}

void Player_Skier::FinishBackflip()
{
    if (std::exchange(m_state.flippedInAir, false))
        Backflipped.Raise(*this);
}

void Player_Skier::UpdateInAir()
{
    Actor& actor = GetActor();
    const PushAccelerationSettings& push = pushAccelerationSettings;
    if (push.airPushSpeed > 0 && actor.Velocity().Length() < push.maxSpeedForAirPush)
        actor.SetVelocity(actor.Velocity() + actor.Right() * push.airPushSpeed);

    // A flip is done once the body has hung upside down and its nose comes up again.
    if (m_skier && m_skier->airPhysics.maxInputRotation > 90) {
        float rotation = Repeat(GetTransform().WorldEulerAngles().z, 360);
        if (rotation > 180 && rotation < 225)
            m_state.flippedInAir = true;
        else if (rotation >= 270 && rotation < 360)
            FinishBackflip();
    }
    if (!std::exchange(m_state.wasInAir, true))
        LeftGround.Raise(*this);
    m_state.airTimer += Time::FixedStep;
    m_state.groundTimer = 0;
}

void Player_Skier::UpdateEffects()
{
    float step = Time::FixedStep;
    float duration = std::max(effectsSettings.glideTrailTransitionDuration, step);
    bool fadesFast = CurrentTrick() && !CurrentTrick()->allowGlide;
    m_state.glideTrailTimer = IsGliding() ? std::min(duration, m_state.glideTrailTimer + step)
                                          : std::max(0.0f, m_state.glideTrailTimer - (fadesFast ? step * 2 : step));
    if (m_airEffect)
        m_airEffect->SetGlidingRatio(m_state.glideTrailTimer / duration);
    if (m_backflipEffect && m_skier)
        m_backflipEffect->SetBackflipRatio(m_skier->LiftInputRatio());
    if (m_invulnerabilityGlow)
        m_invulnerabilityGlow->SetEmitting(m_life.invulnerabilityTimer > invulnerabilitySettings.glowFadeDuration &&
                                           IgnitionLevel() == Level::None);
}

bool Player_Skier::CanPiledriveOnMaterial(const PhysicsMaterial2D* material) const
{
    const auto& allowed = piledriveSettings.allowedMaterials;
    return std::any_of(allowed.begin(), allowed.end(), [&](auto& one) { return one.material.Get() == material; });
}

bool Player_Skier::IsHardLanding(const Actor::ContactInfo& contact, bool& isPiledrive) const
{
    isPiledrive = false;
    if (m_life.invulnerabilityTimer > 0 || IgnitionLevel() == Level::SuperBlue || contact.normal.y <= 0 ||
        contact.normalSpeed < hardLandingSettings.minNormalSpeed)
        return false;
    float tilt = Angle(contact.normal, GetActor().Up());
    const PhysicsMaterial2D* material = contact.collider ? contact.collider->material.Get() : nullptr;
    isPiledrive = tilt > piledriveSettings.angle && contact.normalSpeed > piledriveSettings.speed &&
                  CanPiledriveOnMaterial(material);
    if (isPiledrive || tilt > hardLandingSettings.angle)
        return true;
    float softened = contact.collisionHandler ? std::max(0.0f, contact.collisionHandler->normalSoftenSpeed) : 0;
    return contact.normalSpeed - softened > hardLandingSettings.speed;
}

// Fire makes the hero fast enough to land hard, and carries him through, or he would pay for riding well. Not when he
// lands on his head.
bool Player_Skier::IsCarriedByFire(const Actor::ContactInfo& contact) const
{
    return IgnitionLevel() != Level::None && Angle(contact.normal, GetActor().Up()) <= hardLandingSettings.angle;
}

void Player_Skier::OnCollided(const Actor::ContactInfo& contact)
{
    if (IsDisabling)
        return;
    bool isPiledrive = false;
    if (!IsHardLanding(contact, isPiledrive) || IsCarriedByFire(contact)) {
        if (contact.normalSpeed > effectsSettings.softLandingSpeed)
            OnSoftLanding();
        FinishBackflip();
        Super::OnCollided(contact);
        return;
    }
    Vec2 normal = contact.normal;
    if (!isPiledrive) {
        if (TryLoseLeader())
            return;
        LandedHard.Raise(*this);
    }
    if (GetActorEffects())
        GetActorEffects()->PlayImpactEffect(normal);
    TakeDamage(IgnoreInvulnerability | (isPiledrive ? Piledrive : NoDamageFlags));
}

bool Player_Skier::ShouldPass(PassableCollisionHandler& handler, const Actor::ContactInfo& contact)
{
    bool isPiledrive = false;
    return (handler.passOnHardLanding && IsHardLanding(contact, isPiledrive) && !IsCarriedByFire(contact)) ||
           Super::ShouldPass(handler, contact);
}

// A hero who can't be hurt smashes through where others would land hard.
bool Player_Skier::ShouldBreak(BreakableCollisionHandler& handler, const Actor::ContactInfo& contact)
{
    bool isPiledrive = false;
    return handler.hazard && !handler.hazard->ignoreInvulnerability && IsInvulnerable() &&
           IsHardLanding(contact, isPiledrive);
}

// All that may absorb the damage, in its order: the first that does ends it.
void Player_Skier::TakeDamage(DamageFlags damageFlags)
{
    if (IsDisabling)
        return;
    if (IgnitionLevel() == Level::SuperBlue || (IsInvulnerable() && !(damageFlags & IgnoreInvulnerability))) {
        if (collisionSettings.playSoundsWhileInvulnerable)
            PlayCollisionVO(nullptr);
        return;
    }
    if ((damageFlags & UseAttachmentsAsShields) && attachmentSettings.useAttachmentsAsShields &&
        (TryLoseLeader() || DetachLastAttachment(damageFlags)))
        return;
    if ((damageFlags & Piledrive) && HandlePiledriveCollision())
        return;
    if (!HandleDamageCollision(damageFlags))
        OnTakeDamage(damageFlags);
}

void Player_Skier::OnTakeDamage(DamageFlags)
{
    PlayCollisionVO(nullptr);
    DamageTaken.Raise(*this, *this);
}

bool Player_Skier::HandleDamageCollision(DamageFlags damageFlags)
{
    if (!PlayerManager::CanReplace(*this, playerPrefabs.collision))
        return false;
    Vec2 velocity = GetActor().Velocity();
    float speed = velocity.Length();
    Vec2 direction = speed > 0 ? velocity / speed : GetActor().Right();
    Quat rotation = GeometryUtils::QuaternionFromUp(-GeometryUtils::RotateRight(direction));
    if (!(damageFlags & CeilingHazard))
        direction = (Quat::Euler({0, 0, collisionSettings.kickAngle}) * Vec3(direction)).XY();

    Vec3 position = GetTransform().WorldPosition();
    Player* newPlayer = ChangeOfBody(*this).To(playerPrefabs.collision, position, rotation,
                                               direction * (speed + collisionSettings.kickSpeed), Level::None);
    PlayCollisionVO(newPlayer->VO());
    Pool::Spawn(collisionSettings.effectPrefab.Get(), position, rotation);
    Mounted.Raise(*this, *newPlayer, nullptr, true);
    DamageTaken.Raise(*this, *newPlayer);
    return true;
}

bool Player_Skier::HandlePiledriveCollision()
{
    if (!PlayerManager::CanReplace(*this, playerPrefabs.piledrive))
        return false;
    const Actor& actor = GetActor();
    Vec3 position = GetTransform().WorldPosition();
    Quat rotationBefore = GetTransform().WorldRotation();
    Ref<PhysicsMaterial2D> material = actor.LastGroundContactMaterial();
    Quat rotation = GeometryUtils::QuaternionFromUp(actor.LastGroundContactNormal());
    DetachAll();
    Player* newPlayer = ChangeOfBody(*this).To(playerPrefabs.piledrive, position, rotation, {}, Level::None);
    if (auto* stuck = newPlayer->As<Player_Piledrive>())
        stuck->SetPiledriveMaterial(material);
    for (const PiledriveMaterial& allowed : piledriveSettings.allowedMaterials)
        if (allowed.material == material) {
            Pool::Spawn(allowed.effectPrefab.Get(), position, rotationBefore);
            break;
        }
    DamageTaken.Raise(*this, *newPlayer);
    return true;
}

// The place from which another body rests on the same ground.
Vec3 Player_Skier::PositionFor(const Player& prefab) const
{
    const Actor& actor = GetActor();
    Vec2 normal = actor.OnGround() ? actor.LastGroundContactNormal() : Vec2{0, 1};
    return GetTransform().WorldPosition() +
           Vec3(normal * (prefab.GetActor().MinHeightAboveGround() - actor.MinHeightAboveGround()));
}

bool Player_Skier::OnFreeze()
{
    if (IsInvulnerable() || !PlayerManager::CanReplace(*this, playerPrefabs.frozen)) {
        IgnoredFreeze.Raise(*this);
        return false;
    }
    Player* frozen = ChangeOfBody(*this).To(playerPrefabs.frozen, PositionFor(*playerPrefabs.frozen),
                                            GetTransform().WorldRotation(), GetActor().Velocity(), Level::None);
    DamageTaken.Raise(*this, *frozen);
    Frozen.Raise(*this, *frozen);
    return true;
}

bool Player_Skier::OnSnowball(SnowballTrigger& snowballTrigger)
{
    if (IsInvulnerable() || !PlayerManager::CanReplace(*this, playerPrefabs.snowball))
        return false;
    DetachAll();
    Vec3 position = PositionFor(*playerPrefabs.snowball);
    Player* ball = ChangeOfBody(*this).To(playerPrefabs.snowball, {position.x, position.y, 0},
                                          GetTransform().WorldRotation(), GetActor().Velocity(), Level::None);
    snowballTrigger.OnHit(true);
    DamageTaken.Raise(*this, *ball);
    Snowballed.Raise(*this, *ball);
    return true;
}

void Player_Skier::OnPreEnterWater(Vec2, Vec2 waterNormal)
{
    const Actor& actor = GetActor();
    if (m_life.invulnerabilityTimer <= 0) {
        float angle = Angle(actor.Right(), -waterNormal) * Sign(Dot(actor.Up(), waterNormal));
        if (angle < hardWaterLandingSettings.minAngle || angle > hardWaterLandingSettings.maxAngle) {
            if (!TryLoseLeader())
                TakeDamage(IgnoreInvulnerability);
            return;
        }
    }
    if (Repeat(GetTransform().WorldEulerAngles().z, 360) > 225)
        FinishBackflip();
}

void Player_Skier::OnPreMount()
{
    if (!GetActor().InWater() && !GetActor().OnGround())
        FinishBackflip();
}

} // namespace vantrel
