#include "scoring/challenges/MountChallenges.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "missions/Mission.h"
#include "player/Follower.h"
#include "player/Player_Mounted.h"
#include "player/contacts/InteractionTrigger.h"
#include "world/life/ReactiveProps.h"

namespace vantrel {

FIELDS(Challenge_Mount::MountRequirements, existingMountCategory, playerCategory, playerSubCategory, mode, airOnly,
       chain, playerBurning, mounteeBurning, countSpawnMount)
FIELDS(Challenge_Mount, mountRequirements)
FIELDS(Challenge_Transfer::TransferRequirements, playerCategories, airOnly)
FIELDS(Challenge_Transfer, transferRequirements)
FIELDS(Challenge_Taxi::TaxiRequirements, playerCategory, playerSubCategory, attachmentCategories, attachmentMode,
       allTogetherCount)
FIELDS(Challenge_Taxi, taxiRequirements)
FIELDS(Challenge_EveryMount::EveryMountRequirements, playerCategory)
FIELDS(Challenge_EveryMount, everyMountRequirements)
FIELDS(Challenge_Dismount::DismountRequirements, playerCategory, area)
FIELDS(Challenge_Dismount, dismountRequirements)
FIELDS(Challenge_BypassMount::BypassMountRequirements, playerCategory, mountCategory)
FIELDS(Challenge_BypassMount, bypassMountRequirements)
FIELDS(Challenge_BurnOnBypass::BurnRequirements, playerCategories, interactionCategories, burnCategory)
FIELDS(Challenge_BurnOnBypass, burnRequirements)
FIELDS(Challenge_Detach::DetachRequirements, playerCategory, attachmentCategory)
FIELDS(Challenge_Detach, detachRequirements)
FIELDS(Challenge_Follow::FollowRequirements, leaderCategory, followerCategories)
FIELDS(Challenge_Follow, followRequirements)

// A body that the hero has just taken hasn't touched anything yet: whether he is on the ground only the one before it
// knows, which keeps its state until it is used again.

static int CountAttachments(const Player& player, const std::string& category)
{
    int count = 0;
    player.ForEachAttachment(
        [&](const AttachNode& node) { count += node.GetAttachment()->attachmentCategory == category; });
    return count;
}

static bool Has(Challenge_Mount::Mode modes, Challenge_Mount::Mode mode) { return int(modes) & int(mode); }

void Challenge_Mount::OnEnabled()
{
    Super::OnEnabled();
    if (Has(mountRequirements.mode, Mode::Mount))
        Listen(Player::Mounted, &Challenge_Mount::OnMounted);
    Listen(Player::Dismounted, &Challenge_Mount::OnDismounted);
    Listen(Player::Landed, &Challenge_Mount::OnLanded);
    if (Has(mountRequirements.mode, Mode::Attach))
        CountOn(Player::AttachmentAdded,
                [this](Player& player, Attachment& attachment) { return FitsRider(player, attachment); });
    if (mountRequirements.countSpawnMount)
        Listen(Mission::PlayerSpawned, &Challenge_Mount::OnPlayerSpawned);
}

void Challenge_Mount::OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor* sourceActor, bool)
{
    if (FitsMount(previousPlayer, mountedPlayer, sourceActor)) {
        m_isMounted = true;
        IncrementCount();
    } else if (mountRequirements.chain) {
        ResetCount();
    }
}

bool Challenge_Mount::FitsMount(Player& previousPlayer, Player& mountedPlayer, const Actor* sourceActor) const
{
    const MountRequirements& needed = mountRequirements;
    const Actor& before = previousPlayer.GetActor();
    const Actor& now = mountedPlayer.GetActor();
    // Not CheckPlayerCategory, which refuses a hero who is caught: a second chance may put him on a mount.
    return Accepts(needed.existingMountCategory, previousPlayer.category) &&
           CheckPlayerCategory(mountedPlayer, needed.playerCategory) &&
           CheckPlayerSubCategory(mountedPlayer, needed.playerSubCategory) &&
           !(needed.airOnly && (now.OnGround() || before.OnGround())) &&
           (!needed.playerBurning || before.IsBurning() || now.IsBurning()) &&
           (!needed.mounteeBurning || (sourceActor && sourceActor->IsBurning())) &&
           (needed.countSpawnMount || HasRidden(1));
}

