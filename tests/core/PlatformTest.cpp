// What the game asks of the device, and what it tells.
#include "core/AnalyticsManager.h"
#include "core/AppInfo.h"
#include "engine/system/Files.h"
#include "platform/Device.h"
#include "tests/TestGame.h"

using namespace vantrel;

using PlatformTest = TestGame;

TEST_F(PlatformTest, EventsAreWrittenDownAndNumbersCoarseWhereTheServiceWantsIt)
{
    AnalyticsManager::SendEvent("early");
    EXPECT_EQ(AnalyticsManager::GetBucketValue(149, 50), "149");
    Object& coarse = Object::Create("coarse");
    coarse.AddComponent<AnalyticsManager_None>();
    for (auto [value, text] :
         {std::pair{0.0f, "none"}, {-3, "none"}, {NAN, "none"}, {49.9f, "<50"}, {50, "50"}, {149, "100"}})
        EXPECT_EQ(AnalyticsManager::GetBucketValue(value, 50), text) << value;
    DestroyNow(&coarse);

    Object::Create("exact").AddComponent<AnalyticsManager_Engine>();
    EXPECT_EQ(AnalyticsManager::GetBucketValue(149, 50), "149");
    AnalyticsManager::SendEvent("rank_up", "rank", 4, "platform", Platform::GooglePlay, "rank", 5, "rest");
    std::string story = Files::Read(Files::InData("analytics.log")).value_or("");
    EXPECT_NE(story.find("  rank_up: platform GooglePlay, rank 5\n"), story.npos) << story;
}

TEST_F(PlatformTest, OnlyWebAddressesAreOpened)
{
    EXPECT_FALSE(platform::Device::OpenWebAddress("file:///etc/passwd"));
    EXPECT_FALSE(platform::Device::OpenWebAddress("--help"));
    EXPECT_TRUE(platform::Device::OpenWebAddress("https://example.org/?a=1&b=$(x)"));
}
