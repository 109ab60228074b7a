#include "missions/GiftManager.h"

#include "core/AdManager.h"
#include "core/AnalyticsManager.h"
#include "core/BundleManager.h"
#include "core/GUIUtils.h"
#include "core/TimeUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "engine/tween/Ease.h"
#include "missions/Boosters.h"
#include "missions/GiftView.h"
#include "missions/ItemManager.h"
#include "missions/Products.h"
#include "missions/Rewards.h"
#include "save/LedgerRecords.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "ui/core/DeepLink.h"
#include "ui/core/GUIModel.h"
#include "ui/core/NotificationManager.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(GiftManager, coinRewards, boosterRewards)

namespace {

constexpr double Minute = 60;
constexpr double Hour = 60 * Minute;
constexpr double Day = 24 * Hour;

struct ScheduledFreeGiftConfig {
    const char* name;
    int days;
    const char* title;
};
constexpr ScheduledFreeGiftConfig ScheduledFreeGifts[] = {
    {"gift_1", 1, "notification/FREE_GIFT_1"},
    {"gift_3", 3, "notification/FREE_GIFT_2"},
    {"gift_7", 7, "notification/FREE_GIFT_2"},
    {"gift_30", 30, "notification/FREE_GIFT_3"},
};

// A time that is still to come was written by a wrong clock.
double ReadTime(const char* key)
{
    double time = TimeUtils::Parse(Preferences::GetString(key)).value_or(TimeUtils::SmallestDate);
    return time > Time::WallClock() ? TimeUtils::SmallestDate : time;
}

// One of them, each as likely as its weight says; null for none.
template <class List, class Weight>
auto PickByWeight(const List& list, Weight weightOf)
{
    float total = 0;
    for (const auto& one : list)
        total += weightOf(*one);
    float left = Random::Range(0.0f, total);
    for (const auto& one : list)
        if ((left -= weightOf(*one)) <= 0)
            return one;
    return list.empty() ? typename List::value_type() : list.front();
}

} // namespace

void GiftManager::OnCreated()
{
    Super::OnCreated();
    m_lastGiftTime = ReadTime(LastGiftTimeKey);
    m_lastItemGiftTime = ReadTime(LastItemGiftTimeKey);
    ListenForLife(Location::Loaded, &GiftManager::ScheduleNotificationGifts);
    ListenForLife(NotificationManager::Refreshed, &GiftManager::ScheduleNotificationGifts);
}

std::string GiftManager::FindFault() const { return coinRewards.empty() ? "coinRewards: expected at least one" : ""; }

bool GiftManager::CanShowGiftAds() const
{
    return RankManager::AllowGiftAds() && Time::WallClock() - m_lastGiftTime > MinutesBetweenGifts * Minute &&
           !AdManager::IsShowingAd();
}

bool GiftManager::IsGiftAdAvailable(const std::string& zoneId) const
{
    return CanShowGiftAds() &&
           (AdManager::CanShowAd(zoneId, AdType::Video) || AdManager::CanShowAd(zoneId, AdType::Playable));
}

void GiftManager::CacheGiftAd(const std::string& zoneId) const
{
    if (!CanShowGiftAds())
        return;
    AdManager::CacheAd(zoneId, AdType::Video);
    AdManager::CacheAd(zoneId, AdType::Playable);
}

void GiftManager::ShowAdForGift(const std::string& zoneId, AdType adType, const Callback& callback)
{
    if (!IsGiftAdAvailable(zoneId))
        return callback(false);
    AdManager::ShowAd(zoneId, adType,
                      {this, [this, zoneId, adType, callback](bool wasShown) {
                           Reward* reward = wasShown ? GetRandomReward() : nullptr;
                           if (!reward)
                               return callback(false);
                           AnalyticsManager::SendEvent("ad_gift", "zone", zoneId, "ad_type", adType, "reward",
                                                       reward->AnalyticsDescription());
                           std::string id = SaveGameManager::GenerateUniqueTransactionId("ad-");
                           std::string reason = GUIUtils::GetTermTranslation(
                               adType == AdType::Video ? "AD_THANKS_FOR_WATCHING" : "AD_THANKS_FOR_PLAYING");
                           PromiseReward(*reward, id, reason);
                           ClaimReward(*reward, id, reason, callback);
                       }});
}

