#include "missions/AdManager_Test.h"

#include "core/UnscaledTimeInvoker.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "save/SaveGameManager.h"

namespace vantrel {

FIELDS(AdManager_Test::TestReward, id, amount)
FIELDS(AdManager_Test, testId, excludedZoneIds, testCanShowVideo, testShowVideoDuration, testShowVideoError,
       testCanShowPlayable, testShowPlayableDuration, testShowPlayableError, testCanShowOffer, testShowOfferDuration,
       testRewards, testRewardDelay)

void AdManager_Test::OnCreated()
{
    Super::OnCreated();
    m_isVideoAvailable = testCanShowVideo;
}

void AdManager_Test::OnFrame()
{
    if (m_isVideoAvailable == testCanShowVideo)
        return;
    m_isVideoAvailable = testCanShowVideo;
    if (m_isVideoAvailable)
        HandleAdLoaded();
}

bool AdManager_Test::CanShowAdForZone(const std::string& zoneId, AdType adType) const
{
    if (Contains(excludedZoneIds, zoneId))
        return false;
    return adType == AdType::Video      ? m_isVideoAvailable
           : adType == AdType::Playable ? testCanShowPlayable
           : adType == AdType::Offer    ? testCanShowOffer
                                        : false;
}

void AdManager_Test::DoShowAdForZone(const std::string&, AdType adType)
{
    if (adType == AdType::Video)
        StartRoutine(Show(testShowVideoDuration, !testShowVideoError, false));
    else if (adType == AdType::Playable)
        StartRoutine(Show(testShowPlayableDuration, !testShowPlayableError, false));
    else if (adType == AdType::Offer)
        StartRoutine(Show(testShowOfferDuration, true, !testRewards.empty()));
}

Routine AdManager_Test::Show(float duration, bool shown, bool brings)
{
    co_await WaitForRealtimeSeconds(duration);
    co_await WaitForFrames(100);
    if (brings)
        UnscaledTimeInvoker::Invoke({this, &AdManager_Test::GrantRewards}, testRewardDelay);
    HandleShowAdFinished(shown);
}

void AdManager_Test::GrantRewards()
{
    for (const TestReward& reward : testRewards)
        SaveGameManager::AddPendingReward(SaveGameManager::GenerateUniqueTransactionId("testad-"), reward.id,
                                          reward.amount, "");
}

} // namespace vantrel
