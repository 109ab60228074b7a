#include "core/BundleManager.h"
#include "engine/system/Preferences.h"
#include "missions/Boosters.h"
#include "missions/EventCalendar.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "player/Player.h"
#include "presentation/audio/MusicLayer.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/BasicChallenges.h"
#include "tests/TestGame.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/missions/TimedMissions.h"

#include <nlohmann/json.hpp>

using namespace vantrel;

namespace {

class MissionsTest : public TestGame {
protected:
    MissionsTest()
    {
        Object::Create("Bundles").AddComponent<BundleManager>();
        Object::Create("Save").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
        items = &Object::Create("Items").AddComponent<ItemManager>();
        mission = &Template<Mission_Escape>("World");
        SaveGameManager::CreateMission("World", mission->Units(), mission->Sorting());
    }

    // As a template is: never active.
    template <class T>
    static T& Template(const char* name)
    {
        return Object::Create(name, nullptr, false).AddComponent<T>();
    }
    MissionMedal& AddMedal(const char* name, int score, int stars = 1)
    {
        auto& medal = Template<MissionMedal>(name);
        medal.mission = mission;
        medal.score = score;
        medal.rewardStars = stars;
        mission->medals.push_back(&medal);
        SaveGameManager::CreateMedal("World", name);
        return medal;
    }
    static void AddScore(int score)
    {
        SaveGameManager::AddLeaderboardEntry(
            "World", SaveGameManager::GenerateLeaderboardEntry("", "Torvik", score, Difficulty::Easy, ""));
    }
    static std::string NamesOf(const Mission::ChallengeList& list)
    {
        std::string names;
        for (const Ref<Challenge>& challenge : list)
            names += challenge->Name() + " ";
        return names;
    }

