#include "player/Player.h"

#include "core/GeometryUtils.h"
#include "core/TransformUtils.h"
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "player/Follower.h"
#include "player/Modifier.h"
#include "player/PlayerManager.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/Hazard.h"
#include "player/effects/ActorEffects.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(Player::Trick, direction, score, description, boolean, duration, trickShotDelay, crashOnGround, allowGlide,
       applyToAttachments, spin, spinAxis, modifier, ignoreInstantMountCategories)
FIELDS(Player::InvulnerabilitySettings, initialInvulnerabilityTime, alwaysInvulnerable, hazardImmunities,
       immuneToAvalanche, flamePowerupPrefab, flamePowerupOffsetNode, ignitionLevelOverride, glowPrefab,
       glowFadeDuration)
FIELDS(Player::AttachmentSettings, seats, nodes, kickAngleOnDetach, reattachDelay, rotateTowardsVelocityOnDetach,
       preventNewAttachments, useAttachmentsAsShields)
FIELDS(Player::MountSettings, allowedCategories, delayBeforeCanMount)
FIELDS(Player::FollowSettings, allowedLeaders, followerPrefab, minPositionHistorySeparation, maxDistance)
FIELDS(Player::CameraSettings, cameraOffset, visualRadius, photoZoomOffset)
FIELDS(Player::BurnSettings, igniteOnBurn)
FIELDS(Player, model, category, subCategory, tricks, invulnerabilitySettings, attachmentSettings, mountSettings,
       followSettings, cameraSettings, burnSettings)

// More points than any trail needs.
static constexpr float MostHistoryPositions = 1000;

void Player::OnCreated()
{
    ListenForLife(GetActor().AbortedCollision, &Player::OnAbortedCollision);
    ListenForLife(GetActor().Collided, &Player::OnCollided);
    ListenForLife(GetActor().Burned, &Player::OnBurned);
    ListenForLife(GetActor().GroundMissing, &Player::ClimbOutOfGap);
    m_effects = GetComponent<ActorEffects>();
    m_flamePowerup = TransformUtils::Instantiate(invulnerabilitySettings.flamePowerupPrefab.Get(), &GetTransform());
    if (m_flamePowerup) {
        m_flamePowerup->SetActor(&GetActor());
        m_flamePowerup->SetOffsetNode(invulnerabilitySettings.flamePowerupOffsetNode);
    }
    float separation = followSettings.minPositionHistorySeparation;
    if (separation > 0 && followSettings.maxDistance > 0)
        m_positionHistory.resize(
            size_t(std::min(MostHistoryPositions, std::ceil(followSettings.maxDistance / separation))));
    if (model)
        m_initialModelRotation = model->GetTransform().Rotation();
}

void Player::OnEnabled()
{
    IsDisabling = false;
    m_life = {};
    m_life.mountTimer = mountSettings.delayBeforeCanMount;
    m_life.invulnerabilityTimer = invulnerabilitySettings.initialInvulnerabilityTime;
    if (model)
        model->GetTransform().SetRotation(m_initialModelRotation);
    Listen(WorldEvents::OriginChanged, &Player::OnLocationOriginChanged);
}

void Player::OnDisabled()
{
    IsDisabling = true;
    DetachAll();
    StopTrick(false);
}

// Riders that were not taken along are gone without a trace.
void Player::OnDespawn() { PopAttachments(); }

void Player::OnFixedStep()
{
    for (float* timer : {&m_life.invulnerabilityTimer, &m_life.mountTimer, &m_life.attachTimer})
        *timer = std::max(0.0f, *timer - Time::FixedStep);
}

void Player::OnFrame()
{
    UpdateTrick();
    SyncAttachmentAnimations();
}

Actor& Player::GetActor() const
{
    if (!m_actor)
        m_actor = GetComponent<Actor>();
    return *m_actor;
}

ActorEffects* Player::GetActorEffects() const { return m_effects; }

std::string Player::ModelCategory() const
{
    const Ref<ModelRenderer>& shown = GetActor().model;
    return shown && shown->Mesh() ? shown->Mesh()->category : "";
}

std::string Player::ModelIconName() const
{
    const Ref<ModelRenderer>& shown = GetActor().model;
    return shown && shown->Mesh() ? shown->Mesh()->iconName : "";
}

VOSource* Player::VO() const { return model && model->Mesh() ? model->Mesh()->VO() : nullptr; }

void Player::SendVOEvent(VOEvent ev, VOSource* target)
{
    if (VOSource* source = VO())
        source->HandleVOEvent(ev, target);
}

void Player::BroadcastVOEvent(VOEvent ev, VOEvent attachmentEvent)
{
    SendVOEvent(ev);
    ForEachAttachment([&](AttachNode& node) { node.GetAttachment()->SendVOEvent(attachmentEvent); });
}

Vec3 Player::LookAtPos() const
{
    if (!m_followers.empty() && m_followers.back())
        return m_followers.back()->GetTransform().WorldPosition() + m_followers.back()->cameraOffset;
    return GetTransform().WorldPosition() + cameraSettings.cameraOffset;
}

Player* Player::GetUpAs(Player* prefab, float kickForwardSpeed, float kickUpSpeed, Vec2 extraVelocity,
                        Level ignitionLevel, Vec3 offset)
{
    if (!prefab)
        prefab = PlayerManager::GetHeroPrefab();
    if (IsDisabling || !PlayerManager::CanReplace(*this, prefab))
        return nullptr;
    Vec2 kick = GetActor().Right() * kickForwardSpeed + GetActor().Up() * kickUpSpeed;
    Quat rotation = GeometryUtils::QuaternionFromUp(-GeometryUtils::RotateRight(kick.Normalized()));
    return ChangeOfBody(*this).To(prefab, GetTransform().WorldPosition() + offset, rotation, kick + extraVelocity,
                                  ignitionLevel);
}

