#include "scoring/challenges/StuntChallenges.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/Player_Frozen.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Tumble.h"
#include "player/contacts/CollisionHandler.h"
#include "scoring/stunts/Stunts.h"
#include "threats/Threat.h"
#include "world/life/GhostBehaviour.h"

namespace vantrel {

FIELDS(Challenge_Jump::JumpRequirements, playerCategory)
FIELDS(Challenge_Jump, jumpRequirements)
FIELDS(Challenge_Backflip::BackflipRequirements, playerCategory, consecutiveCount, insideCave, consecutiveTrickCount,
       trickDirectionMask, ignitionLevel, physicsMaterial, jumpSurfaceCategory, landSurfaceCategory, maxDistance)
FIELDS(Challenge_Backflip, backflipRequirements, countMultipleBackflipsPerLand)
FIELDS(Challenge_Trick::TrickRequirements, playerCategory, attachmentCategories, directionMask, consecutiveCount)
FIELDS(Challenge_Trick, trickRequirements)
FIELDS(Challenge_Burn::BurnRequirements, playerCategories, chain, breakChainOnGroundTime)
FIELDS(Challenge_Burn, burnRequirements)
FIELDS(Challenge_Ignite::IgniteRequirements, playerCategory, ignitionLevel, airOnly)
FIELDS(Challenge_Ignite, igniteRequirements)
FIELDS(Challenge_IgniteFromGlide::IgniteFromGlideRequirements, playerCategory, ignitionLevel)
FIELDS(Challenge_IgniteFromGlide, igniteFromGlideRequirements)
FIELDS(Challenge_RideAvalanche::RideAvalancheRequirements, playerCategory, threatCategory)
FIELDS(Challenge_RideAvalanche, rideAvalancheRequirements)
FIELDS(Challenge_Photo::PhotoRequirements, photoType, playerCategory, attachmentCategories, isBurning, isUpsideDown,
       isPerformingTrick, nearGhostCount)
FIELDS(Challenge_Photo, photoRequirements)

// The local player, if it was his body that jumped.
static Player* FindJumper(const Actor& actor)
{
    Ref<Player> player = Player::Instance();
    return player && &player->GetActor() == &actor ? player.Get() : nullptr;
}

static bool Includes(Player::TrickDirectionMask mask, Player::TrickDirection direction)
{
    return int(mask) & (1 << int(direction));
}

static std::string CategoryOf(const CollisionHandler* surface) { return surface ? surface->category : std::string(); }

void Challenge_Jump::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Actor::ActorJumped, [this](Actor& actor) {
        const Player* player = FindJumper(actor);
        return player && !player->As<Player_Tumble>() && !player->As<Player_Piledrive>() &&
               !player->As<Player_Frozen>() && CheckPlayerCategory(*player, jumpRequirements.playerCategory);
    });
}

std::string Challenge_Backflip::Description() const
{
    int trickCount = backflipRequirements.consecutiveTrickCount;
    return trickCount < 2 ? Super::Description() : DescribeWith(trickCount);
}

void Challenge_Backflip::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::LeftGround, &Challenge_Backflip::OnLeftGround);
    Listen(Player::TrickFinished, &Challenge_Backflip::OnTrickFinished);
    Listen(Stunt_Backflip::OnBackflipLanded, &Challenge_Backflip::OnBackflipLanded);
}

void Challenge_Backflip::OnLeftGround(Player& player)
{
    m_consecutiveTrickCount = 0;
    m_previousColliderCategory = CategoryOf(player.GetActor().LastGroundContactCollisionHandler());
}

void Challenge_Backflip::OnTrickFinished(Player& player, const Player::Trick& trick, bool success)
{
    if (success && CheckPlayerCategory(player, backflipRequirements.playerCategory) &&
        Includes(backflipRequirements.trickDirectionMask, trick.direction))
        m_consecutiveTrickCount++;
}

void Challenge_Backflip::OnBackflipLanded(int consecutiveCount, const std::string& category)
{
    const BackflipRequirements& needed = backflipRequirements;
    Ref<Player> player = Player::Instance();
    if (!player || consecutiveCount < needed.consecutiveCount || !Accepts(needed.playerCategory, category) ||
        (needed.insideCave && !IsInCave(*player)) || m_consecutiveTrickCount < needed.consecutiveTrickCount ||
        player->IgnitionLevel() < needed.ignitionLevel)
        return;
    const Actor& actor = player->GetActor();
    if ((needed.physicsMaterial && actor.LastGroundContactMaterial() != needed.physicsMaterial) ||
        !Accepts(needed.jumpSurfaceCategory, m_previousColliderCategory) ||
        !Accepts(needed.landSurfaceCategory, CategoryOf(actor.LastGroundContactCollisionHandler())))
        return;
    if (needed.maxDistance >= 0 &&
        !(Mission::Instance() && float(Mission::Instance()->CurrentDistance()) < needed.maxDistance))
        return;
    if (!countMultipleBackflipsPerLand)
        consecutiveCount = 1;
    else if (needed.consecutiveTrickCount > 0)
        consecutiveCount /= needed.consecutiveTrickCount;
    IncrementCount(consecutiveCount);
}

