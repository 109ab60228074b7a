// Who rides along on a player's body.
#include "core/GeometryUtils.h"
#include "engine/system/Lists.h"
#include "engine/system/Random.h"
#include "player/Follower.h"
#include "player/Player.h"
#include "presentation/audio/VOSource.h"

namespace vantrel {

static void ForEachOccupied(const std::vector<AttachmentSeat>& seats, const std::function<void(AttachNode&)>& func)
{
    for (const AttachmentSeat& seat : seats)
        for (const Ref<AttachNode>& node : seat.nodes)
            if (node && node->GetAttachment())
                func(*node);
}

void Player::ForEachAttachment(const std::function<void(AttachNode&)>& func) const
{
    ForEachOccupied(attachmentSettings.seats, func);
    for (const Ref<AttachNode>& node : attachmentSettings.nodes)
        if (node && node->GetAttachment())
            func(*node);
    for (const Ref<Follower>& follower : m_followers)
        if (follower)
            ForEachOccupied(follower->seats, func);
}

static AttachNode* FindInLastSeats(const std::vector<AttachmentSeat>& seats,
                                   const std::function<bool(AttachNode&)>& func)
{
    for (size_t i = seats.size(); i-- > 0;)
        for (const Ref<AttachNode>& node : seats[i].nodes)
            if (node && func(*node))
                return node;
    return nullptr;
}

AttachNode* Player::FindLastAttachNode(const std::function<bool(AttachNode&)>& func) const
{
    if (AttachNode* found = FindInLastSeats(attachmentSettings.seats, func))
        return found;
    const auto& nodes = attachmentSettings.nodes;
    for (size_t i = nodes.size(); i-- > 0;)
        if (nodes[i] && func(*nodes[i]))
            return nodes[i];
    for (size_t i = m_followers.size(); i-- > 0;)
        if (AttachNode* found = m_followers[i] ? FindInLastSeats(m_followers[i]->seats, func) : nullptr)
            return found;
    return nullptr;
}

bool Player::HasAttachment(std::string_view attachmentCategory) const
{
    bool has = false;
    ForEachAttachment(
        [&](AttachNode& node) { has = has || node.GetAttachment()->attachmentCategory == attachmentCategory; });
    return has;
}

int Player::GetAttachmentCount() const
{
    int count = 0;
    ForEachAttachment([&](AttachNode&) { count++; });
    return count;
}

bool Player::FindFreeSeat(const Attachment& attachment, const Seats& seats,
                          const std::vector<const AttachmentSeat*>& ignoredSeats, FreeSeat& free)
{
    for (const AttachmentSeat& seat : seats) {
        if (Contains(ignoredSeats, &seat))
            continue;
        free = {&seat, nullptr, nullptr};
        for (const Ref<AttachNode>& node : seat.nodes) {
            if (node && node->CanAttach(attachment))
                free.node = node;
            if (node && node->GetAttachment())
                free.existing = node;
        }
        // Somebody more important keeps the whole seat.
        if (free.node && !(free.existing && free.existing->GetAttachment()->priority > attachment.priority))
            return true;
    }
    free = {};
    return false;
}

Player::FreeSeat Player::FindFreeSeat(const Attachment& attachment,
                                      const std::vector<const AttachmentSeat*>& ignoredSeats) const
{
    FreeSeat free;
    if (FindFreeSeat(attachment, attachmentSettings.seats, ignoredSeats, free))
        return free;
    for (const Ref<Follower>& follower : m_followers)
        if (follower && FindFreeSeat(attachment, follower->seats, ignoredSeats, free))
            return free;
    for (const Ref<AttachNode>& node : attachmentSettings.nodes)
        if (node && node->CanAttach(attachment))
            return {nullptr, node, node};
    return {};
}

bool Player::TryAttach(Attachment& attachment, Arrival arrival)
{
    bool jumpsOn = arrival == Arrival::JumpsOn;
    if (arrival != Arrival::ComesAlong &&
        (m_life.isMounting || m_life.attachTimer > 0 || (jumpsOn && attachmentSettings.preventNewAttachments)))
        return false;

    // A rider who is displaced looks for another seat, and may displace the next. Each seat is tried once, or riders of
    // equal rank would chase each other for good.
    std::vector<const AttachmentSeat*> triedSeats;
    Ref<Attachment> newcomer = &attachment;
    Ref<Transform> place = &GetTransform();
    while (newcomer) {
        FreeSeat free = FindFreeSeat(*newcomer, triedSeats);
        bool isFirst = triedSeats.empty();
        if (!free.node) {
            if (isFirst)
                return false;
            newcomer->SpawnDetachedPrefab(*place, true);
            AttachmentRemoved.Raise(*this, *newcomer);
            return true;
        }
        Ref<Attachment> displaced = free.existing ? free.existing->Detach() : nullptr;
        free.node->Attach(*newcomer);
        place = &free.node->GetTransform();
        // Null for a node without a seat. A rider who has to leave such a node ranks lower, and can't come back.
        triedSeats.push_back(free.seat);
        if (isFirst && jumpsOn) {
            if (Attachment* rider = free.node->GetAttachment())
                rider->SendVOEvent(VOEvent::Attach);
            SendVOEvent(VOEvent::AddAttachment);
            AttachmentAdded.Raise(*this, attachment);
        }
        newcomer = displaced;
    }
    return true;
}

void Player::AttachRandomly(const std::vector<Ref<Attachment>>& attachments, int count, Arrival arrival)
{
    for (int i = 0; i < count; i++)
        if (Attachment* chosen = Random::Pick(attachments))
            TryAttach(*chosen, arrival);
}

bool Player::DetachLastAttachment(DamageFlags damageFlags)
{
    AttachNode* node = FindLastAttachNode([](AttachNode& one) {
        const Attachment* rider = one.GetAttachment();
        return rider && rider->detachedPrefab && !rider->isPlayer;
    });
    if (!node)
        return false;
    node->GetAttachment()->SendVOEvent(VOEvent::Detach, VO());
    Ref<Attachment> attachment = node->Detach();
    attachment->SpawnDetachedPrefab(node->GetTransform(), true);
    m_life.attachTimer = attachmentSettings.reattachDelay;
    m_life.invulnerabilityTimer = attachmentSettings.reattachDelay;

    Actor& actor = GetActor();
    actor.ApplyJumpImpulse({});
    if (!(damageFlags & CeilingHazard))
        actor.SetVelocity((Quat::Euler({0, 0, attachmentSettings.kickAngleOnDetach}) * Vec3(actor.Velocity())).XY());
    if (attachmentSettings.rotateTowardsVelocityOnDetach)
        actor.SetRotation(GeometryUtils::RotationFromRight(actor.Velocity()));
    AttachmentRemoved.Raise(*this, *attachment);
    return true;
}

void Player::DetachAll()
{
    std::vector<Ref<AttachNode>> nodes;
    ForEachAttachment([&](AttachNode& node) { nodes.push_back(&node); });
    for (const Ref<AttachNode>& node : nodes)
        if (Ref<Attachment> attachment = node ? node->Detach() : nullptr) {
            attachment->SpawnDetachedPrefab(node->GetTransform(), false);
            AttachmentRemoved.Raise(*this, *attachment);
        }
    for (const Ref<Follower>& follower : PopFollowers())
        if (follower)
            Pool::Despawn(follower.Get());
}

std::vector<Ref<Attachment>> Player::PopAttachments()
{
    std::vector<Ref<Attachment>> attachments;
    ForEachAttachment([&](AttachNode& node) {
        if (Attachment* attachment = node.Detach())
            attachments.push_back(attachment);
    });
    return attachments;
}

void Player::PushAttachments(const std::vector<Ref<Attachment>>& attachments)
{
    for (const Ref<Attachment>& attachment : attachments)
        if (attachment && !TryAttach(*attachment, Arrival::ComesAlong))
            attachment->SpawnDetachedPrefab(GetTransform(), false);
}

} // namespace vantrel