void GiftManager::ClaimReward(Reward& reward, const std::string& transactionId, const std::string& reason,
                              const Callback& callback)
{
    Log::Info("Present: ", reward.AnalyticsDescription(), " ", reason);
    if (GiftView* view = BeginShowing(callback))
        return view->ShowGift(reward, transactionId, reason);
    // No boxes can be shown: the player has it at once.
    reward.GiveToPlayer(transactionId);
    SaveGameManager::Save();
    OnFinishedShowingGifts();
}

void GiftManager::PromiseReward(const Reward& reward, const std::string& transactionId, const std::string& reason)
{
    // Under the names from which FindReward makes the same reward again.
    if (auto* coins = reward.As<Reward_Coins>())
        SaveGameManager::AddPendingReward(transactionId, "coins", coins->coins, reason);
    else if (auto* booster = reward.As<Reward_Booster>())
        SaveGameManager::AddPendingReward(transactionId, booster->boosterItem->Name(), booster->boosterCount, reason);
    else if (auto* item = reward.As<Reward_Item>())
        SaveGameManager::AddPendingReward(transactionId, item->item->Name(), 1, reason);
    SaveGameManager::Save();
}

void GiftManager::ClaimPendingRewards(const std::vector<PendingReward>& rewards, const Callback& callback)
{
    if (GiftView* view = BeginShowing(callback))
        view->ShowGiftsForPendingRewards(rewards);
    else
        OnFinishedShowingGifts();
}

void GiftManager::ShowCollection(const Item_Collection& collection, const Callback& callback)
{
    if (GiftView* view = BeginShowing(callback))
        view->ShowCollection(collection);
    else
        OnFinishedShowingGifts();
}

GiftView* GiftManager::BeginShowing(const Callback& callback)
{
    if (callback)
        m_giftCallbacks.push_back(callback);
    GiftView* view = GiftView::Instance();
    if (view)
        ListenForLife(view->FinishedShowingGifts, &GiftManager::OnFinishedShowingGifts);
    return view;
}

void GiftManager::OnFinishedShowingGifts()
{
    if (GiftView* view = GiftView::Instance())
        Unlisten(view->FinishedShowingGifts, &GiftManager::OnFinishedShowingGifts);
    for (const Ref<Reward>& reward : std::exchange(m_dynamicRewards, {}))
        if (reward)
            Destroy(reward.Get());
    for (const Callback& callback : std::exchange(m_giftCallbacks, {}))
        callback(true);
}

template <class T>
T& GiftManager::MakeReward()
{
    T& reward = GetObject().AddComponent<T>();
    m_dynamicRewards.push_back(&reward);
    return reward;
}

Reward* GiftManager::GetRandomReward()
{
    m_lastGiftTime = Time::WallClock();
    Preferences::SetString(LastGiftTimeKey, TimeUtils::ToSortable(m_lastGiftTime));
    if (m_lastGiftTime - m_lastItemGiftTime >= HoursBetweenItemGifts * Hour)
        if (Reward* reward = GetRandomItemReward())
            return reward;
    return GetRandomCoinPackOrBoosterReward();
}

// An item that the player lacks. The more he has, the likelier is null instead.
Reward* GiftManager::GetRandomItemReward()
{
    int ownedCount = 0;
    std::vector<Ref<Item>> candidates;
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        for (const Ref<Item>& item : set.items) {
            if (!item->IsGiftable())
                continue;
            if (item->Unlocked())
                ownedCount++;
            else
                candidates.push_back(item);
        }
    float chance = Lerp(1, 0.05f, EaseRatio(Ease::ExpoOut, std::min(1.0f, float(ownedCount) / MaxItemCount)));
    if (chance <= Random::Range(0.0f, 1.0f) || candidates.empty())
        return nullptr;
    m_lastItemGiftTime = m_lastGiftTime;
    Preferences::SetString(LastItemGiftTimeKey, TimeUtils::ToSortable(m_lastItemGiftTime));
    auto& reward = MakeReward<Reward_Item>();
    reward.item = PickByWeight(candidates, [](const Item& item) { return item.giftChance; });
    return &reward;
}

