#include "scoring/stunts/EventStunts.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "missions/Mission.h"
#include "player/Player_Mounted.h"
#include "player/Player_Snowball.h"
#include "player/contacts/AvalancheDestroyable.h"
#include "player/contacts/CollisionHandler.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/models/ModelDressing.h"
#include "presentation/models/ModelRenderer.h"
#include "threats/CollectableChain.h"
#include "threats/obstacles/DoorTrigger.h"
#include "threats/obstacles/EffectTrigger.h"

namespace vantrel {

FIELDS(Stunt_Attach::AttachmentDescriptor, attachmentCategory, description, score)
FIELDS(Stunt_Attach, attachmentDescriptors)
FIELDS(Stunt_BreakLine::LineDescriptor, colliderCategory, mountDescriptors, defaultDescriptor)
FIELDS(Stunt_BreakLine, lineDescriptors)
FIELDS(Stunt_BreakSnowball::SnowballDescriptor, category, description, score)
FIELDS(Stunt_BreakSnowball, snowballDescriptors)
FIELDS(Stunt_BypassMount::MountDescriptor, category, description, score)
FIELDS(Stunt_BypassMount, mountDescriptors)
FIELDS(Stunt_Collect::ChainScore, category, description, score)
FIELDS(Stunt_Collect, chainScores)
FIELDS(Stunt_Follow::FollowDescriptor, description, score)
FIELDS(Stunt_Follow::MakeupDescriptor, variant, description, score)
FIELDS(Stunt_Follow::LeaderDescriptor, category, makeupDescriptors, followDescriptors)
FIELDS(Stunt_Follow, leaderDescriptors)
FIELDS(Stunt_InteractionPass::InteractionDescriptor, category, description, score)
FIELDS(Stunt_InteractionPass, interactionDescriptors)
FIELDS(Stunt_Mount::MountScore, description, score)
FIELDS(Stunt_Mount::MountDescriptor, modelCategory, ground, groundTransfer, air, airTransfer)
FIELDS(Stunt_Mount, mountDescriptors)
FIELDS(Stunt_PassThroughDoor::MountDescriptor, modelCategory, description, score, destroy)
FIELDS(Stunt_PassThroughDoor, mountDescriptors)
FIELDS(Stunt_SmashHazard::MountDescriptor, category, description, score)
FIELDS(Stunt_SmashHazard::HazardDescriptor, hazardCategory, immunitiesOnly, mountDescriptors, defaultDescriptor)
FIELDS(Stunt_SmashHazard, hazardDescriptors)
FIELDS(Stunt_TrickShot, points, description, ignitionLevel)
FIELDS(Stunt_TriggerEffect::TriggerDescriptor, category, description, score)
FIELDS(Stunt_TriggerEffect, triggerDescriptors)

namespace {

// What has no descriptor scores nothing.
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

void Stunt_BreakSnowball::OnEnabled() { Listen(Player_Snowball::BreakOnCollision, &Stunt_BreakSnowball::OnBreak); }

void Stunt_BreakSnowball::OnBreak(Player_Snowball& player)
{
    Score(*Manager, FindFirst(snowballDescriptors, &SnowballDescriptor::category, player.category));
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
    if (Ref<Player> leader = std::exchange(m_newLeader, nullptr))
        CheckLeader(*leader);
}

void Stunt_Follow::CheckLeader(const Player& leader)
{
    const LeaderDescriptor* found = FindFirst(leaderDescriptors, &LeaderDescriptor::category, leader.category);
    size_t count = leader.Followers().size();
    if (!found || count == 0)
        return;
    const ModelMesh* mesh = leader.model ? leader.model->Mesh() : nullptr;
    const ModelMakeup* makeup = mesh ? mesh->GetComponentInChildren<ModelMakeup>() : nullptr;
    if (makeup && !found->makeupDescriptors.empty()) {
        const std::string& variant = makeup->CurrentVariantName();
        Log::Info("Checking makeup: ", variant);
        if (auto* special = FindFirst(found->makeupDescriptors, &MakeupDescriptor::variant, variant)) {
            Score(*Manager, special);
            return;
        }
    }
    if (count <= found->followDescriptors.size())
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

void Stunt_PassThroughDoor::OnEnabled()
{
    Listen(DoorTrigger::OnPlayerOpenDoor, &Stunt_PassThroughDoor::OnPlayerOpenDoor);
}

void Stunt_PassThroughDoor::OnPlayerOpenDoor(Player& player, DoorTrigger& door)
{
    // Those who start in a house go through its door anyway.
    if (!Mission::Instance() || Mission::Instance()->CurrentDistance() < 10)
        return;
    const MountDescriptor* mount = FindFirst(mountDescriptors, &MountDescriptor::modelCategory, player.ModelCategory());
    if (!mount)
        return;
    OnPassThroughDoor.Raise(player, *mount);
    Score(*Manager, mount);
    if (mount->destroy && door.ownerDestroyable)
        door.ownerDestroyable->Destroy(&player);
}

void Stunt_SmashHazard::OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo& info)
{
    const HazardDescriptor* found = FindFirst(hazardDescriptors, &HazardDescriptor::hazardCategory, hazard.category);
    if (!found || !(found->immunitiesOnly ? player.IsImmuneToHazard(hazard) : info.wasInvulnerable))
        return;
    const MountDescriptor* mount = FindFirst(found->mountDescriptors, &MountDescriptor::category, player.category);
    Score(*Manager, mount ? mount : &found->defaultDescriptor);
}

void Stunt_TrickShot::OnEnabled() { Listen(ScreenEvents::TrickShotTaken, &Stunt_TrickShot::OnTrickShotTaken); }

void Stunt_TrickShot::OnTrickShotTaken()
{
    if (Player::Instance() && ignitionLevel != Player::Level::None)
        Player::Instance()->Ignite(ignitionLevel);
    Manager->AddScore(points, description, 1, true);
}

void Stunt_TriggerEffect::OnEnabled()
{
    Listen(EffectTrigger::OnPlayerTriggerEffect, &Stunt_TriggerEffect::OnPlayerTriggerEffect);
}

void Stunt_TriggerEffect::OnPlayerTriggerEffect(Player&, EffectTrigger& trigger)
{
    for (const TriggerDescriptor& descriptor : triggerDescriptors)
        if (descriptor.category == trigger.effectCategory)
            Score(*Manager, &descriptor);
}

} // namespace vantrel
