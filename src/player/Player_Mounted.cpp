#include "player/Player_Mounted.h"

#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/picture/Material.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"
#include "player/Follower.h"
#include "player/PlayerManager.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(Player_Mounted::DismountSettings, overridePrefab, mounteePrefab, ignitionLevel, effectPrefab, modelEvent, offset,
       allowTransferToAttachments, dontSendDamageEvent, transferIgnition, preserveRotation, speedKick,
       mounteeAttachments)
FIELDS(Player_Mounted::AutoDismountSettings, delay, height, heightLookAhead, minForwardSpeed, enableMinForwardSpeed,
       jumps, delayAfterMaxJumps, warnAtTimeRemaining, onlyWhenStopped, groundDragWhenSlowing, stoppedMinSpeed,
       stoppedFallbackTimeout, slowAnimationBool, delayAfterStopped, stoppedAnimationBool)
FIELDS(Player_Mounted, dismountSettings, autoDismountSettings)
FIELDS(Player_IceCube, delayBeforeAutoHit, landCrackSpeed, hitsToShatter, iceCubeMesh, crackShaderCutoffVar,
       crackShaderAlphaVar, crackShaderCutoffValues, crackObjects, mountEffectPrefab, crackEffectPrefab,
       shatterEffectPrefab)

void Player_Mounted::OnCreated()
{
    Super::OnCreated();
    Actor_Skier* skier = Skier();
    if (!skier || !autoDismountSettings.onlyWhenStopped || autoDismountSettings.groundDragWhenSlowing <= 0)
        return;
    skier->groundPhysics.minSpeed.multiplyCallback.Add(this, &Player_Mounted::ModifyStoppedParam);
    skier->groundPhysics.acceleration.multiplyCallback.Add(this, &Player_Mounted::ModifyStoppedParam);
    skier->maxJumpImpulse.multiplyCallback.Add(this, &Player_Mounted::ModifyStoppedParam);
    skier->groundPhysics.drag.addCallback.Add(this, &Player_Mounted::ModifyGroundDrag);
}

void Player_Mounted::ModifyStoppedParam(float& value)
{
    if (m_detachState != DetachState::Waiting)
        value = 0;
}

void Player_Mounted::ModifyGroundDrag(float& value)
{
    if (m_detachState != DetachState::Waiting)
        value += autoDismountSettings.groundDragWhenSlowing;
}

void Player_Mounted::OnEnabled()
{
    Super::OnEnabled();
    m_detachTimer = autoDismountSettings.delay;
    m_jumpsUntilDetach = autoDismountSettings.jumps;
    m_detachWarningSoundPlayed = false;
    m_greatestForwardSpeed = 0;
    m_detachState = DetachState::Waiting;
}

float Player_Mounted::TimeToLiveRatio() const
{
    return m_detachState == DetachState::Waiting ? m_detachTimer / autoDismountSettings.delay : 0;
}

void Player_Mounted::LeaveMountee(const Quat& rotation)
{
    Pool::Spawn(dismountSettings.mounteePrefab.Get(), GetTransform().WorldPosition(), rotation);
}

Player* Player_Mounted::Dismount(const GettingOff& how)
{
    const DismountSettings& settings = dismountSettings;
    Player* prefab = settings.overridePrefab ? settings.overridePrefab.Get() : PlayerManager::GetHeroPrefab();
    if (!PlayerManager::CanReplace(*this, prefab))
        return this;
    Vec3 position = GetTransform().ToWorld(Vec3(settings.offset));
    Quat rotation = settings.preserveRotation ? GetTransform().WorldRotation() : Quat();
    const Quat mounteeRotation = rotation;
    Vec2 velocity = GetActor().Velocity() + GetActor().Right() * (how.isKicked ? settings.speedKick : 0);
    // A hero who was pulled goes on where he is seen, not where the one was that pulled him.
    PlaceFollowers();
    for (const Ref<Follower>& follower : Followers())
        if (follower && follower->leaderPrefab == prefab) {
            const Transform& place = follower->GetTransform();
            position = place.WorldPosition();
            rotation = place.WorldRotation();
            velocity = place.WorldRight().XY() * velocity.Length();
        }
    Level level = how.burnsOn ? std::max(settings.ignitionLevel, IgnitionLevel()) : settings.ignitionLevel;

    ChangeOfBody change(*this);
    auto riders = std::exchange(change.riders, {});
    change.springsUp = false;
    DropAllFollowers();
    Pool::Spawn(settings.effectPrefab.Get(), GetTransform().WorldPosition());
    if (model)
        model->SendEvents({settings.modelEvent});
    Player* newPlayer = change.To(prefab, position, rotation, velocity, level);
    LeaveMountee(mounteeRotation);
    Dismounted.Raise(*this, *newPlayer);
    if (how.ridersMayCarryHim)
        newPlayer = newPlayer->TryMount(riders, true);
    newPlayer->PushAttachments(riders);
    return newPlayer;
}

