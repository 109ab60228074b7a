// Tricks in the air, and what a player can mount.
#include "core/Pool.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "engine/tween/Ease.h"
#include "player/Modifier.h"
#include "player/Player.h"
#include "player/PlayerManager.h"
#include "presentation/models/ModelRenderer.h"
#include "threats/InteractionTrigger.h"
#include "threats/PlayerTrigger.h"

namespace vantrel {

const Player::Trick* Player::FindTrick(TrickDirection direction) const
{
    for (const Trick& trick : tricks)
        if (trick.direction == direction)
            return &trick;
    return nullptr;
}

void Player::StartTrick(TrickDirection direction)
{
    const Trick* trick = FindTrick(direction);
    if (m_currentTrick || !trick || GetActor().OnGround())
        return;
    m_currentTrick = trick;
    m_currentTrickTimer = trick->duration;
    SetModelBool("trick", true, trick->applyToAttachments);
    if (!trick->boolean.empty())
        SetModelBool(trick->boolean, true, trick->applyToAttachments);
    m_currentTrickModifier = Pool::Spawn(trick->modifier.Get());
    TrickStarted.Raise(*this, *trick);
}

void Player::StopTrick(bool success)
{
    if (!m_currentTrick)
        return;
    // Whoever hears of the end may exchange the body, and must not end it once more.
    const Trick& trick = *std::exchange(m_currentTrick, nullptr);
    m_currentTrickTimer = 0;
    Ref<Modifier> modifier = std::exchange(m_currentTrickModifier, {});
    TrickFinished.Raise(*this, trick, success);
    SetModelBool("trick", false, trick.applyToAttachments);
    if (!trick.boolean.empty())
        SetModelBool(trick.boolean, false, trick.applyToAttachments);
    if (modifier)
        Pool::Despawn(modifier.Get());
    if (model)
        model->GetTransform().SetRotation(m_initialModelRotation);
}

void Player::UpdateTrick()
{
    if (m_currentTrickTimer <= 0)
        return;
    m_currentTrickTimer -= Time::Delta();
    if (m_currentTrickTimer <= 0) {
        StopTrick(true);
    } else if (model && m_currentTrick->spin) {
        float elapsed = 1 - m_currentTrickTimer / m_currentTrick->duration;
        float angle = 360 * EaseRatio(Ease::SineOut, elapsed);
        model->GetTransform().SetRotation(Quat::AngleAxis(angle, m_currentTrick->spinAxis) * m_initialModelRotation);
    }
}

bool Player::CanMount(InteractionTrigger& interactionTrigger, bool forceInstantRemount)
{
    bool isInstant = interactionTrigger.mountConfig.instantMount;
    if (IsDisabling || m_mounting || IgnitionLevel() == Level::SuperBlue ||
        (!forceInstantRemount && !isInstant && m_mountTimer > 0) || !interactionTrigger.IsMountable(*this) ||
        !Contains(mountSettings.allowedCategories, interactionTrigger.category))
        return false;
    if (!m_currentTrick ||
        (isInstant && !Contains(m_currentTrick->ignoreInstantMountCategories, interactionTrigger.category)))
        return true;
    BypassedMount.Raise(*this, interactionTrigger);
    return false;
}

bool Player::CanMount(PlayerSkierMountTrigger& mountTrigger, bool forceInstantRemount)
{
    return !IsDisabling && !m_mounting && (forceInstantRemount || mountTrigger.instantMount || m_mountTimer <= 0) &&
           mountTrigger.IsMountable(*this) && Contains(mountSettings.allowedCategories, mountTrigger.mountCategory);
}

// A mount that doesn't come about leaves the body free for the next.
Player* Player::MountThrough(const std::function<Player*()>& mount)
{
    m_mounting = true;
    Player* mounted = mount();
    if (!mounted)
        m_mounting = false;
    return mounted;
}

Player* Player::TryMount(InteractionTrigger& interactionTrigger, bool sendEvents)
{
    if (!CanMount(interactionTrigger, false))
        return nullptr;
    return MountThrough([&] { return interactionTrigger.Mount(*this, sendEvents, false); });
}

Player* Player::TryMount(PlayerSkierMountTrigger& mountTrigger, bool sendEvents)
{
    if (!CanMount(mountTrigger, false))
        return nullptr;
    return MountThrough([&] { return mountTrigger.Mount(*this, sendEvents); });
}

Player* Player::TryMount(std::vector<Ref<Attachment>>& attachments, bool sendEvents)
{
    size_t best = attachments.size();
    for (size_t i = 0; i < attachments.size(); i++) {
        const Attachment* rider = attachments[i];
        int least = best < attachments.size() ? attachments[best]->priority : 0;
        if (rider && rider->interactionTrigger && rider->priority >= least &&
            CanMount(*rider->interactionTrigger, true))
            best = i;
    }
    if (best == attachments.size())
        return this;
    InteractionTrigger& trigger = *attachments[best]->interactionTrigger;
    attachments.erase(attachments.begin() + std::ptrdiff_t(best));
    Player* mounted = MountThrough([&] { return trigger.Mount(*this, sendEvents, true); });
    return mounted ? mounted : this;
}

Player* Player::ForceMount(InteractionTrigger& interactionTrigger, bool sendEvents)
{
    Player* rider = Dismount(false, false, false);
    if (!rider->CanMount(interactionTrigger, true))
        return nullptr;
    return rider->MountThrough([&] { return interactionTrigger.Mount(*rider, sendEvents, false); });
}

Player* Player::ForceMount(PlayerSkierMountTrigger& mountTrigger, bool sendEvents)
{
    Player* rider = Dismount(false, false, false);
    if (!rider->CanMount(mountTrigger, true))
        return nullptr;
    return rider->MountThrough([&] { return mountTrigger.Mount(*rider, sendEvents); });
}

Player* Player::Mount(Player* playerPrefab, Vec3 position, const Quat& rotation, bool startIgnited,
                      Vec2 velocityOverride, Actor* sourceActor, bool sendEvents)
{
    if (!PlayerManager::CanReplace(*this, playerPrefab))
        return this;
    OnPreMount();
    if (sendEvents)
        PreMounted.Raise(*this);
    Vec3 lookAtPos = LookAtPos();
    Vec2 velocity = velocityOverride != Vec2() ? (rotation * Vec3(velocityOverride)).XY() : GetActor().Velocity();
    Level level = IgnitionLevel();
    if (level == Level::None && startIgnited)
        level = Level::Yellow;

    auto attachments = PopAttachments();
    Player* mounted =
        PlayerManager::ReplacePlayer(*this, playerPrefab, {position.x, position.y, 0}, rotation, velocity, level);
    mounted->PushAttachments(attachments);
    mounted = OnMount(*mounted);
    if (sendEvents)
        Mounted.Raise(*this, *mounted, sourceActor, false);
    mounted->GetActor().ForceInitialStep();
    KeepCamera(lookAtPos, *mounted);
    return mounted;
}

} // namespace vantrel
