// The flags of ItemManager: what is on sale or in season today.
#include "core/Debug.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/Products.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "ui/core/NotificationManager.h"

#include <ctime>

namespace vantrel {

namespace {

// Days since 1970, counted in universal time.
constexpr double SecondsADay = 24 * 60 * 60;
int Today() { return int(std::floor(Time::WallClock() / SecondsADay)); }

int LocalMonth()
{
    auto now = std::time_t(Time::WallClock());
    std::tm local;
    localtime_r(&now, &local);
    return local.tm_mon + 1;
}

// The first day of a month to come, at the present hour.
double MonthStart(int monthsFromNow)
{
    auto now = std::time_t(Time::WallClock());
    std::tm local;
    localtime_r(&now, &local);
    local.tm_mon += monthsFromNow;
    local.tm_mday = 1;
    local.tm_min = local.tm_sec = 0;
    local.tm_isdst = -1;
    return double(std::mktime(&local));
}

// "12/24/2026", in every language.
std::string TextOf(int day)
{
    auto seconds = std::time_t(day * SecondsADay);
    std::tm date;
    gmtime_r(&seconds, &date);
    char text[16];
    std::strftime(text, sizeof text, "%m/%d/%Y", &date);
    return text;
}

std::optional<int> DayOf(const std::string& text)
{
    std::tm date{};
    char end;
    if (std::sscanf(text.c_str(), "%2d/%2d/%4d%c", &date.tm_mon, &date.tm_mday, &date.tm_year, &end) != 3)
        return {};
    date.tm_mon--;
    date.tm_year -= 1900;
    int day = int(timegm(&date) / std::time_t(SecondsADay));
    // A day that doesn't exist, as the 31st of February, comes out as another one.
    return TextOf(day) == text ? std::optional(day) : std::nullopt;
}

} // namespace

bool ItemManager::IsFlagActive(const std::string& flag)
{
    Ref<ItemManager> manager = Instance();
    return manager && (Contains(manager->m_activeMonthFlags, flag) || Contains(manager->m_activeDailyFlags, flag));
}

void ItemManager::OnHourChanged()
{
    if (!m_isLoaded)
        return;
    CheckDailyFlags();
    CheckMonthFlags();
    // The title shows only that there is a sale. On other screens no price changes before the player's eyes.
    if (*ScreenEvents::IsTitleOpen)
        RefreshCurrentCosts();
}

void ItemManager::CheckMonthFlags()
{
    int month = LocalMonth();
    if (month == m_lastCheckedMonth)
        return;
    m_lastCheckedMonth = month;
    m_activeMonthFlags = monthFlags.empty() ? std::vector<std::string>() : monthFlags[size_t(month) - 1].flags;
    FlagsChanged.Raise();
    ScheduleCollectionDiscountNotifications();
}

// Tells the player when a set that he lacks goes on sale, if it does so within three months.
void ItemManager::ScheduleCollectionDiscountNotifications() const
{
    auto set = std::find_if(itemSets.begin(), itemSets.end(), [](const auto& one) { return one.name == "collection"; });
    if (!m_isLoaded || set == itemSets.end() || monthFlags.empty())
        return;
    for (const Ref<Item>& item : set->items) {
        auto* collection = item->As<Item_Collection>();
        if (!collection || !collection->CanBePurchased || collection->promoDescription.empty())
            continue;
        const std::string& flag = collection->discount.onlineFlag;
        NotificationManager::ClearNotification(collection->PromoNotificationId());
        if (!NotificationManager::AreNotificationsEnabled() || collection->Unlocked() ||
            !RankManager::AllowItemPromos() || IsFlagActive(flag))
            continue;
        for (int months = 1; months <= 3; months++) {
            if (!Contains(monthFlags[size_t(LocalMonth() - 1 + months) % 12].flags, flag))
                continue;
            NotificationManager::ScheduleNotification(
                collection->PromoNotificationId(),
                MonthStart(months) + collection->promoNotificationDayOffset * SecondsADay,
                "notification/" + collection->promoDescription, "", "icon_small_default", "icon_large_default",
                "promo://" + collection->Name());
            break;
        }
    }
}

void ItemManager::CheckDailyFlags()
{
    m_activeDailyFlags.clear();
    for (const DailyFlag& daily : dailyFlags)
        CheckDailyFlag(daily, Today());
}

void ItemManager::CheckDailyFlag(const DailyFlag& daily, int today)
{
    std::string key = DailyFlagKeyPrefix + daily.name;
    std::optional<int> day = DayOf(SaveGameManager::GetString(key));
    // Further ahead than it can have been set: the clock was wrong that day.
    if (day && *day - today > std::max(daily.startDayRange.max, daily.repeatDayRange.max))
        day.reset();
    if (day) {
        Debug::Log("Got daily flag date: ", daily.name, ", ", TextOf(*day));
    } else {
        day = today + daily.startDayRange.GetRandomValue();
        SetDailyFlagDate(key, *day);
        Debug::Log("Init daily flag date: ", daily.name, ", ", TextOf(*day));
    }
    if (*day > today) {
        Debug::Log("Date not reached yet: ", daily.name, ", ", TextOf(*day));
        return;
    }
    if (*day < today) {
        bool wasUsed = SaveGameManager::GetProperty(key) == *day;
        Debug::Log("Date has elapsed: ", daily.name, ", ", TextOf(*day), ", used? ", wasUsed);
        SetDailyFlagDate(key, wasUsed ? today + daily.repeatDayRange.GetRandomValue() : today);
        // A day that the player has missed is made up for today.
        if (wasUsed)
            return;
    }
    m_activeDailyFlags.push_back(daily.flag);
    // The number of the day, not just a 1: merging keeps the higher number, and another computer may still have that of
    // the last time.
    SaveGameManager::SetProperty(key, today);
    Debug::Log("Daily flag is active: ", daily.name, ", ", daily.flag);
}

void ItemManager::SetDailyFlagDate(const std::string& key, int day)
{
    SaveGameManager::SetString(key, TextOf(day));
    SaveGameManager::SetProperty(key, 0);
    Debug::Log("Set daily flag date: ", key, ", ", TextOf(day));
}

void ItemManager::DebugResetDailyFlags()
{
    for (const DailyFlag& daily : dailyFlags) {
        SaveGameManager::DeleteString(DailyFlagKeyPrefix + daily.name);
        SaveGameManager::DeleteProperty(DailyFlagKeyPrefix + daily.name);
    }
    CheckDailyFlags();
    RefreshCurrentCosts();
    FlagsChanged.Raise();
}

} // namespace vantrel
