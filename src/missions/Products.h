// Items whose content is granted: purses of coins and tokens, the coin doubler, collections. A grant stands in the save
// game's ledger under its transaction, so that none counts twice.
#pragma once

#include "missions/Item.h"

namespace vantrel {

class Item_Product : public Item {
    COMPONENT(Item_Product, Item)
public:
    // Whether it is offered. Only collections are, for coins, as nobody here takes money.
    bool CanBePurchased = false;

    bool Unlocked() const override { return Count() > 0; }
    bool IsGiftable() const override { return false; }
    // Grants the content.
    virtual void OnPurchase(const std::string& transactionId) = 0;
};

class Item_ConsumableProduct : public Item_Product {
    COMPONENT(Item_ConsumableProduct, Item_Product)
public:
    bool Unlocked() const override { return true; }
    bool Purchasable() const override { return true; }
};

class Item_NonConsumableProduct : public Item_Product {
    COMPONENT(Item_NonConsumableProduct, Item_Product)
public:
    bool AllowRestoreTransactions() const override { return true; }
    void OnPurchase(const std::string& transactionId) override;
};

class Item_CoinPack : public Item_ConsumableProduct {
    COMPONENT(Item_CoinPack, Item_ConsumableProduct)
public:
    int coinCount = 10000;

    // Raised also when the ledger has refused the grant as a repeated one.
    static inline StaticEvent<int> CoinsPurchased;

    int CoinCount() const { return coinCount; }
    std::string Description() const override;
    void OnPurchase(const std::string& transactionId) override;
};

class Item_TokenPack : public Item_ConsumableProduct {
    COMPONENT(Item_TokenPack, Item_ConsumableProduct)
public:
    int tokenCount = 10;

    std::string Description() const override;
    void OnPurchase(const std::string& transactionId) override;
};

class Item_CoinDoubler : public Item_NonConsumableProduct {
    COMPONENT(Item_CoinDoubler, Item_NonConsumableProduct)
public:
    // What a run's coins and tokens are multiplied by.
    static int CoinMultiplier() { return *s_coinMultiplier; }

    void Init() override;
    void OnPurchase(const std::string& transactionId) override;

private:
    void UpdateMultiplier() { s_coinMultiplier = Unlocked() ? 2 : 1; }
    void OnItemBought(const std::string&, int) { UpdateMultiplier(); }

    static inline PerGame<int> s_coinMultiplier{1};
};

class Item_Collection : public Item_NonConsumableProduct {
    COMPONENT(Item_Collection, Item_NonConsumableProduct)
public:
    // Each lists this collection, boosters excepted.
    std::vector<Ref<Item>> items;
    // The sprite of its offer, and how many units further to the right that is shown.
    std::string promoImageName;
    float promoImageIndex = 0;
    // A term.
    std::string promoDescription;
    // Days between the start of the month in which the set is on sale and the notice of it.
    int promoNotificationDayOffset = 0;

    // The player owns the set, or has all that is in it anyway.
    bool Unlocked() const override;
    void Init() override;
    void OnPurchase(const std::string& transactionId) override;

    int CountUnlockedItems() const;
    const std::string& PromoNotificationId() const { return m_promoNotificationId; }
    bool PromoSeen() const;
    void SetPromoSeen(bool seen);
    void ValidateItemCollections() const;

private:
    std::string m_promoSeenKey;
    std::string m_promoNotificationId;
    mutable bool m_isCheckingItemUnlocks = false;
};

} // namespace vantrel
