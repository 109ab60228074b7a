#include "missions/Products.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Meanwhile.h"
#include "missions/Boosters.h"
#include "save/SaveGameManager.h"
#include "ui/core/NotificationManager.h"

namespace vantrel {

FIELDS(Item_Product)
FIELDS(Item_ConsumableProduct)
FIELDS(Item_NonConsumableProduct)
FIELDS(Item_CoinPack, coinCount)
FIELDS(Item_TokenPack, tokenCount)
FIELDS(Item_CoinDoubler)
FIELDS(Item_Collection, items, promoImageName, promoImageIndex, promoDescription, promoNotificationDayOffset)

void Item_NonConsumableProduct::OnPurchase(const std::string& transactionId)
{
    SaveGameManager::BuyItem(0, Name(), 1, transactionId);
    SaveGameManager::Save();
}

std::string Item_CoinPack::Description() const
{
    return GUIUtils::GetTermTranslation(description, Language::Number(coinCount));
}

void Item_CoinPack::OnPurchase(const std::string& transactionId)
{
    SaveGameManager::AddCoins(coinCount, transactionId);
    SaveGameManager::Save();
    CoinsPurchased.Raise(coinCount);
}

std::string Item_TokenPack::Description() const
{
    return GUIUtils::GetTermTranslation(description, Language::Number(tokenCount));
}

void Item_TokenPack::OnPurchase(const std::string& transactionId)
{
    SaveGameManager::AddTokens(tokenCount, transactionId);
    SaveGameManager::Save();
}

// Listens, too, as the doubler may also come from the shop or in a present.
void Item_CoinDoubler::Init()
{
    UpdateMultiplier();
    ListenForLife(SaveGameManager::ItemBought, &Item_CoinDoubler::OnItemBought);
}

void Item_CoinDoubler::OnPurchase(const std::string& transactionId)
{
    Super::OnPurchase(transactionId);
    UpdateMultiplier();
}

bool Item_Collection::Unlocked() const
{
    if (Count() > 0)
        return true;
    // An item's own test may lead back here.
    if (m_isCheckingItemUnlocks)
        return false;
    Meanwhile checking(m_isCheckingItemUnlocks, true);
    return CountUnlockedItems() == int(items.size());
}

int Item_Collection::CountUnlockedItems() const
{
    return int(std::count_if(items.begin(), items.end(), [](const Ref<Item>& item) { return item->Unlocked(); }));
}

void Item_Collection::Init()
{
    constexpr std::string_view prefix = "Item_Collection_";
    std::string key = Name();
    if (key.starts_with(prefix))
        key.erase(0, prefix.size());
    std::transform(key.begin(), key.end(), key.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    m_promoNotificationId = "promo-" + key;
    m_promoSeenKey = "promo_viewed_" + key;
    CanBePurchased = cost > 0;
    ValidateItemCollections();
}

void Item_Collection::OnPurchase(const std::string& transactionId)
{
    NotificationManager::ClearNotification(m_promoNotificationId);
    Super::OnPurchase(transactionId);
}

bool Item_Collection::PromoSeen() const { return SaveGameManager::GetProperty(m_promoSeenKey) == 1; }
void Item_Collection::SetPromoSeen(bool seen) { SaveGameManager::SetProperty(m_promoSeenKey, seen ? 1 : 0); }

void Item_Collection::ValidateItemCollections() const
{
    for (const Ref<Item>& item : items)
        if (!item->As<Item_Booster>() && !item->collections.empty() && !Contains(item->collections, this))
            Log::Error("Item doesn't link back to this collection: ", Name(), ", ", item->Name());
}

} // namespace vantrel
