// Adverts without a service, for trying out what the game does around them: each lasts a while and ends as told.
#pragma once

#include "core/AdManager.h"
#include "engine/object/Asset.h"

namespace vantrel {

class AdManager_Test : public AdManager {
    COMPONENT(AdManager_Test, AdManager)
public:
    struct TestReward {
        RECORD(TestReward)
        // What GiftManager::FindReward takes: the name of an item, "coins" or "random".
        std::string id;
        int amount = 0;
    };

    std::string testId = "ua";
    std::vector<std::string> excludedZoneIds;
    bool testCanShowVideo = true;
    float testShowVideoDuration = 3;
    bool testShowVideoError = false;
    bool testCanShowPlayable = true;
    float testShowPlayableDuration = 3;
    bool testShowPlayableError = false;
    bool testCanShowOffer = true;
    float testShowOfferDuration = 3;
    std::vector<TestReward> testRewards;
    float testRewardDelay = 0.25f;

    std::string Id() const override { return testId; }
    bool CanShowAdForZone(const std::string& zoneId, AdType adType) const override;

protected:
    void OnCreated() override;
    void OnFrame() override;
    void DoShowAdForZone(const std::string& zoneId, AdType adType) override;

private:
    Routine Show(float duration, bool shown, bool brings);
    void GrantRewards();

    bool m_isVideoAvailable = false;
};

} // namespace vantrel
