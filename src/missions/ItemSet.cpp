#include "missions/ItemSet.h"

#include "core/Debug.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "missions/ItemManager.h"
#include "save/SaveGameManager.h"

namespace vantrel {

FIELDS(ItemSet, name, displayName, items, defaultIndex, canEquipItems, areEquippedItemsPerDevice, onlyLoadIfReferenced)

Item* ItemSet::ItemAt(int index) const
{
    return index >= 0 && size_t(index) < items.size() ? items[size_t(index)].Get() : nullptr;
}

bool ItemSet::CanBuyAnyItem() const
{
    return std::any_of(items.begin(), items.end(), [](const Ref<Item>& item) {
        return item->CurrentCost() > 0 && item->IsAvailable() && !item->Unlocked() &&
               item->CurrentCost() <= SaveGameManager::Coins();
    });
}

bool ItemSet::HasNewSelectableItem() const
{
    return std::any_of(items.begin(), items.end(), [](const Ref<Item>& item) {
        return item->CurrentCost() > 0 && item->IsAvailable() && item->IsNew() &&
               (item->Unlocked() || item->CurrentCost() <= SaveGameManager::Coins());
    });
}

int ItemSet::FindItemIndex(const Item* item) const
{
    auto found = std::find_if(items.begin(), items.end(), [&](const Ref<Item>& one) { return one.Get() == item; });
    return found == items.end() ? -1 : int(found - items.begin());
}

int ItemSet::GetUnlockedItemCount() const
{
    return int(std::count_if(items.begin(), items.end(), [](const Ref<Item>& item) { return item->Unlocked(); }));
}

void ItemSet::EquipItem(int index)
{
    if (index == m_equippedIndex) {
        Debug::Log("Already equipped");
        return;
    }
    index = Clamp(index, -1, int(items.size()) - 1);
    Item* item = ItemAt(index);
    if (!canEquipItems) {
        ItemManager::ItemEquipped.Raise(item);
        return;
    }
    m_equippedIndex = index;
    m_equippedItem = item;
    if (item)
        item->SetIsNew(false);
    StoreName(item ? item->Name() : "");
    if (!item)
        ItemManager::ItemEquipped.Raise(nullptr);
    RefreshInstance(false);
}

void ItemSet::EquipItem(const std::string& itemName)
{
    for (size_t i = 0; i < items.size(); i++)
        if (items[i]->Name() == itemName)
            return EquipItem(int(i));
    Log::Error("Could not find item to select: ", itemName);
}

void ItemSet::AddReference(const Thing& thing, std::string_view thingName)
{
    if (Contains(m_references, thing.Id())) {
        Log::Error("ItemSet already referenced by object: ", name, ", ", thingName);
        return;
    }
    m_references.push_back(thing.Id());
    RefreshInstance(false);
}

void ItemSet::RemoveReference(const Thing& thing, std::string_view thingName)
{
    if (std::erase(m_references, thing.Id()) == 0) {
        Log::Error("ItemSet was not referenced by object: ", name, ", ", thingName);
        return;
    }
    RefreshInstance(false);
}

std::string ItemSet::StoredName() const
{
    return areEquippedItemsPerDevice ? SaveGameManager::GetProfileString(EquippedKey())
                                     : SaveGameManager::GetString(EquippedKey());
}

void ItemSet::StoreName(const std::string& itemName) const
{
    if (areEquippedItemsPerDevice)
        SaveGameManager::SetProfileString(EquippedKey(), itemName);
    else
        SaveGameManager::SetString(EquippedKey(), itemName);
}

void ItemSet::Load(bool forceRecreate)
{
    if (canEquipItems && !items.empty()) {
        m_equippedIndex = defaultIndex;
        std::string stored = StoredName();
        for (size_t i = 0; i < items.size(); i++)
            if (items[i]->Name() == stored) {
                // If the stored one is locked the default stays, even if a later item has the same name.
                if (items[i]->Unlocked() && items[i]->IsCached())
                    m_equippedIndex = int(i);
                break;
            }
        m_equippedItem = ItemAt(m_equippedIndex);
        RefreshInstance(forceRecreate);
    }
    for (const Ref<Item>& item : items)
        item->Init();
}

void ItemSet::RefreshInstance(bool forceRecreate)
{
    if (onlyLoadIfReferenced && m_references.empty()) {
        DestroyInstance();
    } else if (forceRecreate || m_equippedIndex != m_instanceIndex) {
        DestroyInstance();
        m_instanceIndex = m_equippedIndex;
        if (m_equippedItem)
            CreateInstance();
    } else {
        Debug::Log("Item already being instantiated: ", m_equippedIndex);
    }
}

void ItemSet::CreateInstance()
{
    m_instance = Instantiate(m_equippedItem.Get(), &ItemManager::Instance()->GetObject());
    m_instanceIndex = m_equippedIndex;
    // Listeners may equip something else.
    Ref<Item> instance = m_instance;
    instance->OnInstantiated();
    instance->LoadAssets();
    ItemManager::ItemEquipped.Raise(instance);
}

void ItemSet::DestroyInstance()
{
    if (m_instance) {
        m_instance->UnloadAssets();
        Destroy(&m_instance->GetObject());
    }
    m_instance = nullptr;
    m_instanceIndex = -1;
}

void ItemSet::RefreshCurrentCosts()
{
    for (const Ref<Item>& item : items)
        item->RefreshCurrentCost();
}

void ItemSet::UnequipLockedItems()
{
    if (!m_equippedItem || m_equippedItem->Unlocked())
        return;
    Log::Info("Unequipping item ", m_equippedItem->Name(), " because it is no longer owned");
    m_equippedIndex = defaultIndex;
    m_equippedItem = ItemAt(defaultIndex);
    RefreshInstance(false);
}

void ItemSet::EquipDependentItems(const Item* item)
{
    if (!canEquipItems)
        return;
    for (size_t i = 0; i < items.size(); i++)
        if (items[i]->requirements.item.Get() == item && items[i]->Unlocked())
            return EquipItem(int(i));
}

} // namespace vantrel
