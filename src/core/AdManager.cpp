#include "core/AdManager.h"

#include "core/AnalyticsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(AdManager)

namespace {

// What was asked for, and who has it ready.
struct PendingAd {
    std::string zoneId;
    AdType adType;
    Ref<AdManager> adManager;

    bool IsFor(const std::string& zone, AdType type) const { return zoneId == zone && adType == type; }
};

} // namespace

struct AdManager::Facade {
    std::vector<Ref<AdManager>> instances;
    std::vector<Ref<AdManager>> queue;
    bool cycle = true;
    std::vector<std::string> ignoredZones;
    std::vector<PendingAd> pendingAds;

    bool isShowingAd = false;
    // By the real clock, in seconds, as all times here.
    double adShowStartTime = 0;
    AdType lastShowAdType = AdType::Video;
    std::string lastShownZoneId;
    std::string lastShownSource;
    ShowAdFinishedDelegate adCallback;

    double nextInterstitialTime = 0;
    double successGraceDuration = 20;
    double interstitialInitialDelay = 60;
    double interstitialRepeatDelay = 120;

    AdManager* FindPending(const std::string& zoneId, AdType adType) const
    {
        for (const PendingAd& one : pendingAds)
            if (one.IsFor(zoneId, adType))
                return one.adManager;
        return nullptr;
    }
    AdManager* FindById(const std::string& id) const
    {
        for (const Ref<AdManager>& one : instances)
            if (one && one->Id() == id)
                return one;
        return nullptr;
    }
};

AdManager::Facade& AdManager::State()
{
    static PerGame<Facade> state;
    return *state;
}

void AdManager::OnCreated()
{
    State().instances.push_back(this);
    State().queue.push_back(this);
}

bool AdManager::IsShowingAd() { return State().isShowingAd; }
const std::vector<Ref<AdManager>>& AdManager::Instances() { return State().instances; }

bool AdManager::CanShowInterstitials()
{
    return !State().instances.empty() && Time::RealSinceStart() >= State().nextInterstitialTime;
}

bool AdManager::IsRefused(const std::string& zoneId, AdType adType)
{
    return State().instances.empty() || (adType == AdType::ForcedInterstitial && !CanShowInterstitials()) ||
           Contains(State().ignoredZones, zoneId);
}

void AdManager::CacheAd(const std::string& zoneId, AdType adType)
{
    if (IsRefused(zoneId, adType))
        return;
    if (AdManager* pending = State().FindPending(zoneId, adType)) {
        pending->CacheAdForZone(zoneId, adType);
        return;
    }
    auto& ads = State().pendingAds;
    auto ad = std::find_if(ads.begin(), ads.end(), [&](auto& one) { return one.IsFor(zoneId, adType); });
    if (ad == ads.end())
        ad = ads.insert(ad, {zoneId, adType, nullptr});
    auto place = size_t(ad - ads.begin());
    for (const Ref<AdManager>& one : std::vector(State().queue))
        if (one && one->CacheAdForZone(zoneId, adType)) {
            ads[place].adManager = one;
            return;
        }
}

bool AdManager::CanShowAd(const std::string& zoneId, AdType adType)
{
    if (IsRefused(zoneId, adType))
        return false;
    if (AdManager* pending = State().FindPending(zoneId, adType); pending && pending->CanShowAdForZone(zoneId, adType))
        return true;
    return std::any_of(State().queue.begin(), State().queue.end(),
                       [&](auto& one) { return one && one->CanShowAdForZone(zoneId, adType); });
}

void AdManager::ShowAd(const std::string& zoneId, AdType adType, const ShowAdFinishedDelegate& callback)
{
    bool isShown = false;
    if (!IsShowingAd() && !Contains(State().ignoredZones, zoneId)) {
        std::vector<Ref<AdManager>> inOrder = State().queue;
        inOrder.insert(inOrder.begin(), Ref<AdManager>(State().FindPending(zoneId, adType)));
        for (size_t i = 0; i < inOrder.size() && !isShown; i++)
            isShown = TryShowAd(inOrder[i], zoneId, adType, callback);
    }
    if (!isShown && callback)
        callback(false);
}