void Player_Mounted::OnTakeDamage(DamageFlags damageFlags)
{
    Player* newPlayer = Dismount({.ridersMayCarryHim = dismountSettings.allowTransferToAttachments,
                                  .burnsOn = dismountSettings.transferIgnition,
                                  .isKicked = !(damageFlags & CeilingHazard)});
    PlayCollisionVO(newPlayer->VO());
    if (!dismountSettings.dontSendDamageEvent)
        DamageTaken.Raise(*this, *newPlayer);
}

Player* Player_Mounted::OnMount(Player& newPlayer)
{
    const auto& riders = dismountSettings.mounteeAttachments;
    const Transform& place = GetTransform();
    if (riders.empty())
        LeaveMountee(place.WorldRotation());
    for (const Ref<Attachment>& rider : riders) {
        if (!rider || newPlayer.TryAttach(*rider, Arrival::ComesAlong))
            continue;
        if (rider->interactionTrigger)
            if (Player* leader = newPlayer.TryFollow(*rider->interactionTrigger, place))
                return leader;
        Pool::Spawn(rider->detachedPrefab.Get(), place.WorldPosition(), place.WorldRotation());
    }
    return &newPlayer;
}

void Player_Mounted::OnDespawnAsLeader()
{
    Pool::Spawn(dismountSettings.effectPrefab.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    if (model)
        model->SendEvents({dismountSettings.modelEvent});
    LeaveMountee(GetTransform().WorldRotation());
}

void Player_Mounted::OnJump()
{
    if (m_jumpsUntilDetach <= 0)
        return;
    if (--m_jumpsUntilDetach > 0) {
        SendVOEvent(VOEvent::Jump);
        return;
    }
    m_detachTimer = autoDismountSettings.delayAfterMaxJumps;
    SendVOEvent(VOEvent::DismountWarning);
    m_detachWarningSoundPlayed = true;
    MountWillDetach.Raise(*this);
}

void Player_Mounted::WarnOnce()
{
    if (!std::exchange(m_detachWarningSoundPlayed, true))
        SendVOEvent(VOEvent::DismountWarning);
}

void Player_Mounted::AutoDismount(bool transfers)
{
    Player* newPlayer = Dismount({.ridersMayCarryHim = transfers, .burnsOn = transfers, .isKicked = true});
    if (newPlayer != this)
        SendVOEvent(VOEvent::AutoDismount, newPlayer->VO());
}

void Player_Mounted::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling || CheckSpeed())
        return;
    // The ground gives all jumps back, and calls off the end of the ride.
    if (autoDismountSettings.jumps >= 0 && GetActor().OnGround()) {
        m_detachTimer = 0;
        m_jumpsUntilDetach = autoDismountSettings.jumps;
    }
    if (!CheckHeight())
        UpdateDetachTimer();
}

// The mount has become too slow, after it was once fast enough.
bool Player_Mounted::CheckSpeed()
{
    if (!autoDismountSettings.enableMinForwardSpeed)
        return false;
    float speed = GetActor().Velocity().x;
    m_greatestForwardSpeed = std::max(m_greatestForwardSpeed, speed);
    if (m_greatestForwardSpeed <= autoDismountSettings.minForwardSpeed || speed >= autoDismountSettings.minForwardSpeed)
        return false;
    AutoDismount(false);
    return true;
}

