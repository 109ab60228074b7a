#include "missions/ItemManager.h"

#include "core/BundleManager.h"
#include "core/DataUtils.h"
#include "core/GameManager.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/system/Log.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/Products.h"
#include "save/SaveGameManager.h"
#include "threats/Collectable.h"
#include "ui/core/GUIModel.h"
#include "ui/core/GUIScreen.h"
#include "ui/core/NotificationManager.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(ItemManager::MonthFlags, name, flags)
FIELDS(ItemManager::DailyFlag, name, flag, startDayRange, repeatDayRange)
FIELDS(ItemManager, itemSets, monthFlags, dailyFlags)

void ItemManager::OnCreated()
{
    Super::OnCreated();
    SaveGameManager::FindLocalPlayerAvatar = &ItemManager::LocalPlayerAvatar;
    Collectable::IsFlagActive = &ItemManager::IsFlagActive;
    ListenForLife(SaveGameManager::ProgressReplaced, &ItemManager::OnProgressReplaced);
    ListenForLife(SaveGameManager::ProgressReset, &ItemManager::OnProgressReset);
    // What the player loses during a ride, by progress from elsewhere, stays equipped until the next world.
    ListenForLife(Location::Loaded, &ItemManager::UnequipLockedItems);
    ListenForLife(Location::Made, &ItemManager::OnLocationMade);
    ListenForLife(Location::Gone, &ItemManager::OnLocationGone);
    ListenForLife(GameManager::HourChanged, &ItemManager::OnHourChanged);
    // A sale reaches the prices when a screen opens, not before the player's eyes: he pays what he sees.
    ListenForLife(GUIScreen::AnyOpening, [this](GUIScreen&) { RefreshCurrentCosts(); });
    // On another computer the player may have bought what he would be told of here.
    ListenForLife(SaveGameManager::Synchronised, [this] { ScheduleCollectionDiscountNotifications(); });
    ListenForLife(SaveGameManager::ItemBought, [this](const std::string& name, int) {
        if (const Item* item = GetItem(name))
            for (const Ref<Item_Collection>& set : item->collections)
                set->RefreshCurrentCost();
        ScheduleCollectionDiscountNotifications();
    });
    ListenForLife(NotificationManager::Refreshed, [this] { ScheduleCollectionDiscountNotifications(); });
    ListenForLife(App::FocusChanged, [this](bool hasFocus) {
        if (hasFocus)
            ScheduleCollectionDiscountNotifications();
    });
}

void ItemManager::OnLocationMade(Location& location)
{
    for (const std::string& setName : location.assetSettings.actorItemSetNames)
        if (ItemSet* set = GetItemSet(setName))
            set->AddReference(location, location.Name());
        else
            Log::Error("There is no item set ", setName);
}

void ItemManager::OnLocationGone(Location& location)
{
    for (const std::string& setName : location.assetSettings.actorItemSetNames)
        if (ItemSet* set = GetItemSet(setName))
            set->RemoveReference(location, location.Name());
}

void ItemManager::OnDestroyed()
{
    Super::OnDestroyed();
    for (ItemSet& set : itemSets)
        set.DestroyInstance();
}

std::string ItemManager::FindFault() const
{
    if (!monthFlags.empty() && monthFlags.size() != 12)
        return Concat("monthFlags: expected 12, one for each month, found ", monthFlags.size());
    for (const ItemSet& set : itemSets) {
        if (set.items.empty())
            return Concat("itemSets: ", set.name, " has no items");
        for (const Ref<Item>& item : set.items)
            if (item && item->cost > 0 && !item->model)
                return Concat("itemSets: ", item->Name(), " is for sale and has no model to be shown");
    }
    return {};
}

void ItemManager::Load(bool forceRecreate)
{
    if (SaveGameManager::CurrentProfileMode() == ProfileMode::Temporary)
        return;
    bool isFirst = !std::exchange(m_isLoaded, true);
    if (isFirst) {
        CheckDailyFlags();
        CheckMonthFlags();
    }
    BundleManager::Instance()->BeginReferenceScope("ItemManager");
    int unlockedCount = 0;
    for (ItemSet& set : itemSets) {
        set.Load(forceRecreate);
        unlockedCount += set.GetUnlockedItemCount();
    }
    BundleManager::Instance()->EndReferenceScope("ItemManager");
    SaveGameManager::SetProperty("unlocked_item_count", unlockedCount);
    // A collection knows only now whether it is for sale.
    if (isFirst)
        ScheduleCollectionDiscountNotifications();
}