bool Player::IsInvulnerable() const
{
    return invulnerabilitySettings.alwaysInvulnerable || m_life.invulnerabilityTimer > 0 ||
           (m_flamePowerup && m_flamePowerup->IsIgnited());
}

Player::Level Player::IgnitionLevel() const
{
    return m_flamePowerup ? m_flamePowerup->IgnitionLevel() : invulnerabilitySettings.ignitionLevelOverride;
}

bool Player::CanIgniteToLevel(Level ignitionLevel) const
{
    return m_flamePowerup && m_flamePowerup->CanIgniteToLevel(ignitionLevel);
}

void Player::PreIgnite(float ratio)
{
    if (m_flamePowerup)
        m_flamePowerup->PreIgnite(ratio);
}

void Player::Douse()
{
    if (m_flamePowerup)
        m_flamePowerup->Douse();
}

void Player::TakeOverFire(Level ignitionLevel)
{
    if (m_flamePowerup)
        m_flamePowerup->Ignite(ignitionLevel);
}

bool Player::Ignite(Level minIgnitionLevel)
{
    if (!m_flamePowerup || !m_flamePowerup->Ignite(minIgnitionLevel))
        return false;
    // A body that has only just come catches fire without a word.
    if (m_life.invulnerabilityTimer <= 0)
        BroadcastVOEvent(VOEvent::Ignite, VOEvent::AttachmentIgnite);
    m_life.invulnerabilityTimer = 0;
    Ignited.Raise(*this, m_flamePowerup->IgnitionLevel());
    return true;
}

void Player::Freeze()
{
    if (!IsDisabling)
        OnFreeze();
}

bool Player::Snowball(SnowballTrigger& snowballTrigger) { return !IsDisabling && OnSnowball(snowballTrigger); }

bool Player::IsImmuneToHazard(const Hazard& hazard) const
{
    return Contains(invulnerabilitySettings.hazardImmunities, hazard.category);
}

bool Player::Hit(Hazard& hazard)
{
    if (IsDisabling)
        return false;
    Ref<Hazard> living = &hazard;
    HitHazardInfo info;
    info.wasPerformingTrick = IsPerformingTrick();
    info.wasInvulnerable = IsInvulnerable();
    info.oldFollowerCount = int(m_followers.size());
    info.wasDamageDone = OnHit(hazard);
    // What is left of a caught hero still breaks things, but it isn't his doing.
    if (!IsCaught())
        HitHazard.Raise(*this, hazard, info);
    if (living)
        living->OnHit(info.wasDamageDone);
    return info.wasDamageDone;
}

bool Player::OnHit(Hazard& hazard)
{
    if (IsImmuneToHazard(hazard))
        return false;
    TakeDamage(UseAttachmentsAsShields | (hazard.ignoreInvulnerability ? IgnoreInvulnerability : NoDamageFlags) |
               (hazard.isCeilingHazard ? CeilingHazard : NoDamageFlags));
    return true;
}

bool Player::ShouldPass(PassableCollisionHandler&, const Actor::ContactInfo& contact)
{
    return m_life.trick && m_life.trick->crashOnGround && contact.normal.y > 0;
}

void Player::OnCollided(const Actor::ContactInfo& contact)
{
    if (IsDisabling)
        return;
    if (contact.isGroundContact && m_life.trick && m_life.trick->crashOnGround)
        StopTrick(false);
    Collided.Raise(*this, contact);
}

void Player::OnAbortedCollision(const Actor::ContactInfo& contact)
{
    if (!IsDisabling && contact.collisionHandler && !IsCaught())
        AbortedCollision.Raise(*this, *contact.collisionHandler);
}

void Player::OnBurned()
{
    if (burnSettings.igniteOnBurn)
        Ignite(Level::Red);
    Burned.Raise(*this);
}

// Where one line of ground ends before the next one begins there may be none at all. A hero who has slipped between
// them would fall for good: he goes on where the next one begins.
void Player::ClimbOutOfGap()
{
    constexpr float widest = 60, step = 2, depth = 12, sky = 200;
    Actor& actor = GetActor();
    Vec2 position = GetTransform().WorldPosition().XY();
    for (float ahead = step; ahead <= widest; ahead += step) {
        RayHit2D next;
        if (Physics2D::RayCast(position + Vec2{ahead, sky}, {0, -1}, sky - depth,
                               actor.basePhysics.groundRaycastLayerMask, {&next, 1}) == 0)
            continue;
        GetTransform().Move(Vec3(next.point - position + Vec2{0, actor.MinHeightAboveGround() + 0.1f}));
        actor.SetVelocity({});
        return;
    }
}

void Player::SetModelBool(const std::string& parameter, bool value, bool applyToAttachments)
{
    if (!model)
        return;
    model->SetBool(parameter, value);
    if (applyToAttachments)
        ForEachAttachment([&](AttachNode& node) {
            if (node.GetAttachment()->model)
                node.GetAttachment()->model->SetBool(parameter, value);
        });
}

void Player::SetModelTrigger(const std::string& parameter)
{
    if (model)
        model->SetTrigger(parameter);
}

// Riders lean and land with the body.
void Player::SyncAttachmentAnimations()
{
    if (!model)
        return;
    ForEachAttachment([&](AttachNode& node) {
        if (ModelRenderer* rider = node.GetAttachment()->model) {
            rider->SetBool("on_ground", model->GetBool("on_ground"));
            rider->SetFloat("rotation", model->GetFloat("rotation"));
        }
    });
}

} // namespace vantrel
