// Everything that can be owned, and the flags that seasons and offers switch.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Range.h"
#include "missions/ItemSet.h"

namespace vantrel {

class Location;

class ItemManager : public Singleton<ItemManager> {
    COMPONENT(ItemManager, Singleton<ItemManager>)
public:
    struct MonthFlags {
        RECORD(MonthFlags)
        std::string name;
        std::vector<std::string> flags;
    };
    // A flag that is on for a single day, and again after some time.
    struct DailyFlag {
        RECORD(DailyFlag)
        // Names the schedule. It must never change: the save game keeps the next day under it.
        std::string name;
        // The flag that it switches on.
        std::string flag;
        // How many days pass from the first start to the flag's first day, and from each of its days to the next. Both
        // ends are included.
        IntRange startDayRange;
        IntRange repeatDayRange;
    };
    static constexpr const char* DailyFlagKeyPrefix = "day_promo_";

    std::vector<ItemSet> itemSets;
    // One for each month, from January on.
    std::vector<MonthFlags> monthFlags;
    std::vector<DailyFlag> dailyFlags;

    // The living copy of what was equipped, or the template of what was chosen in a set that can't equip; null for
    // none.
    static inline StaticEvent<Item*> ItemEquipped;
    static inline StaticEvent<> FlagsChanged;
    static inline StaticEvent<Item&> ItemDownloadStarted;
    static inline StaticEvent<Item&> ItemDownloadCompleted;
    static inline StaticEvent<Item&, const std::string&> ItemDownloadFailed;

    bool IsLoaded() const { return m_isLoaded; }
    // Reads everything anew from the save game.
    void Load(bool forceRecreate);
    // Also the prices of worlds.
    void RefreshCurrentCosts();

    // Null for what doesn't exist.
    ItemSet* GetItemSet(std::string_view setName);
    ItemSet* GetItemSet(const Item* item);
    Item* GetItem(std::string_view setName, std::string_view itemName);
    Item* GetItem(std::string_view itemName);
    bool CanBuyAnyItem() const;
    bool HasNewSelectableItem() const;
    int CountPurchasedItems() const;
    Item* FindLockedItemWithDiscountFlags(const std::vector<std::string>& flags) const;

    // Whose face the player on this device has: what he has chosen in the set "avatar", or its default one. Null
    // without items.
    static Item* LocalPlayerAvatar();

    bool IsItemEquipped(const Item* item) const;
    void EquipItem(Item* item);
    void EquipDefaults();
    void EquipDependentItems(const Item* item);
    void UnequipLockedItems();
    void MarkEquippedItemsUsed();

    // False without a manager.
    static bool IsFlagActive(const std::string& flag);
    void CheckMonthFlags();
    void CheckDailyFlags();
    // Notices for the player of sets that aren't on sale yet.
    void ScheduleCollectionDiscountNotifications() const;
    void DebugResetDailyFlags();
    void HandleItemDownloadFailed(Item& item, const std::string& error) { ItemDownloadFailed.Raise(item, error); }

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    void CheckDailyFlag(const DailyFlag& daily, int today);
    void SetDailyFlagDate(const std::string& key, int day);
    // A world names sets. What is equipped in them has a living copy for as long as there is that world.
    void OnLocationMade(Location& location);
    void OnLocationGone(Location& location);
    void OnHourChanged();
    void OnProgressReplaced();
    void OnProgressReset();

    bool m_isLoaded = false;
    std::vector<std::string> m_activeMonthFlags;
    std::vector<std::string> m_activeDailyFlags;
    // 1 to 12.
    int m_lastCheckedMonth = -1;
};

} // namespace vantrel
