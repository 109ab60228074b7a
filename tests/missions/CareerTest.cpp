// The whole game: missions begin, end in every way, and what they bring stays.
#include "engine/content/Content.h"
#include "engine/system/Files.h"
#include "missions/Boosters.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "player/PlayerManager.h"
#include "save/ProgressRecords.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/ChallengeManager.h"
#include "tests/ui/PlayedGame.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "world/Location.h"

#include <sys/wait.h>
#include <unistd.h>

using namespace vantrel;

namespace {

class CareerTest : public PlayedGame {
protected:
    CareerTest() { Instantiate(Content::Load<Object>("scenes/Start")); }

    static bool IsRiding() { return IsOn<GUIScreen_Game>() && Player::Instance(); }
    static void TickOffGoals()
    {
        for (IObjective* objective : ChallengeManager::Instance()->GetAllUnfinalisedObjectives())
            ChallengeManager::FinaliseObjective(*objective);
        RankManager::Instance()->Load();
    }
};

TEST_F(CareerTest, ARunBringsMedalsStarsAndRanksOnce)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    Mission& mission = *Mission::Instance();
    EXPECT_EQ(mission.Name(), MissionManager::Instance()->mainMissions[0]->Name());
    mission.Begin();
    ASSERT_TRUE(RunUntil(IsRiding));
    SaveGameManager::AddLeaderboardEntry(
        mission.MissionId(), SaveGameManager::GenerateLeaderboardEntry("", "Torvik", 9000000, Difficulty::Easy, ""));
    int coins = SaveGameManager::Coins();
    mission.AddCoins(7);
    mission.Finish();
    EXPECT_FALSE(SaveGameManager::IsModified()) << "what it has brought outlives a power failure";
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    GUIButton& submit = *GUIScreen::Get<GUIScreen_GameOver>()->submitButton;
    submit.OnPress(true);
    submit.OnPress(false);
    TickOffGoals();
    EXPECT_EQ(mission.CurrentStars(), 3);
    EXPECT_EQ(RankManager::Rank(), 3);
    // A rocket came with the second rank.
    const auto& rockets = *ItemManager::Instance()->GetItem("BoosterRockets")->As<Item_Booster>();
    EXPECT_FALSE(SaveGameManager::IsModified());
    EXPECT_EQ(rockets.CurrentCount(), 1);
    // The next run finds nothing left to give.
    mission.Restart();
    ASSERT_TRUE(RunUntil(IsRiding));
    mission.Finish();
    EXPECT_EQ(rockets.CurrentCount(), 1);
    EXPECT_EQ(SaveGameManager::Coins(), coins + 7);
}

TEST_F(CareerTest, AMissionForOneRunGivesWayToTheMainOne)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    MissionManager& manager = *MissionManager::Instance();
    std::string main = Mission::Instance()->Name();
    std::vector<Ref<Mission>> temporary = manager.eventMissions;
    temporary.push_back(manager.creditsMission);
    for (const Ref<Mission>& mission : temporary) {
        SCOPED_TRACE(mission->Name());
        manager.StartTemporaryMission(*mission);
        ASSERT_TRUE(RunUntil(IsRiding));
        EXPECT_EQ(Mission::Instance()->Name(), mission->Name());
        Mission::Instance()->Restart();
        ASSERT_TRUE(RunUntil([] { return !IsRiding(); }));
        ASSERT_TRUE(RunUntil(IsRiding));
        EXPECT_EQ(Mission::Instance()->Name(), mission->Name());
        Mission::Instance()->Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        EXPECT_EQ(Mission::Instance()->Name(), main);
    }
}

TEST_F(CareerTest, EveryBoosterOfTheStartDoesSomething)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    Mission& mission = *Mission::Instance();
    mission.Begin();
    ASSERT_FALSE(mission.startingBoosters.empty());
    for (const Ref<Item_Booster>& booster : mission.startingBoosters) {
        SCOPED_TRACE(booster->Name());
        SaveGameManager::BuyItem(0, booster->Name(), 1, "test-" + booster->Name());
        ASSERT_TRUE(RunUntil([&] { return mission.IsRunning(); }));
        mission.SelectStartingBooster(booster);
        ASSERT_TRUE(RunUntil(IsRiding));
        EXPECT_EQ(booster->CurrentCount(), 0);
        RunFrames(30);
        ASSERT_TRUE(Item_Booster::Instance());
        EXPECT_EQ(Item_Booster::Instance()->Name(), booster->Name());
        mission.Restart();
    }
}

