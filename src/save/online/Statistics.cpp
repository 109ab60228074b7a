#include "save/online/Statistics.h"

#include "engine/content/Fields.h"
#include "missions/Boosters.h"
#include "missions/Mission.h"
#include "missions/Products.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "threats/Collectable.h"

namespace vantrel {

FIELDS(OnlineStatistic_BoostersUsed)
FIELDS(OnlineStatistic_CoinsPurchased)
FIELDS(OnlineStatistic_CoinsCollectedInWorld)
FIELDS(OnlineStatistic_CoinsSpentOnItems)
FIELDS(OnlineStatistic_CollectableCollected, collectableCategory)
FIELDS(OnlineStatistic_EasterEggsCollected)
FIELDS(OnlineStatistic_Mount, category)

void OnlineStatistic_BoostersUsed::DoLoad()
{
    ListenForLife(Item_Booster::Used, &OnlineStatistic_BoostersUsed::OnUsed);
}
void OnlineStatistic_BoostersUsed::DoUnload() { Unlisten(Item_Booster::Used, &OnlineStatistic_BoostersUsed::OnUsed); }

void OnlineStatistic_CoinsPurchased::DoLoad()
{
    ListenForLife(Item_CoinPack::CoinsPurchased, &OnlineStatistic_CoinsPurchased::HandleIncremented);
}
void OnlineStatistic_CoinsPurchased::DoUnload()
{
    Unlisten(Item_CoinPack::CoinsPurchased, &OnlineStatistic_CoinsPurchased::HandleIncremented);
}

void OnlineStatistic_CoinsCollectedInWorld::DoLoad()
{
    ListenForLife(Mission::CoinsCommitted, &OnlineStatistic_CoinsCollectedInWorld::HandleIncremented);
}
void OnlineStatistic_CoinsCollectedInWorld::DoUnload()
{
    Unlisten(Mission::CoinsCommitted, &OnlineStatistic_CoinsCollectedInWorld::HandleIncremented);
}

void OnlineStatistic_CoinsSpentOnItems::DoLoad()
{
    ListenForLife(SaveGameManager::ItemBought, &OnlineStatistic_CoinsSpentOnItems::OnItemBought);
}
void OnlineStatistic_CoinsSpentOnItems::DoUnload()
{
    Unlisten(SaveGameManager::ItemBought, &OnlineStatistic_CoinsSpentOnItems::OnItemBought);
}

void OnlineStatistic_CollectableCollected::DoLoad()
{
    ListenForLife(Collectable::OnPlayerCollect, &OnlineStatistic_CollectableCollected::OnCollected);
}
void OnlineStatistic_CollectableCollected::DoUnload()
{
    Unlisten(Collectable::OnPlayerCollect, &OnlineStatistic_CollectableCollected::OnCollected);
}
void OnlineStatistic_CollectableCollected::OnCollected(Player&, Collectable& collectable)
{
    if (collectable.category == collectableCategory)
        HandleIncremented(1);
}

void OnlineStatistic_EasterEggsCollected::DoLoad()
{
    ListenForLife(Collectable_EasterEgg::EasterEggCollected, &OnlineStatistic_EasterEggsCollected::OnCollected);
}
void OnlineStatistic_EasterEggsCollected::DoUnload()
{
    Unlisten(Collectable_EasterEgg::EasterEggCollected, &OnlineStatistic_EasterEggsCollected::OnCollected);
}

void OnlineStatistic_Mount::DoLoad()
{
    ListenForLife(Mission::PlayerSpawned, &OnlineStatistic_Mount::OnSpawned);
    ListenForLife(Player::Mounted, &OnlineStatistic_Mount::OnMounted);
}
void OnlineStatistic_Mount::DoUnload()
{
    Unlisten(Mission::PlayerSpawned, &OnlineStatistic_Mount::OnSpawned);
    Unlisten(Player::Mounted, &OnlineStatistic_Mount::OnMounted);
}
void OnlineStatistic_Mount::OnSpawned(Player& player)
{
    if (player.category == category)
        HandleIncremented(1);
}
void OnlineStatistic_Mount::OnMounted(Player&, Player& mountedPlayer, Actor*, bool) { OnSpawned(mountedPlayer); }

} // namespace vantrel
