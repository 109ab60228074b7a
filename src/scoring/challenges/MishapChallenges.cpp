#include "scoring/challenges/MishapChallenges.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/physics/Collider2D.h"
#include "engine/system/Lists.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Snowball.h"
#include "player/Player_Tumble.h"
#include "player/contacts/Hazard.h"

namespace vantrel {

FIELDS(Challenge_Tumble)
FIELDS(Challenge_GetUp::GetUpRequirements, airOnly)
FIELDS(Challenge_GetUp, getUpRequirements)
FIELDS(Challenge_Piledrive::PiledriveRequirements, materials, insideCave)
FIELDS(Challenge_Piledrive, piledriveRequirements)
FIELDS(Challenge_TakeDamage::TakeDamageRequirements, previousPlayerCategories, playerCategories, piledrive)
FIELDS(Challenge_TakeDamage, takeDamageRequirements)
FIELDS(Challenge_HitHazard::HitHazardRequirements, hazardCategory, playerCategory, ignitionLevel, damageApplied,
       playerChanged, insideCave, chainInsideCave, chainWithoutDismount, performTrick, maxAttachmentCount,
       minFollowerCount)
FIELDS(Challenge_HitHazard, hitHazardRequirements)
FIELDS(Challenge_Freeze::FreezeRequirements, playerCategory, attachmentCategories, allowMountOrAttachment)
FIELDS(Challenge_Freeze, freezeRequirements)
FIELDS(Challenge_BreakSnowball::BreakRequirements, playerCategory)
FIELDS(Challenge_BreakSnowball, breakRequirements)
FIELDS(Challenge_Die)
FIELDS(Challenge_DiePiledrive)
FIELDS(Challenge_SecondChance)

void Challenge_Tumble::OnEnabled()
{
    Super::OnEnabled();
    CountOn(PlayerManager::PlayerAdded, [](Player& player, Player*) { return player.As<Player_Tumble>() != nullptr; });
}

void Challenge_GetUp::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player_Tumble::OnPlayerGetUp, [this](Player& previousPlayer, Player& player) {
        // The new body hasn't touched anything yet: whether the hero is on the ground only the old one knows.
        return !getUpRequirements.airOnly || (!previousPlayer.GetActor().OnGround() && !player.GetActor().OnGround());
    });
}

void Challenge_Piledrive::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::DamageTaken, [this](Player&, Player& player) {
        const auto& materials = piledriveRequirements.materials;
        auto* stuck = player.As<Player_Piledrive>();
        return stuck && (materials.empty() || Contains(materials, stuck->PiledriveMaterial())) &&
               (!piledriveRequirements.insideCave || IsInCave(player));
    });
}

void Challenge_TakeDamage::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::DamageTaken, [this](Player& previousPlayer, Player& player) {
        const TakeDamageRequirements& needed = takeDamageRequirements;
        return Accepts(needed.previousPlayerCategories, previousPlayer.category) &&
               Accepts(needed.playerCategories, player.category) &&
               (!needed.piledrive || player.As<Player_Piledrive>());
    });
}

void Challenge_HitHazard::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::HitHazard, &Challenge_HitHazard::OnHitHazard);
    if (hitHazardRequirements.chainWithoutDismount)
        Listen(Player::Dismounted, [this](Player&, Player&) { ResetCount(); });
}

void Challenge_HitHazard::OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo& info)
{
    const HitHazardRequirements& needed = hitHazardRequirements;
    if (Accepts(needed.hazardCategory, hazard.category) && CheckPlayerCategory(player, needed.playerCategory) &&
        player.IgnitionLevel() >= needed.ignitionLevel && (!needed.damageApplied || info.wasDamageDone) &&
        (!needed.playerChanged || Player::Instance() != &player) && (!needed.insideCave || IsInCave(hazard)) &&
        (!needed.performTrick || info.wasPerformingTrick) &&
        (needed.maxAttachmentCount == -1 || player.GetAttachmentCount() <= needed.maxAttachmentCount) &&
        info.oldFollowerCount >= needed.minFollowerCount)
        IncrementCount(hazard.count);
}

void Challenge_HitHazard::OnFixedStep()
{
    if (hitHazardRequirements.chainInsideCave && Count() > 0 && Player::Instance() && !IsInCave(*Player::Instance()))
        ResetCount();
}

void Challenge_Freeze::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player::Frozen, [this](Player& previousPlayer, Player& frozenPlayer) {
        bool isRightPlayer = CheckPlayerCategory(previousPlayer, freezeRequirements.playerCategory);
        bool hasRiders = CheckAttachmentCategories(frozenPlayer, freezeRequirements.attachmentCategories);
        return freezeRequirements.allowMountOrAttachment ? isRightPlayer || hasRiders : isRightPlayer && hasRiders;
    });
}

void Challenge_BreakSnowball::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Player_Snowball::BreakOnCollision,
            [this](Player_Snowball& player) { return CheckPlayerCategory(player, breakRequirements.playerCategory); });
}

void Challenge_Die::OnEnabled()
{
    Super::OnEnabled();
    CountOn(Mission::PlayerKilled, [] { return true; });
}

void Challenge_DiePiledrive::OnEnabled()
{
    Super::OnEnabled();
    CountOn(PlayerManager::PlayerAdded, [](Player& newPlayer, Player* oldPlayer) {
        return oldPlayer && oldPlayer->As<Player_Piledrive>() && newPlayer.IsCaught();
    });
}

void Challenge_SecondChance::OnEnabled()
{
    Super::OnEnabled();
    CountOn(ScreenEvents::SecondChanceUsed, [](Item_Booster&) { return true; });
}

} // namespace vantrel
