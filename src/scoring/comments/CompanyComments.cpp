#include "scoring/comments/CompanyComments.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "player/Player_Mounted.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/LowGravity.h"
#include "world/life/GhostBehaviour.h"

namespace vantrel {

FIELDS(Comment_Attach, categories, requiredAttachmentCount, requiredMountCategory)
FIELDS(Comment_Follow, category, minFollowers, maxFollowers)
FIELDS(Comment_Mount, category, groundOnly, airOnly)
FIELDS(Comment_Tired, category)
FIELDS(Comment_TriggerEffect, effectCategory, chance)
FIELDS(Comment_GhostHaunt, chance)
FIELDS(Comment_LowGravity, chance)
FIELDS(Comment_RestoreGravity, chance)

void Comment_Attach::OnEnabled()
{
    Listen(Player::AttachmentAdded, &Comment_Attach::OnAttachmentAdded);
    Listen(Player::Mounted, &Comment_Attach::OnMounted);
}

void Comment_Attach::OnAttachmentAdded(Player& player, Attachment& attachment)
{
    if (Contains(categories, attachment.attachmentCategory))
        CheckRiders(player);
}

void Comment_Attach::OnMounted(Player&, Player& now, Actor*, bool wasDamageDone)
{
    if (!wasDamageDone)
        CheckRiders(now);
}

void Comment_Attach::CheckRiders(const Player& player)
{
    int count = 0;
    player.ForEachAttachment(
        [&](AttachNode& node) { count += Contains(categories, node.GetAttachment()->attachmentCategory); });
    if (Accepts(requiredMountCategory, player.category) && count >= requiredAttachmentCount)
        ShowMessagesAndComplete();
}

void Comment_Follow::OnEnabled() { Listen(Player::LeaderFollowed, &Comment_Follow::OnLeaderFollowed); }

void Comment_Follow::OnLeaderFollowed(Player& leader)
{
    int followers = int(leader.Followers().size());
    if (leader.category == category && minFollowers <= followers && followers <= maxFollowers)
        ShowMessagesAndComplete();
}

void Comment_Mount::OnEnabled() { Listen(Player::Mounted, &Comment_Mount::OnMounted); }

void Comment_Mount::OnMounted(Player& before, Player& now, Actor*, bool wasDamageDone)
{
    if (wasDamageDone || now.category != category)
        return;
    // The new body hasn't felt the ground yet, the old one still knows.
    bool isOnGround = before.GetActor().OnGround() || now.GetActor().OnGround();
    if ((!groundOnly || isOnGround) && (!airOnly || !isOnGround))
        ShowMessagesAndComplete();
}

void Comment_Tired::OnEnabled() { Listen(Player_Mounted::MountWillDetach, &Comment_Tired::OnMountWillDetach); }

void Comment_Tired::OnMountWillDetach(Player_Mounted& player)
{
    if (player.category == category)
        ShowMessagesAndComplete();
}

void Comment_TriggerEffect::OnEnabled()
{
    Listen(EffectTrigger::OnPlayerTriggerEffect, &Comment_TriggerEffect::OnPlayerTriggerEffect);
}

void Comment_TriggerEffect::OnPlayerTriggerEffect(Player&, EffectTrigger& effectTrigger)
{
    if (Accepts(effectCategory, effectTrigger.effectCategory))
        SpeakByChance(chance);
}

void Comment_GhostHaunt::OnEnabled()
{
    Listen(GhostBehaviour::GhostHaunt, [this](GhostBehaviour&) { SpeakByChance(chance); });
}

void Comment_LowGravity::OnEnabled()
{
    Listen(LowGravity::Activated, [this] { SpeakByChance(chance); });
}

void Comment_RestoreGravity::OnEnabled()
{
    Listen(LowGravity::Deactivated, [this] {
        if (Player::Instance())
            SpeakByChance(chance);
    });
}

} // namespace vantrel
