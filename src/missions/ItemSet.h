// Items of one kind, of which one may be equipped: costumes, boards, faces. While somebody refers to the set, a copy of
// what is equipped lives below the ItemManager.
#pragma once

#include "missions/Item.h"

namespace vantrel {

class ItemSet {
public:
    RECORD(ItemSet)
    // What code asks for: "avatar", "challenge_star", "collection", "costume", "equipment", "product".
    std::string name;
    std::string displayName;
    // In the order of the shop.
    std::vector<Ref<Item>> items;
    int defaultIndex = 0;
    // False where choosing one only raises ItemEquipped, and nothing is worn or kept.
    bool canEquipItems = true;
    // Whether each computer keeps a choice of its own. Otherwise it stands in the save game, and goes with the player.
    bool areEquippedItemsPerDevice = true;
    bool onlyLoadIfReferenced = true;

    std::string EquippedKey() const { return "current_" + name; }
    // Null for an empty set.
    Item* DefaultItem() const { return ItemAt(defaultIndex); }
    Item* EquippedItem() const { return m_equippedItem; }
    Item* LiveItem() const { return m_instance; }
    bool CanBuyAnyItem() const;
    bool HasNewSelectableItem() const;
    int FindItemIndex(const Item* item) const;
    int GetUnlockedItemCount() const;

    // -1 for none.
    void EquipItem(int index);
    void EquipItem(const std::string& itemName);
    void AddReference(const Thing& thing, std::string_view thingName);
    void RemoveReference(const Thing& thing, std::string_view thingName);

    // Called by the ItemManager.
    void Load(bool forceRecreate);
    void DestroyInstance();
    void RefreshCurrentCosts();
    void UnequipLockedItems();
    void EquipDependentItems(const Item* item);

private:
    Item* ItemAt(int index) const;
    std::string StoredName() const;
    void StoreName(const std::string& itemName) const;
    void RefreshInstance(bool forceRecreate);
    void CreateInstance();

    int m_equippedIndex = 0;
    Ref<Item> m_equippedItem;
    std::vector<uint64_t> m_references;
    int m_instanceIndex = -1;
    Ref<Item> m_instance;
};

} // namespace vantrel