bool AdManager::TryShowAd(AdManager* instance, const std::string& zoneId, AdType adType,
                          const ShowAdFinishedDelegate& callback)
{
    if (!instance || !instance->CanShowAdForZone(zoneId, adType))
        return false;
    Facade& state = State();
    state.lastShownSource = instance->Name();
    AnalyticsManager::SendEvent("ad_start", "zone_id", zoneId, "ad_type", adType, "source", state.lastShownSource);
    state.adCallback = callback;
    state.adShowStartTime = Time::RealSinceStart();
    state.isShowingAd = true;
    state.lastShowAdType = adType;
    state.lastShownZoneId = zoneId;
    state.nextInterstitialTime = state.adShowStartTime + state.interstitialRepeatDelay;
    instance->m_sessionViews++;
    instance->m_cycleViews++;
    bool mayGoOn = instance->m_sessionCap < 0 || instance->m_sessionViews < instance->m_sessionCap;
    if (!mayGoOn || (state.cycle && instance->m_cycleViews >= instance->m_cycleCap)) {
        bool wasQueued = std::erase(state.queue, Ref<AdManager>(instance)) > 0;
        if (mayGoOn && wasQueued)
            state.queue.push_back(instance);
    }
    for (PendingAd& one : state.pendingAds)
        if (one.adManager == instance || one.IsFor(zoneId, adType))
            one.adManager = nullptr;
    instance->DoShowAdForZone(zoneId, adType);
    return true;
}

void AdManager::HandleShowAdFinished(bool shown)
{
    Facade& state = State();
    state.isShowingAd = false;
    auto callback = std::exchange(state.adCallback, {});
    if (!callback)
        return;
    double duration = Time::RealSinceStart() - state.adShowStartTime;
    bool counts = shown || duration > state.successGraceDuration;
    AnalyticsManager::SendEvent("ad_finish", "zone_id", state.lastShownZoneId, "ad_type", state.lastShowAdType,
                                "source", state.lastShownSource, "shown", counts, "duration", float(duration));
    callback(counts);
}

void AdManager::HandleAdFailedToLoad(AdManager& adManager, const std::string& zoneId)
{
    // A service that has just failed goes to the end of the row, so that others are asked first.
    auto& queue = State().queue;
    if (std::erase(queue, Ref<AdManager>(&adManager)) > 0)
        queue.push_back(&adManager);
    std::vector<PendingAd> lost;
    for (PendingAd& one : State().pendingAds)
        if (one.adManager == &adManager && (zoneId.empty() || one.zoneId == zoneId)) {
            one.adManager = nullptr;
            lost.push_back(one);
        }
    for (const PendingAd& one : lost)
        CacheAd(one.zoneId, one.adType);
}

void AdManager::SetConfig(const OnlineAdsConfig& config)
{
    Facade& state = State();
    if (state.instances.empty())
        return;
    if (!config.Queue.empty()) {
        state.queue.clear();
        for (const std::string& id : config.Queue)
            if (AdManager* instance = state.FindById(id))
                state.queue.push_back(instance);
    }
    for (const auto& [id, limits] : config.ManagerConfigDict)
        if (AdManager* instance = state.FindById(id)) {
            instance->m_cycleCap = limits.cycleCap;
            instance->m_sessionCap = limits.sessionCap;
        }
    state.cycle = config.Cycle;
    state.ignoredZones = config.IgnoredZones;
    state.successGraceDuration = config.SuccessGraceDuration;
    state.interstitialInitialDelay = config.InterstitialInitialDelay;
    state.interstitialRepeatDelay = config.InterstitialRepeatDelay;
    state.nextInterstitialTime = Time::RealSinceStart() + state.interstitialInitialDelay;
}

} // namespace vantrel
