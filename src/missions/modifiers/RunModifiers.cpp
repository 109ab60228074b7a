#include "missions/modifiers/RunModifiers.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "missions/Mission.h"
#include "player/PlayerManager.h"
#include "player/contacts/Hazard.h"
#include "scoring/stunts/Stunts.h"

namespace vantrel {

FIELDS(Modifier_PlayerHitHazardCoins, coinsPerHazardHit, hazardCategories, effect)
FIELDS(Modifier_PlayerTrickCoins, coinsPerTrick, effect)
FIELDS(Modifier_PlayerTrickMultiplier, trickScoreMultiplier)
FIELDS(Modifier_Mount, playerAssetRef, startIgnited)

static void GiveCoins(const Player& player, int coins, const Ref<Object>& effect)
{
    if (Mission::Instance())
        Mission::Instance()->AddCoins(coins);
    Pool::Spawn(effect.Get(), player.GetTransform().WorldPosition(), player.GetTransform().WorldRotation());
}

bool Modifier_PlayerHitHazardCoins::CheckCategory(const std::string& category,
                                                  const std::vector<std::string>& inCategories)
{
    return Contains(inCategories, category);
}

void Modifier_PlayerHitHazardCoins::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::HitHazard, &Modifier_PlayerHitHazardCoins::OnHitHazard);
}

void Modifier_PlayerHitHazardCoins::OnHitHazard(Player& player, Hazard& hazard, const Player::HitHazardInfo&)
{
    if (ShouldModifyPlayer(player) && CheckCategory(hazard.category, hazardCategories))
        GiveCoins(player, coinsPerHazardHit, effect);
}

void Modifier_PlayerTrickCoins::OnEnabled()
{
    Super::OnEnabled();
    Listen(Player::TrickFinished, &Modifier_PlayerTrickCoins::OnTrickFinished);
}

void Modifier_PlayerTrickCoins::OnTrickFinished(Player& player, const Player::Trick&, bool success)
{
    if (success && ShouldModifyPlayer(player))
        GiveCoins(player, coinsPerTrick, effect);
}

void Modifier_PlayerTrickMultiplier::OnEnabled()
{
    Super::OnEnabled();
    if (Stunt_Trick::Instance())
        Stunt_Trick::Instance()->scoreMultiplier.multiplyCallback.Add(
            this, &Modifier_PlayerTrickMultiplier::ModifyTrickScore);
}

// At the end of the game the stunt may have gone first.
void Modifier_PlayerTrickMultiplier::OnDisabled()
{
    Super::OnDisabled();
    if (Stunt_Trick::Instance())
        Stunt_Trick::Instance()->scoreMultiplier.multiplyCallback.Remove(
            this, &Modifier_PlayerTrickMultiplier::ModifyTrickScore);
}

void Modifier_Mount::OnEnabled()
{
    m_playerReferenceAsset = AssetManager::LoadAssetAsync<PlayerReference>(
        playerAssetRef, Asset::LoadedCallback(this, &Modifier_Mount::OnPlayerReferenceAssetLoaded));
}

void Modifier_Mount::OnPlayerReferenceAssetLoaded(Asset* asset)
{
    Ref<Player> player = PlayerManager::LivingPlayer();
    if (!asset || !asset->IsLoaded() || !player)
        return;
    const Transform& place = player->GetTransform();
    player->Mount(asset->Prefab->playerPrefab, place.WorldPosition(), place.WorldRotation(), startIgnited, {}, nullptr,
                  true);
}

void Modifier_Mount::OnDisabled()
{
    AssetManager::ReleaseAsset(std::exchange(m_playerReferenceAsset, nullptr),
                               Asset::LoadedCallback(this, &Modifier_Mount::OnPlayerReferenceAssetLoaded));
}

} // namespace vantrel
