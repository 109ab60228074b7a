// The one way to adverts, over whatever services there are. Of those that could show one, the first in the row does;
// the row turns, and each has its limits. No service is shipped: nothing can be shown, and buttons that offer it stay
// away.
#pragma once

#include "core/Common.h"

#include <map>
#include <string>
#include <vector>

namespace vantrel {

struct OnlineAdManagerConfig {
    int cycleCap = 1;
    int sessionCap = -1;
};

// Times in seconds.
struct OnlineAdsConfig {
    // Ids of services, in the order in which they are asked. Empty to leave the order as it is.
    std::vector<std::string> Queue;
    bool Cycle = true;
    std::map<std::string, OnlineAdManagerConfig> ManagerConfigDict;
    std::vector<std::string> IgnoredZones;
    int SuccessGraceDuration = 20;
    int InterstitialInitialDelay = 60;
    int InterstitialRepeatDelay = 120;
};

enum class AdType { Video, Playable, Offer, ForcedInterstitial };

class AdManager : public Component {
    COMPONENT(AdManager, Component)
public:
    // True when it counts as shown.
    using ShowAdFinishedDelegate = Delegate<void(bool)>;

    static inline StaticEvent<> AdLoaded;

    static void CacheAd(const std::string& zoneId, AdType adType);
    static bool CanShowAd(const std::string& zoneId, AdType adType);
    // Answered exactly once; at once with false when nothing is shown, also while another one is on screen.
    static void ShowAd(const std::string& zoneId, AdType adType, const ShowAdFinishedDelegate& callback);
    static void SetConfig(const OnlineAdsConfig& config);
    static bool CanShowInterstitials();
    static bool IsShowingAd();
    // All services, in the order in which they were created.
    static const std::vector<Ref<AdManager>>& Instances();

    // Called by services.
    static void HandleAdLoaded() { AdLoaded.Raise(); }
    static void HandleShowAdFinished(bool shown);
    // This service has no advert for the zone after all, or for none of its zones where the zone is empty. Others are
    // asked instead.
    static void HandleAdFailedToLoad(AdManager& adManager, const std::string& zoneId);

    virtual std::string Id() const { return {}; }
    virtual bool CacheAdForZone(const std::string&, AdType) { return true; }
    virtual bool CanShowAdForZone(const std::string&, AdType) const { return false; }

protected:
    // Overrides call this first.
    void OnCreated() override;
    virtual void DoShowAdForZone(const std::string&, AdType) {}

private:
    struct Facade;
    static Facade& State();
    static bool IsRefused(const std::string& zoneId, AdType adType);
    static bool TryShowAd(AdManager* instance, const std::string& zoneId, AdType adType,
                          const ShowAdFinishedDelegate& callback);

    // How many adverts it shows before the row turns, and at most in one session, where anything below 0 means no
    // limit.
    int m_cycleCap = 1;
    int m_sessionCap = -1;
    int m_cycleViews = 0;
    int m_sessionViews = 0;
};

} // namespace vantrel
