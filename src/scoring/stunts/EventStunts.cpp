#include "scoring/stunts/EventStunts.h"

#include "engine/content/Fields.h"
#include "player/CollisionHandler.h"
#include "player/Player_Mounted.h"
#include "threats/CollectableChain.h"
#include "threats/Hazard.h"
#include "threats/InteractionTrigger.h"

namespace vantrel {

FIELDS(Stunt_Attach::AttachmentDescriptor, attachmentCategory, description, score)
FIELDS(Stunt_Attach, attachmentDescriptors)
FIELDS(Stunt_BreakLine::LineDescriptor, colliderCategory, mountDescriptors, defaultDescriptor)
FIELDS(Stunt_BreakLine, lineDescriptors)
FIELDS(Stunt_BypassMount::MountDescriptor, category, description, score)
FIELDS(Stunt_BypassMount, mountDescriptors)
FIELDS(Stunt_Collect::ChainScore, category, description, score)
FIELDS(Stunt_Collect, chainScores)
FIELDS(Stunt_Follow::FollowDescriptor, description, score)
FIELDS(Stunt_Follow::LeaderDescriptor, category, followDescriptors)
FIELDS(Stunt_Follow, leaderDescriptors)
FIELDS(Stunt_InteractionPass::InteractionDescriptor, category, description, score)
FIELDS(Stunt_InteractionPass, interactionDescriptors)
FIELDS(Stunt_Mount::MountScore, description, score)
FIELDS(Stunt_Mount::MountDescriptor, modelCategory, ground, groundTransfer, air, airTransfer)
FIELDS(Stunt_Mount, mountDescriptors)
FIELDS(Stunt_SmashHazard::MountDescriptor, category, description, score)
FIELDS(Stunt_SmashHazard::HazardDescriptor, hazardCategory, immunitiesOnly, mountDescriptors, defaultDescriptor)
FIELDS(Stunt_SmashHazard, hazardDescriptors)

namespace {

// Nothing that isn't described.
template <class T>
void Score(StuntManager& manager, const T* descriptor, bool ignited = false)
{
    if (descriptor)
        manager.AddScore(descriptor->score, descriptor->description, 1, ignited);
}

} // namespace

void Stunt_Attach::OnAttachmentAdded(Player&, Attachment& attachment)
{
    Score(*Manager,
          FindFirst(attachmentDescriptors, &AttachmentDescriptor::attachmentCategory, attachment.attachmentCategory));
}

void Stunt_BreakLine::OnAbortedCollision(Player& player, CollisionHandler& line)
{
    const LineDescriptor* found = FindFirst(lineDescriptors, &LineDescriptor::colliderCategory, line.category);
    if (!found)
        return;
    const MountDescriptor* mount =
        FindFirst(found->mountDescriptors, &MountDescriptor::modelCategory, player.ModelCategory());
    Score(*Manager, mount ? mount : &found->defaultDescriptor);
}

void Stunt_BypassMount::OnBypassedMount(Player&, InteractionTrigger& interaction)
{
    Score(*Manager, FindFirst(mountDescriptors, &MountDescriptor::category, interaction.category));
}

void Stunt_Collect::OnEnabled() { Listen(CollectableChain::ChainCollected, &Stunt_Collect::OnChainCollected); }

void Stunt_Collect::OnChainCollected(Player&, const std::string& collectableCategory, const std::string&)
{
    Score(*Manager, FindFirst(chainScores, &ChainScore::category, collectableCategory), true);
}

void Stunt_Follow::OnLateFrame()
{
    Ref<Player> leader = std::exchange(m_newLeader, nullptr);
    if (!leader)
        return;
    const LeaderDescriptor* found = FindFirst(leaderDescriptors, &LeaderDescriptor::category, leader->category);
    size_t count = leader->Followers().size();
    if (found && count > 0 && count <= found->followDescriptors.size())
        Score(*Manager, &found->followDescriptors[count - 1]);
}

void Stunt_InteractionPass::OnEnabled() { Listen(InteractionTrigger::Passed, &Stunt_InteractionPass::OnPassed); }

void Stunt_InteractionPass::OnPassed(InteractionTrigger& trigger, Player&)
{
    Score(*Manager, FindFirst(interactionDescriptors, &InteractionDescriptor::category, trigger.category));
}

void Stunt_Mount::OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor*, bool wasDamageDone)
{
    const MountDescriptor* mount =
        FindFirst(mountDescriptors, &MountDescriptor::modelCategory, mountedPlayer.ModelCategory());
    if (wasDamageDone || !mount)
        return;
    bool isOnGround = previousPlayer.GetActor().OnGround() || mountedPlayer.GetActor().OnGround();
    bool isTransfer = previousPlayer.As<Player_Mounted>();
    const MountScore& score = isOnGround ? (isTransfer ? mount->groundTransfer : mount->ground)
                                         : (isTransfer ? mount->airTransfer : mount->air);
    Score(*Manager, &score, mountedPlayer.IgnitionLevel() != Player::Level::None);
}

void Stunt_SmashHazard::OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo&)
{
    const HazardDescriptor* found = FindFirst(hazardDescriptors, &HazardDescriptor::hazardCategory, hazard.category);
    if (!found || !(found->immunitiesOnly ? player.IsImmuneToHazard(hazard) : player.IsInvulnerable()))
        return;
    const MountDescriptor* mount = FindFirst(found->mountDescriptors, &MountDescriptor::category, player.category);
    Score(*Manager, mount ? mount : &found->defaultDescriptor);
}

} // namespace vantrel