bool Challenge_Mount::FitsRider(Player& player, const Attachment& attachment) const
{
    const MountRequirements& needed = mountRequirements;
    auto isBurning = [](const InteractionTrigger* trigger) {
        return trigger && trigger->GetActor() && trigger->GetActor()->IsBurning();
    };
    return CheckPlayerCategory(player, needed.existingMountCategory) &&
           Accepts(needed.playerCategory, attachment.attachmentCategory) &&
           !(needed.airOnly && player.GetActor().OnGround()) &&
           (!needed.playerBurning || player.GetActor().IsBurning()) &&
           (!needed.mounteeBurning || isBurning(attachment.interactionTrigger));
}

void Challenge_Mount::OnPlayerSpawned(Player& player)
{
    const MountRequirements& needed = mountRequirements;
    if (!Has(needed.mode, Mode::Mount) || !needed.existingMountCategory.empty() || needed.airOnly ||
        needed.playerBurning || needed.mounteeBurning || !CheckPlayerCategory(player, needed.playerCategory))
        return;
    m_isMounted = true;
    IncrementCount();
}

void Challenge_Mount::OnDismounted(Player&, Player& player)
{
    m_isMounted = false;
    if (mountRequirements.chain && player.GetActor().OnGround())
        ResetCount();
}

void Challenge_Mount::OnLanded(Player&)
{
    if (mountRequirements.chain && !m_isMounted)
        ResetCount();
}

std::string Challenge_Transfer::FindFault() const
{
    if (int(transferRequirements.playerCategories.size()) < countRequirements.count)
        return Concat("playerCategories: expected one for each of the ", countRequirements.count, " to count, found ",
                      transferRequirements.playerCategories.size());
    return Super::FindFault();
}

void Challenge_Transfer::OnLoad()
{
    Super::OnLoad();
    m_isMounted = false;
}

void Challenge_Transfer::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::Mounted, &Challenge_Transfer::OnMounted);
    Listen(Player::Dismounted, &Challenge_Transfer::OnDismounted);
    Listen(Player::Landed, &Challenge_Transfer::OnLanded);
    Listen(Mission::PlayerSpawned, &Challenge_Transfer::OnPlayerSpawned);
}

bool Challenge_Transfer::IsNext(const Player& player) const
{
    const Categories& categories = transferRequirements.playerCategories;
    return Count() < int(categories.size()) && CheckPlayerCategory(player, categories[size_t(Count())]);
}

// What breaks the chain doesn't begin a new one.
void Challenge_Transfer::OnMounted(Player& previousPlayer, Player& mountedPlayer, Actor*, bool wasDamageDone)
{
    m_isMounted = true;
    bool isOnGround = previousPlayer.GetActor().OnGround() || mountedPlayer.GetActor().OnGround();
    if (wasDamageDone || (transferRequirements.airOnly && isOnGround) || !IsNext(mountedPlayer))
        ResetCount();
    else
        IncrementCount();
}

void Challenge_Transfer::OnDismounted(Player& previousPlayer, Player&)
{
    m_isMounted = false;
    if (previousPlayer.GetActor().OnGround())
        ResetCount();
}

void Challenge_Transfer::OnLanded(Player&)
{
    if (!m_isMounted)
        ResetCount();
}

void Challenge_Transfer::OnPlayerSpawned(Player& player)
{
    const Categories& categories = transferRequirements.playerCategories;
    if (categories.empty() || !CheckPlayerCategory(player, categories[0]))
        return;
    m_isMounted = true;
    IncrementCount();
}

void Challenge_Taxi::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::Mounted, &Challenge_Taxi::OnMounted);
    Listen(Player::AttachmentAdded, &Challenge_Taxi::OnAttachmentAdded);
    Listen(Mission::PlayerSpawned, &Challenge_Taxi::CheckBody);
}

void Challenge_Taxi::OnMounted(Player&, Player& mountedPlayer, Actor*, bool)
{
    if (mountedPlayer.category == taxiRequirements.playerCategory)
        OnChallengeIncrement.Raise(*this);
    CheckBody(mountedPlayer);
}