void ItemManager::RefreshCurrentCosts()
{
    for (ItemSet& set : itemSets)
        set.RefreshCurrentCosts();
    if (MissionManager* missions = MissionManager::Instance())
        missions->RefreshCurrentCosts();
}

void ItemManager::OnProgressReplaced()
{
    if (!m_isLoaded)
        return;
    RefreshCurrentCosts();
    // Nobody loses his board in the middle of a ride.
    if (!Mission::Instance() || !Mission::Instance()->IsRunningOrStopped())
        Load(false);
}

void ItemManager::OnProgressReset()
{
    RefreshCurrentCosts();
    EquipDefaults();
}

ItemSet* ItemManager::GetItemSet(std::string_view setName)
{
    auto found =
        std::find_if(itemSets.begin(), itemSets.end(), [&](const ItemSet& set) { return set.name == setName; });
    return found == itemSets.end() ? nullptr : &*found;
}

ItemSet* ItemManager::GetItemSet(const Item* item)
{
    auto found = std::find_if(itemSets.begin(), itemSets.end(),
                              [&](const ItemSet& set) { return set.FindItemIndex(item) >= 0; });
    return found == itemSets.end() ? nullptr : &*found;
}

Item* ItemManager::GetItem(std::string_view setName, std::string_view itemName)
{
    ItemSet* set = GetItemSet(setName);
    return set ? ListUtils::FindByName(set->items, itemName).Get() : nullptr;
}

Item* ItemManager::GetItem(std::string_view itemName)
{
    for (ItemSet& set : itemSets)
        if (Item* item = ListUtils::FindByName(set.items, itemName))
            return item;
    return nullptr;
}

bool ItemManager::CanBuyAnyItem() const
{
    return std::any_of(itemSets.begin(), itemSets.end(), [](const ItemSet& set) { return set.CanBuyAnyItem(); });
}

bool ItemManager::HasNewSelectableItem() const
{
    return std::any_of(itemSets.begin(), itemSets.end(), [](const ItemSet& set) { return set.HasNewSelectableItem(); });
}

int ItemManager::CountPurchasedItems() const
{
    int count = 0;
    for (const ItemSet& set : itemSets)
        for (const Ref<Item>& item : set.items)
            count += item->CurrentCost() > 0 && item->Unlocked() && !item->As<Item_ConsumableProduct>();
    return count;
}

Item* ItemManager::LocalPlayerAvatar()
{
    ItemSet* avatars = Instance() ? Instance()->GetItemSet("avatar") : nullptr;
    if (!avatars)
        return nullptr;
    Ref<Item> chosen = ListUtils::FindByName(avatars->items, SaveGameManager::LocalPlayerAvatarName());
    return chosen ? chosen.Get() : avatars->DefaultItem();
}

Item* ItemManager::FindLockedItemWithDiscountFlags(const std::vector<std::string>& flags) const
{
    for (const ItemSet& set : itemSets)
        for (const Ref<Item>& item : set.items)
            if (Contains(flags, item->discount.onlineFlag) && !item->Unlocked())
                return item;
    return nullptr;
}

bool ItemManager::IsItemEquipped(const Item* item) const
{
    return item && std::any_of(itemSets.begin(), itemSets.end(),
                               [&](const ItemSet& set) { return set.EquippedItem() == item; });
}

void ItemManager::EquipItem(Item* item)
{
    if (ItemSet* set = GetItemSet(item))
        set->EquipItem(set->FindItemIndex(item));
}

void ItemManager::EquipDefaults()
{
    BundleManager::Instance()->BeginReferenceScope(Name());
    for (ItemSet& set : itemSets)
        set.EquipItem(set.defaultIndex);
    BundleManager::Instance()->EndReferenceScope(Name());
}

void ItemManager::EquipDependentItems(const Item* item)
{
    for (ItemSet& set : itemSets)
        set.EquipDependentItems(item);
}

void ItemManager::UnequipLockedItems()
{
    for (ItemSet& set : itemSets)
        set.UnequipLockedItems();
}

void ItemManager::MarkEquippedItemsUsed()
{
    for (ItemSet& set : itemSets)
        if (Item* item = set.EquippedItem()) {
            item->SetIsNew(false);
            item->SetHasBeenUsed(true);
        }
}

} // namespace vantrel
