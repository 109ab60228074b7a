#include "scoring/comments/MishapComments.h"

#include "engine/content/Fields.h"
#include "player/PlayerManager.h"
#include "player/Player_Frozen.h"
#include "player/Player_Mounted.h"
#include "player/Player_Piledrive.h"
#include "player/Player_Tumble.h"
#include "player/contacts/Hazard.h"
#include "player/contacts/InteractionTrigger.h"
#include "world/life/ReactiveProps.h"

namespace vantrel {

FIELDS(Comment_Die, chance)
FIELDS(Comment_HitHazard, category, chance, skierOnly, minCount)
FIELDS(Comment_TakeDamage, previousPlayerCategories, playerCategories, piledrive, chance)
FIELDS(Comment_HardLanding, categories, minIgnitionLevel, chance)
FIELDS(Comment_Burn, categories, chance)
FIELDS(Comment_BurnOnBypass, playerCategories, interactionCategories, burnCategory, chance)
FIELDS(Comment_Freeze)

void Comment_Die::OnEnabled() { Listen(PlayerManager::PlayerAdded, &Comment_Die::OnPlayerAdded); }

void Comment_Die::OnPlayerAdded(Player& player, Player*)
{
    if (player.IsCaught())
        SpeakByChance(chance);
}

void Comment_HitHazard::OnEnabled()
{
    m_count = 0;
    Listen(Player::HitHazard, &Comment_HitHazard::OnHitHazard);
}

void Comment_HitHazard::OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo&)
{
    bool isSkier = !player.As<Player_Tumble>() && !player.As<Player_Mounted>() && !player.As<Player_Sleeping>();
    if (hazard.category != category || (skierOnly && !isSkier))
        return;
    m_count++;
    if (m_count > minCount)
        SpeakByChance(chance);
}

void Comment_TakeDamage::OnEnabled() { Listen(Player::DamageTaken, &Comment_TakeDamage::OnDamageTaken); }

void Comment_TakeDamage::OnDamageTaken(Player& before, Player& now)
{
    if (Accepts(previousPlayerCategories, before.category) && Accepts(playerCategories, now.category) &&
        (!piledrive || now.As<Player_Piledrive>()))
        SpeakByChance(chance);
}

void Comment_HardLanding::OnEnabled() { Listen(Player::LandedHard, &Comment_HardLanding::OnLandedHard); }

void Comment_HardLanding::OnLandedHard(Player& player)
{
    if (Accepts(categories, player.category) && player.IgnitionLevel() >= minIgnitionLevel)
        SpeakByChance(chance);
}

void Comment_Burn::OnEnabled() { Listen(Player::Burned, &Comment_Burn::OnBurned); }

void Comment_Burn::OnBurned(Player& player)
{
    if (Accepts(categories, player.category))
        SpeakByChance(chance);
}

void Comment_BurnOnBypass::OnEnabled()
{
    Listen(BurnOnBypass::BurnedOnBypass, &Comment_BurnOnBypass::OnBurnedOnBypass);
}

void Comment_BurnOnBypass::OnBurnedOnBypass(Player& player, InteractionTrigger& interaction,
                                            const std::string& burnSourceCategory)
{
    if (Accepts(playerCategories, player.category) && Accepts(interactionCategories, interaction.category) &&
        Accepts(burnCategory, burnSourceCategory))
        SpeakByChance(chance);
}

void Comment_Freeze::OnEnabled()
{
    Listen(Player::Frozen, [this](Player&, Player&) { ShowMessagesAndComplete(); });
}

} // namespace vantrel