void Challenge_Taxi::OnAttachmentAdded(Player& player, Attachment& attachment)
{
    const std::string& category = attachment.attachmentCategory;
    if (!CheckPlayerCategory(player, taxiRequirements.playerCategory))
        return;
    if (taxiRequirements.attachmentMode == AttachmentMode::CountEachAttachment) {
        if (Contains(taxiRequirements.attachmentCategories, category))
            IncrementCount();
        return;
    }
    // Only the first rider of a kind is progress.
    if (CountAttachments(player, category) == 1)
        OnChallengeIncrement.Raise(*this);
    CheckBody(player);
}

void Challenge_Taxi::CheckBody(Player& player)
{
    const TaxiRequirements& needed = taxiRequirements;
    if (!CheckPlayerCategory(player, needed.playerCategory) ||
        !CheckPlayerSubCategory(player, needed.playerSubCategory))
        return;
    if (needed.attachmentMode == AttachmentMode::CountEachAttachment) {
        player.ForEachAttachment([&](const AttachNode& node) {
            if (Contains(needed.attachmentCategories, node.GetAttachment()->attachmentCategory))
                IncrementCount();
        });
    } else if (CheckAttachmentCategories(player, needed.attachmentCategories) &&
               player.GetAttachmentCount() >= needed.allTogetherCount) {
        IncrementCount();
    }
}

void Challenge_EveryMount::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::Mounted, &Challenge_EveryMount::OnMounted);
    Listen(Player::AttachmentAdded, &Challenge_EveryMount::OnAttachmentAdded);
}

void Challenge_EveryMount::OnMounted(Player&, Player& mountedPlayer, Actor*, bool)
{
    if (mountedPlayer.category == everyMountRequirements.playerCategory)
        OnChallengeIncrement.Raise(*this);
    CheckBody(mountedPlayer);
}

void Challenge_EveryMount::OnAttachmentAdded(Player& player, Attachment& attachment)
{
    // Only the first rider of a kind is progress.
    if (CountAttachments(player, attachment.attachmentCategory) == 1)
        OnChallengeIncrement.Raise(*this);
    CheckBody(player);
}

void Challenge_EveryMount::CheckBody(const Player& player)
{
    if (player.As<Player_Mounted>() && player.category == everyMountRequirements.playerCategory &&
        player.HasAttachment("penguin") && player.HasAttachment("yeti") && player.HasAttachment("eagle"))
        Complete();
}

void Challenge_Dismount::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::Mounted, [this](Player& previousPlayer, Player& mountedPlayer, Actor*, bool) {
        return HasLeft(previousPlayer, mountedPlayer);
    });
    CountOn(Player::Dismounted,
            [this](Player& previousPlayer, Player& player) { return HasLeft(previousPlayer, player); });
}

bool Challenge_Dismount::HasLeft(const Player& previousPlayer, const Player& player) const
{
    const std::string& category = dismountRequirements.playerCategory;
    return (category.empty() || (previousPlayer.category == category && player.category != category)) &&
           (dismountRequirements.area == Area::Any || IsInCave(player));
}

void Challenge_BypassMount::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::BypassedMount, [this](Player& player, InteractionTrigger& interaction) {
        return CheckPlayerCategory(player, bypassMountRequirements.playerCategory) &&
               Accepts(bypassMountRequirements.mountCategory, interaction.category);
    });
}

void Challenge_BurnOnBypass::OnEnabled()
{
    Super::OnEnabled();
    CountOn(BurnOnBypass::BurnedOnBypass,
            [this](Player& player, InteractionTrigger& interaction, const std::string& burnSourceCategory) {
                return Accepts(burnRequirements.playerCategories, player.category) &&
                       Accepts(burnRequirements.interactionCategories, interaction.category) &&
                       Accepts(burnRequirements.burnCategory, burnSourceCategory);
            });
}

void Challenge_Detach::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::AttachmentRemoved, [this](Player& player, Attachment& attachment) {
        return CheckPlayerCategory(player, detachRequirements.playerCategory) &&
               Accepts(detachRequirements.attachmentCategory, attachment.attachmentCategory);
    });
}

void Challenge_Follow::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::LeaderFollowed, [this](Player& leader) {
        const Player::FollowerList& followers = leader.Followers();
        return CheckPlayerCategory(leader, followRequirements.leaderCategory) &&
               std::equal(followers.begin(), followers.end(), followRequirements.followerCategories.begin(),
                          followRequirements.followerCategories.end(),
                          [](const Ref<Follower>& follower, const std::string& category) {
                              return follower && follower->followerCategory == category;
                          });
    });
}

} // namespace vantrel