    Ref<ItemManager> items;
    Ref<Mission_Escape> mission;
};

TEST_F(MissionsTest, AskForWhatIsEquippedAndThenForTheirOwn)
{
    auto goal = [](const char* name, bool isMirrored = false, int rank = 0) {
        auto& challenge = Template<Challenge_Count>(name);
        challenge.mirrorMode = isMirrored;
        challenge.baseRequirements.rank = rank;
        return Ref<Challenge>(&challenge);
    };
    auto& hat = Template<Item>("hat");
    auto& boots = Template<Item>("boots");
    hat.challenges = {goal("hat1"), goal("hat2")};
    boots.challenges = {goal("boots1")};
    mission->challenges = {goal("locked", true, 9), goal("back", true), goal("down1"), goal("down2")};
    for (Item* item : {&hat, &boots}) {
        ItemSet& set = items->itemSets.emplace_back();
        set.name = item->Name();
        set.items = {item};
    }
    items->Load(false);
    EXPECT_EQ(NamesOf(mission->GenerateChallengeList()), "hat1 boots1 down1 ");
    hat.challenges[0]->Complete();
    boots.challenges[0]->Complete();
    EXPECT_EQ(NamesOf(mission->GenerateChallengeList()), "hat2 down1 down2 ");
    mission->Loadout().SetMirrorMode(true);
    EXPECT_EQ(NamesOf(mission->GenerateChallengeList()), "hat2 back locked ");
}

TEST_F(MissionsTest, MedalsAreForScoresThatBeatTheirs)
{
    auto& bronze = AddMedal("Medal_Bronze", 1000, 3);
    AddMedal("Medal_Silver", 2000);
    AddMedal("Medal_Gold", 9000);
    EXPECT_FALSE(bronze.IsComplete());
    AddScore(1000);
    EXPECT_FALSE(bronze.IsComplete());
    AddScore(2001);
    EXPECT_EQ(mission->PendingStars(), 2);
    EXPECT_EQ(mission->Scores().GetBestAchievedMedal()->Name(), "Medal_Silver");
    EXPECT_EQ(mission->Scores().GetNextTargetMedal()->Name(), "Medal_Gold");
    bronze.SetIsFinalised(true);
    EXPECT_EQ(mission->CurrentStars(), 3);
    EXPECT_EQ(mission->PendingStars(), 1);

    auto best = SaveGameManager::GetLeaderboard("World")->GetEntry(0);
    std::vector<TargetScore> targets = mission->Scores().GenerateTargetScores(nullptr, best.get());
    ASSERT_EQ(targets.size(), 2u);
    EXPECT_EQ(targets[0].Score, 2001);
    EXPECT_EQ(targets[1].Score, 9000);
    // A medal that was won when it took fewer points isn't promised again.
    mission->medals[2]->SetIsFinalised(true);
    EXPECT_EQ(mission->Scores().GenerateTargetScores(nullptr, best.get()).size(), 1u);
}

TEST_F(MissionsTest, AGoodRunCostsTokensToBeginAgain)
{
    mission->tokensToPlay = 2;
    EXPECT_EQ(mission->TokensToRestart(), 2);
    mission->maxScoreForTokenFreeRestart = 500;
    mission->AddScore(500, false);
    EXPECT_EQ(mission->TokensToRestart(), 0);
    mission->AddScore(1, false);
    EXPECT_EQ(mission->TokensToRestart(), 2);
}

TEST_F(MissionsTest, TheLocalBoardHoldsRivalsAndMedalsToBeWon)
{
    AddMedal("Medal_Gold", 1000);
    AddMedal("Medal_Bronze", 10).SetIsFinalised(true);
    mission->dummyScores = {{"BO", 400, ""}, {"JUNA", 100, ""}};
    AddScore(300);
    AddScore(500);
    LeaderboardGroup group(*mission);
    auto scores = [&] {
        std::string text;
        const ILeaderboard& board = group.GetLocalLeaderboard();
        for (int i = 0; i < board.EntryCount(); i++)
            text += std::to_string(board.GetEntry(i)->Score()) + " ";
        return text;
    };
    EXPECT_EQ(scores(), "1000 500 400 300 100 ");
    EXPECT_EQ(group.PersonalBestScore(), 500);
    for (int score = 501; score < 512; score++)
        AddScore(score);
    group.ClearCachedData();
    EXPECT_EQ(scores(), "1000 511 510 509 508 507 506 505 504 503 ");
    int answers = 0;
    group.FriendsLeaderboardLoaded.Add([&](const LoadedLeaderboard& loaded) {
        answers++;
        EXPECT_EQ(loaded.personalBest->Score(), 511);
    });
    group.LoadLeaderboard(LeaderboardScope::Friends);
    EXPECT_EQ(answers, 1);
}

TEST_F(MissionsTest, TheBoardHasEveryRideThatIsWrittenDownAndNoMedalThatHeHas)
{
    MissionMedal& medal = AddMedal("Medal_Gold", 100);
    auto& boards = Object::Create("Boards").AddComponent<LeaderboardManager>();
    boards.AddLeaderboardGroup(*mission);
    auto group = boards.GetLeaderboardGroup("World");
    EXPECT_EQ(group->GetLocalLeaderboard().EntryCount(), 1);
    AddScore(300);
    EXPECT_EQ(group->GetLocalLeaderboard().EntryCount(), 2);
    medal.SetIsFinalised(true);
    EXPECT_EQ(group->GetLocalLeaderboard().EntryCount(), 1);
}

TEST_F(MissionsTest, RememberWhatTheyAreBegunWith)
{
    mission->Loadout().SelectStartingMount(0);
    EXPECT_EQ(mission->Loadout().GetCurrentStartingMountConfig(), nullptr);
    mission->Loadout().SelectNextMusicTrack();
    for (const char* name : {"feet", "goat", "sled"}) {
        auto& mount = Template<MissionStartingMount>(name);
        mount.mission = mission;
        mission->startingMounts.push_back(&mount);
        mission->musicTracks.push_back(&Template<MusicTrack>(name));
    }
    mission->startingMounts[1]->requiredStars = 5;
    EXPECT_EQ(mission->Loadout().UnlockedStartingMountCount(), 2);
    // A mount that the player doesn't have, as after his progress was replaced, isn't begun with.
    struct {
        int selected, index, next;
    } cases[] = {{-3, 0, 2}, {99, 2, 0}, {1, 0, 2}};
    for (auto& one : cases) {
        mission->Loadout().SelectStartingMount(one.selected);
        EXPECT_EQ(mission->Loadout().GetSelectedStartingMountIndex(), one.index);
        mission->Loadout().SelectNextStartingMount();
        EXPECT_EQ(mission->Loadout().GetSelectedStartingMountIndex(), one.next);
    }
    Preferences::SetString(mission->Loadout().SelectedStartingMountKey(), "gone");
    EXPECT_EQ(mission->Loadout().GetSelectedStartingMountIndex(), 0);
    mission->Loadout().SelectPreviousMusicTrack();
    EXPECT_EQ(mission->Loadout().GetSelectedMusicTrack()->Name(), "sled");
    mission->Loadout().SelectNextMusicTrack();
    EXPECT_EQ(mission->Loadout().GetSelectedMusicTrack()->Name(), "feet");
}

TEST_F(MissionsTest, AChallengeDoneEarlyIsWorthMore)
{
    auto& attack = Template<Mission_ChallengeAttack>("attack");
    EXPECT_EQ(attack.ScoreFor(25, 30), 920);
    EXPECT_EQ(attack.ScoreFor(4, 30), 100);
}

TEST_F(MissionsTest, EventsComeRoundAgain)
{
    EventCalendar& calendar = Content::MakeAsset<EventCalendar>();
    calendar.firstDay = "1970-01-01";
    calendar.events = {{"first", 1}, {"last", 14}};
    constexpr double day = 24 * 60 * 60;
    struct {
        double date;
        bool isFirstOpen, isLastOpen;
        int untilLastOpens;
    } cases[] = {
        {0, true, true, 0}, {2.5 * day, true, false, 252}, {3 * day, false, false, 240}, {14 * day, true, true, 0}};
    for (auto& one : cases) {
        Hashtable events = calendar.EventsAt(one.date);
        EXPECT_EQ(events[0]["is_open"], one.isFirstOpen) << one.date;
        EXPECT_EQ(events[1]["is_open"], one.isLastOpen) << one.date;
        EXPECT_EQ(events[1]["hours_until_open"], one.untilLastOpens) << one.date;
    }
}

using WithoutScreensTest = TestGame;

TEST_F(WithoutScreensTest, TheHeroRidesAllTheSame)
{
    Object* scene = Instantiate(Content::Load<Object>("demo/Slopes"));
    DestroyNow(&scene->GetTransform().Find("Screens")->GetObject());
    MissionManager::Load();
    RunFrames(30);
    Ref<Mission> mission = Mission::Instance();
    mission->Begin();
    RunFrames(180);
    EXPECT_GT(mission->CurrentDistance(), 10);
    mission->Pause();
    EXPECT_FALSE(mission->IsPaused());
    mission->Finish();
    EXPECT_TRUE(mission->IsStopped());
    // After a ride the first call only makes the world anew, and the second one begins the ride.
    mission->Begin();
    RunFrames(30);
    EXPECT_EQ(mission->CurrentDistance(), 0);
    mission->Begin();
    RunFrames(60);
    EXPECT_TRUE(Player::Instance() && mission->IsRunning());
}

} // namespace
