// Tricks in the air, and what the hero can mount.
#include "core/Pool.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "engine/tween/Ease.h"
#include "player/Modifier.h"
#include "player/Player.h"
#include "player/PlayerManager.h"
#include "player/contacts/InteractionTrigger.h"
#include "player/contacts/PlayerTrigger.h"
#include "presentation/models/ModelRenderer.h"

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
    if (m_life.trick || !trick || GetActor().OnGround())
        return;
    m_life.trick = trick;
    m_life.trickTimer = trick->duration;
    SetModelBool("trick", true, trick->applyToAttachments);
    if (!trick->boolean.empty())
        SetModelBool(trick->boolean, true, trick->applyToAttachments);
    m_life.trickModifier = Pool::Spawn(trick->modifier.Get());
    TrickStarted.Raise(*this, *trick);
}

void Player::StopTrick(bool success)
{
    if (!m_life.trick)
        return;
    // A listener to the end may exchange the body, and that must not end the trick once more.
    const Trick& trick = *std::exchange(m_life.trick, nullptr);
    m_life.trickTimer = 0;
    Ref<Modifier> modifier = std::exchange(m_life.trickModifier, {});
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
    if (m_life.trickTimer <= 0)
        return;
    m_life.trickTimer -= Time::Delta();
    if (m_life.trickTimer <= 0) {
        StopTrick(true);
    } else if (model && m_life.trick->spin) {
        float elapsed = 1 - m_life.trickTimer / m_life.trick->duration;
        float angle = 360 * EaseRatio(Ease::SineOut, elapsed);
        model->GetTransform().SetRotation(Quat::AngleAxis(angle, m_life.trick->spinAxis) * m_initialModelRotation);
    }
}

bool Player::CanMount(InteractionTrigger& interactionTrigger, bool forceInstantRemount)
{
    bool isInstant = interactionTrigger.mountConfig.instantMount;
    if (IsDisabling || m_life.isMounting || IgnitionLevel() == Level::SuperBlue ||
        (!forceInstantRemount && !isInstant && m_life.mountTimer > 0) || !interactionTrigger.IsMountable(*this) ||
        !Contains(mountSettings.allowedCategories, interactionTrigger.category))
        return false;
    if (!m_life.trick ||
        (isInstant && !Contains(m_life.trick->ignoreInstantMountCategories, interactionTrigger.category)))
        return true;
    BypassedMount.Raise(*this, interactionTrigger);
    return false;
}

bool Player::CanMount(PlayerSkierMountTrigger& mountTrigger, bool forceInstantRemount)
{
    return !IsDisabling && !m_life.isMounting &&
           (forceInstantRemount || mountTrigger.instantMount || m_life.mountTimer <= 0) &&
           mountTrigger.IsMountable(*this) && Contains(mountSettings.allowedCategories, mountTrigger.mountCategory);
}

// While the hero mounts he can't mount anything else. If nothing comes of it, he can again.
Player* Player::MountThrough(const std::function<Player*()>& mount)
{
    m_life.isMounting = true;
    Player* mounted = mount();
    if (!mounted)
        m_life.isMounting = false;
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
    Player* rider = Dismount({});
    if (!rider->CanMount(interactionTrigger, true))
        return nullptr;
    return rider->MountThrough([&] { return interactionTrigger.Mount(*rider, sendEvents, false); });
}

Player* Player::ForceMount(PlayerSkierMountTrigger& mountTrigger, bool sendEvents)
{
    Player* rider = Dismount({});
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
    Vec2 velocity = velocityOverride != Vec2() ? (rotation * Vec3(velocityOverride)).XY() : GetActor().Velocity();
    bool isPressing = m_life.isPressOld || LiftInput() != 0;
    Level level = IgnitionLevel();
    if (level == Level::None && startIgnited)
        level = Level::Yellow;

    Player* mounted = ChangeOfBody(*this).To(playerPrefab, {position.x, position.y, 0}, rotation, velocity, level);
    mounted = OnMount(*mounted);
    mounted->m_life.isPressOld = isPressing;
    if (sendEvents)
        Mounted.Raise(*this, *mounted, sourceActor, false);
    mounted->GetActor().ForceInitialStep();
    return mounted;
}

} // namespace vantrel
