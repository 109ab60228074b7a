#include "player/contacts/PlayerTrigger.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/Attachment.h"
#include "player/Player.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "presentation/audio/VOSource.h"

namespace vantrel {

FIELDS(PlayerTrigger, radius)
FIELDS(AttachmentTrigger, attachment)
FIELDS(PlayerSkierMountTrigger, destroyableOwner, mountCategory, prefab, initialMountDelay, spawnRotationOverride,
       velocityOverride, usePlayerPosition, usePlayerRotation, startIgnited, disableOnMount, destroyOnMount,
       instantMount, disableOnPass, passEffect, randomAttachments, numInitialRandomAttachments)

void PlayerTrigger::OnFixedStep()
{
    Player* player = Player::Instance();
    Vec3 position = GetTransform().WorldPosition();
    bool isInside = player && Distance(player->GetTransform().WorldPosition().XY(), position.XY()) < radius + 1;
    bool hasEntered = isInside && !m_playerInsideTrigger;
    // Set first: a hero who mounts here would otherwise enter again with his new body.
    m_playerInsideTrigger = isInside;
    if (hasEntered)
        OnPlayerTrigger(*player);
}

void PlayerSkierMountTrigger::OnEnabled()
{
    Super::OnEnabled();
    m_startTime = Time::Now();
}

void PlayerSkierMountTrigger::OnStarted() { m_actor = GetComponent<Actor>(); }

bool PlayerSkierMountTrigger::IsMountable(const Player&) const
{
    return IsEnabled() && Time::Now() - m_startTime >= initialMountDelay;
}

void PlayerSkierMountTrigger::OnPlayerTrigger(Player& player)
{
    if (player.TryMount(*this, true))
        return;
    Pool::Spawn(passEffect.Get(), GetTransform().WorldPosition(), GetTransform().WorldRotation());
    if (disableOnPass)
        GetObject().SetActive(false);
}

Player* PlayerSkierMountTrigger::Mount(Player& current, bool sendEvents)
{
    const Transform& rotationFrom = usePlayerRotation ? current.GetTransform() : GetTransform();
    Quat rotation =
        spawnRotationOverride != 0 ? Quat::Euler({0, 0, spawnRotationOverride}) : rotationFrom.WorldRotation();
    Vec3 position = (usePlayerPosition ? current.GetTransform() : GetTransform()).WorldPosition();
    Player* newPlayer =
        current.Mount(prefab, position, rotation, startIgnited, velocityOverride.XY(), m_actor, sendEvents);
    if (newPlayer == &current)
        return nullptr;

    if (disableOnMount)
        GetObject().SetActive(false);
    else if (destroyableOwner)
        destroyableOwner->Destroy(&current);
    else if (destroyOnMount)
        Pool::Despawn(this);
    newPlayer->SendVOEvent(VOEvent::Mount);
    newPlayer->AttachRandomly(randomAttachments, numInitialRandomAttachments,
                              sendEvents ? Player::Arrival::JumpsOn : Player::Arrival::WaitsThere);
    return newPlayer;
}

} // namespace vantrel
