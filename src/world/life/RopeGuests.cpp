#include "world/life/RopeGuests.h"

#include "core/GeometryUtils.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundEffect.h"
#include "world/life/Rope.h"

namespace vantrel {

FIELDS(RopeAttachment, rotateWithRope, attachmentRadius, hangingNode, detachEffect, detachReplacementPrefab)
FIELDS(RopeNPC, rotateWithRope, npcRadius)
FIELDS(RopeNPCBird, idleDelay, rotateNode, takeOffEffect, takeOffSound, anim, idleClips, takeOffClip, flyClip, flyAngle,
       flySpeed, flyZVel, takeOffDuration, flyAccelerationDuration, flyRotationDuration, flyLifetime)

// Seconds after its start in which it still moves with the rope.
static constexpr float HoldTime = 0.1f;
static constexpr float WingBeatSpeed = 3;

void RopeAttachment::AttachToRope(Rope& rope, float xPercent)
{
    m_rope = &rope;
    // None of it hangs beside the rope.
    float half = std::min(attachmentRadius / std::max(rope.TotalWidth(), 1.0f), 0.5f);
    m_xPercent = Clamp(xPercent, half, 1 - half);
    OnRopeUpdate();
}

void RopeAttachment::OnRopeUpdate()
{
    if (!m_rope)
        return;
    GetTransform().SetWorldPosition(m_rope->CalculateAttachmentPosition(m_xPercent));
    if (!rotateWithRope)
        return;
    GetTransform().SetWorldRotation(m_rope->CalculateAttachmentRotation(m_xPercent, attachmentRadius));
    if (hangingNode)
        hangingNode->SetWorldRotation({});
}

void RopeAttachment::DetachFromRope()
{
    if (!CanDetach())
        return;
    Vec3 position = GetTransform().WorldPosition();
    Pool::Spawn(detachEffect.Get(), position, GetTransform().WorldRotation());
    Pool::Spawn(detachReplacementPrefab.Get(), position);
    Pool::Despawn(this);
}

void RopeNPC::AssignRope(Rope& rope, float xPercent)
{
    m_rope = &rope;
    m_xPercent = xPercent;
    m_isAttachedToRope = true;
    m_lastModifiedTime = 0;
    Listen(rope.PlayerHitRope, &RopeNPC::OnPlayerHitRope);
    OnRopeUpdate();
}

void RopeNPC::OnRopeUpdate()
{
    if (!m_rope || !m_isAttachedToRope || m_rope->LastModifiedTime() == m_lastModifiedTime)
        return;
    m_lastModifiedTime = m_rope->LastModifiedTime();
    GetTransform().SetWorldPosition(m_rope->CalculateAttachmentPosition(m_xPercent));
    if (rotateWithRope)
        GetTransform().SetWorldRotation(m_rope->CalculateAttachmentRotation(m_xPercent, npcRadius));
}

void RopeNPC::OnDisabled()
{
    m_rope = nullptr;
    m_isAttachedToRope = false;
}

void RopeNPCBird::OnCreated()
{
    m_collider = GetComponent<Collider2D>();
    ListenForLife(m_state.StateEntered, &RopeNPCBird::OnStateEntered);
    ListenForLife(m_state.StateUpdated, &RopeNPCBird::OnStateUpdated);
}

void RopeNPCBird::OnEnabled()
{
    if (m_collider)
        m_collider->SetEnabled(true);
    m_idleTimer = idleDelay.GetRandomValue();
    m_flight = {};
    if (rotateNode)
        rotateNode->SetRotation({});
    anim->speed = 1;
    m_state.SetState(State::Idle, true);
}

void RopeNPCBird::OnTriggerEnter(Collider2D& other)
{
    if (other.GetComponent<Player>())
        StartFlying();
}

void RopeNPCBird::StartFlying()
{
    if (m_state.State() != State::Idle)
        return;
    m_state.SetState(State::TakeOff);
    float angle = flyAngle.GetRandomValue(), speed = flySpeed.GetRandomValue();
    m_flight = {Vec3(GeometryUtils::DirFromAngle(angle) * speed, flyZVel.GetRandomValue())};
    Vec3 back{-m_flight.velocity.x, 0, -m_flight.velocity.z};
    if (back.SqrLength() > 0.001f)
        m_flight.rotation = Quat::LookRotation(back);
}

void RopeNPCBird::OnStateEntered(State state)
{
    if (state == State::TakeOff) {
        anim->PlayClip(*takeOffClip);
        Instantiate(takeOffEffect.Get(), GetTransform().WorldPosition());
        if (takeOffSound)
            takeOffSound->PlayRandomSound();
        if (m_collider)
            m_collider->SetEnabled(false);
    } else if (state == State::Fly) {
        anim->PlayClip(*flyClip);
        anim->speed = WingBeatSpeed;
        if (PlayerManager::LivingPlayer())
            PlayerInteracted.Raise();
    }
}

void RopeNPCBird::OnStateUpdated(State state, float, float gameTime)
{
    if (state == State::TakeOff) {
        if (gameTime >= std::min(HoldTime, takeOffDuration))
            m_isAttachedToRope = false;
        if (gameTime >= takeOffDuration)
            m_state.SetState(State::Fly);
    } else if (state == State::Fly && gameTime >= flyLifetime)
        Pool::Despawn(this);
}

void RopeNPCBird::OnFrame()
{
    m_state.UpdateState();
    if (!IsActiveAndEnabled())
        return;
    if (m_state.State() == State::Idle)
        Idle();
    else
        Fly();
}

void RopeNPCBird::Idle()
{
    m_idleTimer -= Time::Delta();
    if (m_idleTimer > 0)
        return;
    m_idleTimer = idleDelay.GetRandomValue();
    if (AnimationClip* clip = Random::Pick(idleClips))
        anim->PlayClip(*clip);
}

void RopeNPCBird::Fly()
{
    auto advance = [](float& percent, float duration) {
        percent = duration > 0 ? std::min(1.0f, percent + Time::Delta() / duration) : 1;
    };
    advance(m_flight.velocityPercent, flyAccelerationDuration);
    advance(m_flight.rotationPercent, flyRotationDuration);
    Transform& transform = GetTransform();
    transform.SetWorldPosition(transform.WorldPosition() +
                               m_flight.velocity * (Time::Delta() * m_flight.velocityPercent));
    if (rotateNode)
        rotateNode->SetRotation(Slerp(Quat(), m_flight.rotation, m_flight.rotationPercent));
    if (!m_isAttachedToRope)
        transform.SetRotation(Slerp(transform.Rotation(), Quat(), m_flight.rotationPercent));
}

} // namespace vantrel