Reward* GiftManager::GetRandomCoinPackOrBoosterReward() const
{
    if (Random::Range(0.0f, 1.0f) > CoinPackBoosterRatio) {
        std::vector<Ref<Reward_Booster>> boosters;
        for (const Ref<Reward_Booster>& reward : boosterRewards)
            if (reward->boosterCount < reward->boosterItem->maxCount)
                boosters.push_back(reward);
        if (Ref<Reward_Booster> picked =
                PickByWeight(boosters, [](const auto& reward) { return reward.boosterItem->giftChance; }))
            return picked;
    }
    if (coinRewards.empty()) {
        Log::Error("There are no coins to give");
        return nullptr;
    }
    return Random::Pick(coinRewards);
}

Reward* GiftManager::FindReward(const std::string& itemName, int itemCount)
{
    if (itemName == "random")
        return GetRandomReward();
    if (itemName == "coins")
        return FindCoins(itemCount);
    Item* item = ItemManager::Instance()->GetItem(itemName);
    if (!item)
        return nullptr;
    if (auto* booster = item->As<Item_Booster>())
        return FindBooster(*booster, itemCount);
    auto& reward = MakeReward<Reward_Item>();
    reward.item = item;
    return &reward;
}

// A sum that content doesn't offer looks like the next smaller one.
Reward* GiftManager::FindCoins(int coins)
{
    Ref<Reward_Coins> like;
    for (const Ref<Reward_Coins>& reward : coinRewards) {
        if (reward->coins == coins)
            return reward;
        if (!like || reward->coins < coins)
            like = reward;
    }
    auto& reward = MakeReward<Reward_Coins>();
    reward.coins = coins;
    if (like) {
        reward.model = like->model;
        reward.bundles = like->bundles;
    }
    return &reward;
}

Reward* GiftManager::FindBooster(const Item_Booster& booster, int count)
{
    for (const Ref<Reward_Booster>& like : boosterRewards) {
        if (like->boosterItem.Get() != &booster)
            continue;
        if (like->boosterCount == count)
            return like;
        auto& reward = MakeReward<Reward_Booster>();
        reward.boosterItem = like->boosterItem;
        reward.model = like->model;
        reward.bundles = like->bundles;
        reward.boosterCount = count;
        return &reward;
    }
    return nullptr;
}

// Plans the notices anew whenever a world has loaded, so that their days count from the last time that the player was
// here.
void GiftManager::ScheduleNotificationGifts()
{
    if (!SaveGameManager::IsLoaded() || !RankManager::AllowGiftNotifications())
        return;
    if (!NotificationManager::AreNotificationsEnabled()) {
        m_minGiftScheduleTime = 0;
        for (const auto& gift : ScheduledFreeGifts)
            NotificationManager::ClearNotification(gift.name);
        return;
    }
    if (Time::RealSinceStart() < m_minGiftScheduleTime)
        return;
    std::string link = GiftAddress::GenerateURL("random", 1, SaveGameManager::GenerateUniqueTransactionId("free-"));
    for (const auto& gift : ScheduledFreeGifts) {
        NotificationManager::ClearNotification(gift.name);
        NotificationManager::ScheduleNotification(gift.name, Time::WallClock() + gift.days * Day - 30 * Minute, "",
                                                  gift.title, "icon_small_default", "icon_large_default", link);
    }
    m_minGiftScheduleTime = Time::RealSinceStart() + MinSecondsBetweenFreeGiftScheduling;
}

void GiftManager::DebugResetLastGiftTime()
{
    m_lastGiftTime = TimeUtils::SmallestDate;
    Preferences::DeleteKey(LastGiftTimeKey);
}

void GiftManager::DebugResetLastItemGiftTime()
{
    m_lastItemGiftTime = TimeUtils::SmallestDate;
    Preferences::DeleteKey(LastItemGiftTimeKey);
}

} // namespace vantrel
