#include "scoring/achievements/Statistics.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "missions/Boosters.h"
#include "missions/Mission.h"
#include "missions/Products.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "threats/Collectable.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/ElectricityTrigger.h"
#include "threats/obstacles/FXElectricityArc.h"

namespace vantrel {

FIELDS(OnlineStatistic_BoostersUsed)
FIELDS(OnlineStatistic_CoinsPurchased)
FIELDS(OnlineStatistic_CoinsCollectedInWorld)
FIELDS(OnlineStatistic_CoinsSpentOnItems)
FIELDS(OnlineStatistic_CollectableCollected, collectableCategory)
FIELDS(OnlineStatistic_EasterEggsCollected)
FIELDS(OnlineStatistic_Mount, category)
FIELDS(OnlineStatistic_TriggerEffect, effectCategory, playerCategory)
FIELDS(OnlineStatistic_Zap)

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
    ListenForLife(ScreenEvents::MapEasterEggCollected, &OnlineStatistic_EasterEggsCollected::OnCollected);
}
void OnlineStatistic_EasterEggsCollected::DoUnload()
{
    Unlisten(Collectable_EasterEgg::EasterEggCollected, &OnlineStatistic_EasterEggsCollected::OnCollected);
    Unlisten(ScreenEvents::MapEasterEggCollected, &OnlineStatistic_EasterEggsCollected::OnCollected);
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

void OnlineStatistic_TriggerEffect::DoLoad()
{
    ListenForLife(EffectTrigger::OnPlayerTriggerEffect, &OnlineStatistic_TriggerEffect::OnTriggered);
    ListenForLife(MultiEffectTrigger::PlayerTriggeredMultiEffect, &OnlineStatistic_TriggerEffect::OnMultiTriggered);
}
void OnlineStatistic_TriggerEffect::DoUnload()
{
    Unlisten(EffectTrigger::OnPlayerTriggerEffect, &OnlineStatistic_TriggerEffect::OnTriggered);
    Unlisten(MultiEffectTrigger::PlayerTriggeredMultiEffect, &OnlineStatistic_TriggerEffect::OnMultiTriggered);
}
void OnlineStatistic_TriggerEffect::OnTriggered(Player& player, EffectTrigger& trigger)
{
    Count(player, trigger.effectCategory);
}
void OnlineStatistic_TriggerEffect::OnMultiTriggered(Player& player, MultiEffectTrigger& trigger)
{
    Count(player, trigger.category);
}
void OnlineStatistic_TriggerEffect::Count(const Player& player, const std::string& category)
{
    if ((effectCategory.empty() || effectCategory == category) &&
        (playerCategory.empty() || playerCategory == player.category))
        HandleIncremented(1);
}

void OnlineStatistic_Zap::DoLoad()
{
    m_prevTrigger = nullptr;
    ListenForLife(FXElectricityArc::PlayerZapBegin, &OnlineStatistic_Zap::OnZapBegin);
    ListenForLife(ElectricityTrigger::Disabled, &OnlineStatistic_Zap::OnTriggerDisabled);
}
void OnlineStatistic_Zap::DoUnload()
{
    Unlisten(FXElectricityArc::PlayerZapBegin, &OnlineStatistic_Zap::OnZapBegin);
    Unlisten(ElectricityTrigger::Disabled, &OnlineStatistic_Zap::OnTriggerDisabled);
}
void OnlineStatistic_Zap::OnZapBegin(Player&, ElectricityTrigger* trigger)
{
    if (m_prevTrigger && m_prevTrigger == trigger)
        return;
    m_prevTrigger = trigger;
    HandleIncremented(1);
}
void OnlineStatistic_Zap::OnTriggerDisabled(ElectricityTrigger& trigger)
{
    if (m_prevTrigger == &trigger)
        m_prevTrigger = nullptr;
}

} // namespace vantrel
