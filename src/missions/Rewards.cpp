#include "missions/Rewards.h"

#include "core/BundleManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Text.h"
#include "missions/Boosters.h"
#include "save/SaveGameManager.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/core/GUIModel.h"

namespace vantrel {

FIELDS(Reward, iconName, isPast)
FIELDS(Reward_Shown, model, bundles)
FIELDS(Reward_Coins, coins)
FIELDS(Reward_Tokens, tokens)
FIELDS(Reward_Booster, boosterItem, boosterCount)
FIELDS(Reward_Item, item)
FIELDS(Reward_Key, title, keyName, keyValue)
FIELDS(Reward_MaxCombo, maxCombo)

GUIModel* Reward_Shown::GetModel() const { return model; }

std::string Reward_Coins::AnalyticsDescription() const { return Concat("coins+", coins); }
void Reward_Coins::GiveToPlayer(const std::string& transactionId) { SaveGameManager::AddCoins(coins, transactionId); }

std::string Reward_Tokens::AnalyticsDescription() const { return Concat("tokens+", tokens); }
void Reward_Tokens::GiveToPlayer(const std::string& transactionId)
{
    SaveGameManager::AddTokens(tokens, transactionId);
}

std::string Reward_Booster::AnalyticsDescription() const { return Concat(boosterItem->Name(), "+", boosterCount); }
void Reward_Booster::GiveToPlayer(const std::string& transactionId)
{
    SaveGameManager::BuyItem(0, boosterItem->Name(), boosterCount, transactionId);
}

GUIModel* Reward_Item::GetModel() const { return item->model; }
std::vector<Ref<Bundle>> Reward_Item::Bundles() const { return item->previewBundles; }
std::string Reward_Item::AnalyticsDescription() const { return item->Name(); }
void Reward_Item::GiveToPlayer(const std::string& transactionId)
{
    SaveGameManager::BuyItem(0, item->Name(), 1, transactionId);
}
bool Reward_Item::IsNew() const { return !item->Unlocked(); }

std::string Reward_Key::AnalyticsDescription() const { return Concat(keyName, "=", keyValue); }
void Reward_Key::GiveToPlayer(const std::string&) { SaveGameManager::SetProperty(keyName, keyValue); }
bool Reward_Key::IsNew() const { return SaveGameManager::GetProperty(keyName) != keyValue; }

std::string Reward_MaxCombo::AnalyticsDescription() const { return Concat("maxcombo+", maxCombo); }
void Reward_MaxCombo::GiveToPlayer(const std::string&) { StuntManager::IncreaseMaxCombo(maxCombo); }
bool Reward_MaxCombo::IsNew() const { return StuntManager::IsBeyondMaxCombo(maxCombo); }

} // namespace vantrel
