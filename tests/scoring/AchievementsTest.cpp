// What an account watches while somebody plays.
#include "engine/content/Content.h"
#include "engine/gui/Label.h"
#include "engine/system/Files.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "platform/AccountService.h"
#include "save/SaveGame.h"
#include "save/online/OnlineAccount.h"
#include "scoring/RankManager.h"
#include "scoring/achievements/Statistics.h"
#include "threats/obstacles/EffectTrigger.h"
#include "threats/obstacles/ElectricityTrigger.h"
#include "threats/obstacles/FXElectricityArc.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/net/GUIScreen_OnlineSignIn.h"
#include "ui/net/OnlineScreens.h"

#include "tests/scoring/ChallengeGame.h"
#include "tests/ui/PlayedGame.h"

using namespace vantrel;
using platform::AccountService;

namespace {

class StatisticsTest : public ChallengeGame {
protected:
    template <class Kind>
    static Kind& Watch(int& count)
    {
        Kind& statistic = Object::Create("statistic").AddComponent<Kind>();
        statistic.Incremented.Add([&count](OnlineStatistic&, int amount) { count += amount; });
        statistic.Load();
        return statistic;
    }
};

class AchievementsTest : public PlayedGame {
protected:
    AchievementsTest() { Instantiate(Content::Load<Object>("scenes/Start")); }
    static double Progress(const char* id) { return AccountService::Achievements()[id]; }
    // The title that is open here takes in what was bought on another computer.
    static void TakeInFromElsewhere(std::initializer_list<const char*> items)
    {
        SaveGame elsewhere;
        for (const char* item : items)
            elsewhere.BuyItem(0, item, 1, "");
        Files::Write(AccountService::Folder() + "/snapshots/default", elsewhere.ToBytes());
        EXPECT_TRUE(RunUntil([&] { return SaveGameManager::GetItem(*items.begin()).Count > 0; }));
    }
};

} // namespace

TEST_F(StatisticsTest, EffectsCountByTheirCategories)
{
    Player &hero = Hero("hero"), &goat = Hero("goat");
    auto& owl = Object::Create("owl", nullptr, false).AddComponent<EffectTrigger>();
    owl.effectCategory = "owl";
    auto& stone = Thing<MultiEffectTrigger>("moonstone");
    int all = 0, some = 0;
    auto& any = Watch<OnlineStatistic_TriggerEffect>(all);
    auto& owls = Watch<OnlineStatistic_TriggerEffect>(some);
    owls.effectCategory = "owl";
    owls.playerCategory = "goat";
    auto play = [&] {
        for (Player* player : {&hero, &goat}) {
            EffectTrigger::OnPlayerTriggerEffect.Raise(*player, owl);
            MultiEffectTrigger::PlayerTriggeredMultiEffect.Raise(*player, stone);
        }
    };
    play();
    EXPECT_EQ(all, 4);
    EXPECT_EQ(some, 1);
    any.Unload();
    play();
    any.Load();
    any.Load();
    play();
    EXPECT_EQ(all, 8);
}

TEST_F(StatisticsTest, ZapsFromOnePlaceCountOnce)
{
    Player& hero = Hero();
    ElectricityTrigger* crystals[2];
    for (ElectricityTrigger*& crystal : crystals)
        crystal = &Object::Create("crystal", nullptr, false).AddComponent<ElectricityTrigger>();
    int zaps = 0;
    Watch<OnlineStatistic_Zap>(zaps);
    for (auto [crystal, count] : {std::pair(0, 1), {0, 1}, {1, 2}, {0, 3}}) {
        FXElectricityArc::PlayerZapBegin.Raise(hero, crystals[crystal]);
        EXPECT_EQ(zaps, count);
    }
    ElectricityTrigger::Disabled.Raise(*crystals[0]);
    FXElectricityArc::PlayerZapBegin.Raise(hero, crystals[0]);
    EXPECT_EQ(zaps, 4);
}

// The title may be left open here, and each achievement is told on one computer only.
TEST_F(AchievementsTest, WhatHeReachesOnAnotherComputerIsToldThere)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    static std::string told;
    told.clear();
    AccountService::AchievementUnlocked.Add([](const std::string& id) { told += id + " "; });
    SaveGameManager::BuyItem(0, "CostumeFox", 1, "");
    Files::Write(AccountService::Folder() + "/achievements/elsewhere", "100\tACH_ISLANDS\n");
    TakeInFromElsewhere({"WorldGorge", "CostumeSailor", "CostumeKnight"});
    EXPECT_EQ(told, "");
    // No computer knew that he has three costumes by now: one was bought here, two there.
    GUIScreenManager::PushScreen<GUIScreen_OnlineSignIn>();
    RunFrames(120);
    EXPECT_EQ(told, "ACH_DRESSED ");
}

TEST_F(AchievementsTest, TheirListHasWhatHasJustComeInOnTheTitle)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    SaveGameManager::BuyItem(0, "CostumeFox", 1, "");
    TakeInFromElsewhere({"CostumeSailor", "CostumeKnight"});
    EXPECT_LT(Progress("ACH_DRESSED"), 100);
    OnlineAccount::Instance()->ShowAchievements();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_OnlineAchievements>));
    EXPECT_TRUE(GUIScreen::Get<GUIScreen_OnlineAchievements>()->countLabel->GetText().starts_with("1 /"));
}

TEST_F(AchievementsTest, TheirListBeginsWithTheFirstEachTime)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    auto* screen = GUIScreen::Get<GUIScreen_OnlineAchievements>();
    std::vector<float> heights;
    for (int time = 0; time < 3; time++) {
        OnlineAccount::Instance()->ShowAchievements();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_OnlineAchievements>));
        RunFrames(60);
        auto* first = screen->list->GetElementAt<GUIElement_OnlineAchievement>(0);
        heights.push_back(GUIButton::GetCenter(first->GetObject()).y);
        EXPECT_NEAR(heights.back(), heights.front(), 1);
        GUIScreenManager::PopScreen();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

TEST_F(AchievementsTest, TheyAreReachedWhilePlaying)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    static std::string told;
    told.clear();
    AccountService::AchievementUnlocked.Add([](const std::string& id) { told += id + " "; });
    SaveGameManager::BuyItem(0, "WorldGorge", 1, "");
    RankManager::Instance()->Load(1);
    Mission::MissionStarted.Raise(*MissionManager::Instance()->mainMissions[1]);
    EXPECT_EQ(told, "ACH_ISLANDS ACH_FIRST_PRESENT ACH_WINDY ");
    // An achievement that isn't reached yet tells how far the player is.
    EXPECT_NEAR(Progress("ACH_REGULAR"), 40, 0.01);
    EXPECT_NEAR(Progress("ACH_WANDERER"), 100 / 3.0, 0.01);
    double before = Progress("ACH_DRESSED");
    for (const char* costume : {"CostumeFox", "CostumeSailor"})
        SaveGameManager::BuyItem(0, costume, 1, "");
    EXPECT_NEAR(Progress("ACH_DRESSED") - before, 200 / 3.0, 0.01);
    Ref<OnlineAccount> account = OnlineAccount::Instance();
    account->Deauthenticate();
    RankManager::Instance()->Load(10);
    EXPECT_LT(Progress("ACH_REGULAR"), 100);
    account->Authenticate();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_OnlineSignIn>));
    Tap(*GUIScreen::Get<GUIScreen_OnlineSignIn>()->signInButton);
    ASSERT_TRUE(RunUntil([&] { return account->IsAuthenticated(); }));
    EXPECT_EQ(Progress("ACH_REGULAR"), 100);
}