void Challenge_Trick::OnEnabled()
{
    Super::OnEnabled();
    m_consecutiveCount = m_bestConsecutiveCount = 0;
    Listen(Player::LeftGround, &Challenge_Trick::OnLeftGround);
    Listen(Player::TrickFinished, &Challenge_Trick::OnTrickFinished);
}

void Challenge_Trick::OnTrickFinished(Player& player, const Player::Trick& trick, bool success)
{
    const TrickRequirements& needed = trickRequirements;
    if (!success || !CheckPlayerCategory(player, needed.playerCategory) ||
        !Includes(needed.directionMask, trick.direction) ||
        !CheckAttachmentCategories(player, needed.attachmentCategories))
        return;
    m_bestConsecutiveCount = std::max(m_bestConsecutiveCount, ++m_consecutiveCount);
    if (m_consecutiveCount < needed.consecutiveCount)
        return;
    m_bestConsecutiveCount = 0;
    IncrementCount(std::exchange(m_consecutiveCount, 0));
}

std::string Challenge_Trick::Description() const
{
    int count = trickRequirements.consecutiveCount;
    return count < 2 ? Super::Description() : DescribeWith(count);
}

float Challenge_Trick::CompletionRatio() const
{
    float ratio = Super::CompletionRatio();
    return Count() > 1 ? ratio : std::max(ratio, float(m_consecutiveCount) / float(trickRequirements.consecutiveCount));
}

float Challenge_Trick::BestCompletionRatio() const
{
    float ratio = Super::BestCompletionRatio();
    return BestCount() > 1 ? ratio
                           : std::max(ratio, float(m_bestConsecutiveCount) / float(trickRequirements.consecutiveCount));
}

std::string Challenge_Trick::FindFault() const
{
    std::string fault = FaultOfTarget("consecutiveCount", trickRequirements.consecutiveCount);
    return fault.empty() ? Super::FindFault() : fault;
}

void Challenge_Burn::OnEnabled()
{
    Super::OnEnabled();
    m_hasRecentlyLanded = false;
    Listen(Player::Burned, &Challenge_Burn::OnBurned);
    Listen(Player::Landed, &Challenge_Burn::OnLanded);
}

void Challenge_Burn::OnBurned(Player& player)
{
    if (!Accepts(burnRequirements.playerCategories, player.category))
        return;
    m_hasRecentlyLanded = false;
    IncrementCount();
}

void Challenge_Burn::OnLanded(Player&)
{
    m_hasRecentlyLanded = true;
    m_landedTime = Time::Now();
}

void Challenge_Burn::OnFixedStep()
{
    if (burnRequirements.chain && m_hasRecentlyLanded &&
        Time::Now() >= m_landedTime + burnRequirements.breakChainOnGroundTime)
        ResetCount();
}

void Challenge_Ignite::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::Ignited, [this](Player& player, Player::Level) { return IsIgnited(player); });
    if (igniteRequirements.airOnly)
        CountOn(Actor::ActorJumped, [this](Actor& actor) {
            Player* player = FindJumper(actor);
            return player && IsIgnited(*player);
        });
}

bool Challenge_Ignite::IsIgnited(Player& player) const
{
    return player.IgnitionLevel() >= igniteRequirements.ignitionLevel &&
           CheckPlayerCategory(player, igniteRequirements.playerCategory) &&
           !(igniteRequirements.airOnly && player.GetActor().OnGround());
}

void Challenge_IgniteFromGlide::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Stunt_Glide::Ignited, [this](Player& player, Player::Level level) {
        return level >= igniteFromGlideRequirements.ignitionLevel &&
               CheckPlayerCategory(player, igniteFromGlideRequirements.playerCategory);
    });
}

void Challenge_RideAvalanche::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Stunt_NarrowEscape::RideAvalanche, [this](Player& player) {
        const RideAvalancheRequirements& needed = rideAvalancheRequirements;
        return CheckPlayerCategory(player, needed.playerCategory) &&
               (needed.threatCategory.empty() ||
                (Threat::Instance() && Threat::Instance()->category == needed.threatCategory));
    });
}

void Challenge_Photo::OnEnabled()
{
    Super::OnEnabled();
    CountOn(ScreenEvents::RidePhotoTaken, [this](int, bool isAutomatic) {
        PhotoType other = isAutomatic ? PhotoType::Manual : PhotoType::Automatic;
        return photoRequirements.photoType != other && Player::Instance() && IsRightMoment(*Player::Instance());
    });
}

bool Challenge_Photo::IsRightMoment(Player& player) const
{
    const PhotoRequirements& needed = photoRequirements;
    // 0..360
    float angle = player.GetTransform().WorldRotation().EulerAngles().z;
    return (!needed.isBurning || player.GetActor().IsBurning()) &&
           (!needed.isUpsideDown || (angle > 135 && angle < 225)) &&
           (!needed.isPerformingTrick || player.IsPerformingTrick()) &&
           int(GhostBehaviour::Instances().size()) >= needed.nearGhostCount &&
           CheckPlayerCategory(player, needed.playerCategory) &&
           CheckAttachmentCategories(player, needed.attachmentCategories);
}

} // namespace vantrel