bool Player_Mounted::CheckHeight()
{
    Vec3 position = GetTransform().WorldPosition();
    if (autoDismountSettings.height <= 0)
        return false;
    auto ground = PhysicsManager::Instance()->GetGroundHeightBelow(
        {position.x + autoDismountSettings.heightLookAhead, position.y});
    if (!ground)
        return false;
    if (position.y - *ground < autoDismountSettings.height) {
        WarnOnce();
        return false;
    }
    AutoDismount(true);
    return true;
}

void Player_Mounted::UpdateDetachTimer()
{
    const AutoDismountSettings& settings = autoDismountSettings;
    switch (m_detachState) {
    case DetachState::Waiting: {
        if (m_detachTimer <= 0 || IgnitionLevel() == Level::SuperBlue)
            return;
        float before = std::exchange(m_detachTimer, m_detachTimer - Time::FixedStep);
        if (m_detachTimer > 0) {
            if (m_detachTimer > settings.warnAtTimeRemaining)
                return;
            WarnOnce();
            if (before > settings.warnAtTimeRemaining)
                MountWillDetach.Raise(*this);
        } else if (settings.onlyWhenStopped) {
            m_detachState = DetachState::Slowing;
            m_detachTimer = settings.stoppedFallbackTimeout;
            SetModelBool(settings.slowAnimationBool, true);
        } else {
            AutoDismount(true);
        }
        return;
    }
    case DetachState::Slowing:
        m_detachTimer -= Time::FixedStep;
        if (m_detachTimer <= 0 || (GetActor().OnGround() && GetActor().SettledSpeed() <= settings.stoppedMinSpeed)) {
            m_detachState = DetachState::Stopped;
            m_detachTimer = settings.delayAfterStopped;
            SetModelBool(settings.stoppedAnimationBool, true);
        }
        return;
    case DetachState::Stopped:
        m_detachTimer -= Time::FixedStep;
        if (m_detachTimer <= 0)
            Dismount({.ridersMayCarryHim = true, .burnsOn = true, .isKicked = true});
        return;
    }
}

void Player_IceCube::OnEnabled()
{
    Super::OnEnabled();
    m_hasSpawnedMountEffect = false;
    m_hitsReceived = 0;
    m_autoHitTimer = delayBeforeAutoHit;
    for (const Ref<Object>& crack : crackObjects)
        if (crack)
            crack->SetActive(false);
    ShowCracks(1, 0);
}

void Player_IceCube::ShowCracks(float cutoff, float alpha)
{
    if (!iceCubeMesh)
        return;
    iceCubeMesh->OwnMaterial().SetNumber(crackShaderCutoffVar, cutoff);
    iceCubeMesh->OwnMaterial().SetNumber(crackShaderAlphaVar, alpha);
}

void Player_IceCube::SpawnHere(const Ref<Object>& effect) const
{
    Pool::Spawn(effect.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
}

void Player_IceCube::OnFixedStep()
{
    Super::OnFixedStep();
    if (IsDisabling)
        return;
    if (!std::exchange(m_hasSpawnedMountEffect, true))
        SpawnHere(mountEffectPrefab);
    if (m_hitsReceived >= hitsToShatter)
        return;
    m_autoHitTimer -= Time::FixedStep;
    if (m_autoHitTimer <= 0) {
        Crack();
        m_autoHitTimer = delayBeforeAutoHit;
    }
}

void Player_IceCube::OnCollided(const Actor::ContactInfo& contact)
{
    if (contact.normalSpeed > landCrackSpeed)
        Crack();
    Super::OnCollided(contact);
}

bool Player_IceCube::HandleDamageCollision(DamageFlags damageFlags)
{
    if (!IsEnabled())
        return false;
    if (m_hitsReceived < hitsToShatter) {
        Crack();
        return true;
    }
    SpawnHere(shatterEffectPrefab);
    return Super::HandleDamageCollision(damageFlags);
}

void Player_IceCube::Crack()
{
    auto index = size_t(m_hitsReceived);
    if (index < crackObjects.size() && crackObjects[index])
        crackObjects[index]->SetActive(true);
    if (index < crackShaderCutoffValues.size())
        ShowCracks(crackShaderCutoffValues[index], 1);
    m_hitsReceived++;
    SpawnHere(crackEffectPrefab);
}

} // namespace vantrel
