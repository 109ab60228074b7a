// Free presents: what they hold, who may watch an advert for one, and the notices that call the player back for one.
#pragma once

#include "core/Singleton.h"

#include <string>

namespace vantrel {

class GiftView;
class Item_Booster;
class Item_Collection;
class Reward;
class Reward_Booster;
class Reward_Coins;
struct PendingReward;
enum class AdType;

class GiftManager : public Singleton<GiftManager> {
    COMPONENT(GiftManager, Singleton<GiftManager>)
public:
    static constexpr const char* LastGiftTimeKey = "lgt";
    static constexpr const char* LastItemGiftTimeKey = "ligt";
    static constexpr int MinutesBetweenGifts = 4;
    static constexpr int HoursBetweenItemGifts = 4;
    // A player who owns this many giftable items gets another one most rarely.
    static constexpr int MaxItemCount = 15;
    // The share of coins among random presents. The others are boosters.
    static constexpr float CoinPackBoosterRatio = 0.7f;
    static constexpr double MinSecondsBetweenFreeGiftScheduling = 60;

    // True when a present was given.
    using Callback = Delegate<void(bool)>;

    std::vector<Ref<Reward_Coins>> coinRewards;
    std::vector<Ref<Reward_Booster>> boosterRewards;

    bool CanShowGiftAds() const;
    bool IsGiftAdAvailable(const std::string& zoneId) const;
    void CacheGiftAd(const std::string& zoneId) const;
    void ShowAdForGift(const std::string& zoneId, AdType adType, const Callback& callback);

    // Each shows presents in their boxes, after those that are being shown, and answers when the last box has gone. A
    // present is the player's when he opens its box. Rewards that FindReward has made are destroyed at the end.
    void ClaimReward(Reward& reward, const std::string& transactionId, const std::string& reason,
                     const Callback& callback);
    // Keeps the present in the save game until the player has opened it, as the game may end before.
    void PromiseReward(const Reward& reward, const std::string& transactionId, const std::string& reason);
    void ClaimPendingRewards(const std::vector<PendingReward>& rewards, const Callback& callback);
    void ShowCollection(const Item_Collection& collection, const Callback& callback);
    // What to give for the name of an item, "coins" or "random". Null for what can't be given.
    Reward* FindReward(const std::string& itemName, int itemCount);
    // Null only where content offers nothing.
    Reward* GetRandomReward();

    void ScheduleNotificationGifts();
    void DebugResetLastGiftTime();
    void DebugResetLastItemGiftTime();

    std::string FindFault() const override;

protected:
    void OnCreated() override;

private:
    Reward* GetRandomItemReward();
    Reward* GetRandomCoinPackOrBoosterReward() const;
    Reward* FindCoins(int coins);
    Reward* FindBooster(const Item_Booster& booster, int count);
    template <class T>
    T& MakeReward();
    GiftView* BeginShowing(const Callback& callback);
    void OnFinishedShowingGifts();

    // When the player got his last presents, in universal time.
    double m_lastGiftTime = 0;
    double m_lastItemGiftTime = 0;
    std::vector<Ref<Reward>> m_dynamicRewards;
    std::vector<Callback> m_giftCallbacks;
    // Real time.
    double m_minGiftScheduleTime = 0;
};

} // namespace vantrel