TEST_F(CareerTest, BoostersAreOfferedOnlyWhereTheyBringSomething)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    Mission& mission = *Mission::Instance();
    MissionStartingMount& mount = *mission.startingMounts.back();
    mount.SetIsFinalised(true);
    auto canUse = [](const char* name) { return ItemManager::Instance()->GetItem(name)->As<Item_Booster>()->CanUse(); };
    struct {
        const char* name;
        bool burns, needsGoat;
    } const beginnings[] = {
        {"Sled", true, true}, {"Snowball", false, true}, {"Bed", false, true}, {"Goat", true, false}};
    for (auto [name, burns, needsGoat] : beginnings) {
        SCOPED_TRACE(name);
        mount.startingMountAssetRef = {Concat("missions/mounts/", name)};
        mission.Loadout().SelectStartingMount(mount);
        ASSERT_TRUE(RunUntil([&] { return mission.GetCurrentStartingMount(); }));
        EXPECT_EQ(canUse("BoosterBlueFire"), burns);
        EXPECT_EQ(canUse("BoosterGoat"), needsGoat);
        EXPECT_TRUE(canUse("BoosterEagle"));
    }
    // Caught, the hero has lost the goat that he began on, and can use another one.
    PlayerManager::SpawnPlayer(Content::Load<Player>("player/HeroDead"), PlayerManager::PlayerType::Human_Local,
                               mission.StartPos(), {});
    EXPECT_TRUE(canUse("BoosterWeatherGoat"));
}

TEST_F(CareerTest, AWorldThatCannotBeLoadedGivesWayToTheFirst)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    MissionManager& manager = *MissionManager::Instance();
    Ref<Mission> broken = manager.mainMissions[1];
    broken->location.AssetGUID = "world/Nowhere";
    manager.SelectMainMission(*broken, true);
    EXPECT_TRUE(manager.IsLoadingMission());
    manager.StartTemporaryMission(*manager.mainMissions[2]);
    EXPECT_NE(TakeErrors().find("Already loading a mission"), std::string::npos);
    ASSERT_TRUE(RunUntil([&] { return !manager.IsLoadingMission() && IsOn<GUIScreen_Title>(); }));
    EXPECT_NE(TakeErrors().find("Could not load mission: " + broken->Name()), std::string::npos);
    EXPECT_EQ(Mission::Instance()->Name(), manager.mainMissions[0]->Name());
    Mission::Instance()->Begin();
    EXPECT_TRUE(RunUntil(IsRiding));
}

int s_stepsToLive;

// The game is killed at each step of each write in turn.
TEST_F(CareerTest, AKilledGameHasBothPriceAndGoodsOrNeither)
{
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    std::string id = Mission::Instance()->MissionId();
    SaveGameManager::AddCoins(100, "start");
    SaveGameManager::Save();
    std::string path = Files::InData("saves/default");
    std::string before = Files::Read(path).value();
    int kills = 0, boughtAndKilled = 0;
    for (bool hasEnded = false; !hasEnded; kills++) {
        SCOPED_TRACE(kills);
        ASSERT_TRUE(Files::Write(path, before));
        pid_t child = fork();
        if (child == 0) {
            s_stepsToLive = kills;
            Files::betweenSteps = [](const char*) {
                if (s_stepsToLive-- == 0)
                    _exit(1);
            };
            SaveGameManager::BuyItem(60, "CostumeSailor", 1, "shop");
            SaveGameManager::Save();
            GiftManager& gifts = *GiftManager::Instance();
            gifts.FindReward("coins", 500)->GiveToPlayer("gift");
            SaveGameManager::Save();
            SaveGameManager::AddLeaderboardEntry(
                id, SaveGameManager::GenerateLeaderboardEntry("", "Torvik", 9000000, Difficulty::Easy, ""));
            TickOffGoals();
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        hasEnded = WEXITSTATUS(status) == 0;
        SaveGame saved;
        ASSERT_TRUE(saved.Load(path));
        int isBought = saved.GetItem("CostumeSailor").Count;
        int isGiven = saved.HasTransaction("gift");
        // Each medal has its star. The second rank takes one, the third one two more.
        int stars = 0;
        for (const char* medal : {"Medal_Bronze", "Medal_Silver", "Medal_Gold"})
            stars += saved.GetMedalIsFinalised(id, medal);
        int ranks = stars == 0 ? 0 : stars < 3 ? 1 : 2;
        EXPECT_EQ(saved.Coins(), 100 - 60 * isBought + 500 * isGiven);
        EXPECT_EQ(saved.GetItem("BoosterRockets").Count, ranks > 0);
        EXPECT_EQ(saved.GetItem("CostumeCook").Count, ranks == 2);
        boughtAndKilled += isBought && !hasEnded;
        EXPECT_TRUE(!hasEnded || (isBought && isGiven && ranks == 2));
    }
    EXPECT_GT(boughtAndKilled, 5);
}

} // namespace
