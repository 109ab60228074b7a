// What a player has earned: goals become stars, full rows another rank, and boxes show what is his by then.
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/system/Files.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Products.h"
#include "save/ProgressRecords.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/run/GUIScreen_Rank.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class RankTest : public TestGame {
protected:
    RankTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        Controls::SetScheme(ControlScheme::Controller);
    }

    static bool RunUntil(const std::function<bool()>& condition, int seconds = 30)
    {
        for (int frame = 0; frame < seconds * 60 && !condition(); frame++)
            RunFrames();
        return condition();
    }
    template <class T>
    static bool IsOn()
    {
        return GUIScreenManager::CurrentScreen() && !GUIScreenManager::IsBlocked() &&
               GUIScreenManager::CurrentScreen() == GUIScreen::Get<T>();
    }
    static void Press(Key key)
    {
        Input::PressKey(key, true);
        RunFrames(2);
        Input::PressKey(key, false);
        RunFrames(2);
    }
    // All three medals of the first world.
    static void WinMedals()
    {
        SaveGameManager::AddLeaderboardEntry(
            Mission::Instance()->MissionId(),
            SaveGameManager::GenerateLeaderboardEntry("", "Torvik", 200000, Difficulty::Easy, ""));
    }
    // Opens what comes, by keys alone, until the way on is there. Gives the number of boxes.
    static int WatchToTheEnd(const std::function<void()>& everyFrame = {})
    {
        auto* screen = GUIScreen::Get<GUIScreen_Rank>();
        auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
        int boxes = 0;
        for (int frame = 0; frame < 120 * 60 && !screen->homeButtonTransition->IsShown(); frame++) {
            RunFrames();
            if (everyFrame)
                everyFrame();
            bool isBox = Interface::Selected() == &gifts->giftButton->GetObject();
            if (isBox || Interface::Selected() == &gifts->continueButton->GetObject()) {
                boxes += isBox;
                Press(Key::Return);
            }
        }
        EXPECT_TRUE(screen->homeButtonTransition->IsShown());
        return boxes;
    }
};

} // namespace

// Whenever the game is killed, what stands in the file is whole: goals with the ranks and presents that they bring.
TEST_F(RankTest, AGoalIsSavedWithAllThatItBrings)
{
    std::string world = Mission::Instance()->MissionId();
    std::string path = Files::InData("saves/default"), last;
    WinMedals();
    ASSERT_FALSE(GUIScreen_Rank::CanSkipScreen());
    GUIScreen_Rank::Show();
    std::string seen;
    int boxes = WatchToTheEnd([&] {
        std::string bytes = Files::Read(path).value_or("");
        if (bytes == std::exchange(last, bytes))
            return;
        SaveGame saved;
        ASSERT_TRUE(saved.Load(path));
        int stars = 0;
        for (const char* medal : {"Medal_Bronze", "Medal_Silver", "Medal_Gold"})
            stars += saved.GetMedalIsFinalised(world, medal);
        seen += Concat(stars);
        // The second rank takes one star, the third one two more.
        EXPECT_EQ(saved.Coins(), stars == 0 ? 0 : stars < 3 ? 100 : 200);
        EXPECT_EQ(saved.GetItem("BoosterRockets").Count, stars > 0);
        EXPECT_EQ(saved.GetItem("CostumeCook").Count, stars == 3);
    });
    EXPECT_EQ(boxes, 5);
    EXPECT_NE(seen.find("123"), std::string::npos) << seen;
    EXPECT_EQ(RankManager::Rank(), 3);
    EXPECT_EQ(SaveGameManager::Coins(), 200);
    EXPECT_TRUE(GUIScreen_Rank::CanSkipScreen());
    Press(Key::Return);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
}

TEST_F(RankTest, EachNewRankIsShownOnceHoweverItIsReached)
{
    struct Case {
        const char* what;
        int highestRank;
        int starsForBronze;
        int boxes;
        int rank;
    };
    // Three presents come with the second rank, two with the third, three with the fourth.
    const Case cases[] = {
        {"stars beyond the highest rank", 2, 1, 3, 2},
        {"a goal that passes two ranks at once", 3, 5, 5, 3},
        {"stars that don't fill the row that is shown", 4, 4, 8, 4},
    };
    RankManager& ranks = *RankManager::Instance();
    auto descriptors = ranks.rankDescriptors;
    MissionMedal& bronze = *MissionManager::Instance()->mainMissions[0]->medals[0];
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        SaveGameManager::ResetProgress();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        ranks.rankDescriptors = {descriptors.begin(), descriptors.begin() + test.highestRank};
        bronze.rewardStars = test.starsForBronze;
        ranks.Load();
        ASSERT_EQ(RankManager::Rank(), 1);
        WinMedals();
        GUIScreen_Rank::Show();
        EXPECT_EQ(WatchToTheEnd(), test.boxes);
        EXPECT_EQ(RankManager::Rank(), test.rank);
        Press(Key::Return);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

TEST_F(RankTest, PresentsFollowEachOther)
{
    auto* gifts = GUIPiece::Get<GUIPiece_Gift>();
    int finished = 0;
    gifts->FinishedShowingGifts.Add({gifts, [&] { finished++; }});
    // Nothing to show, and nothing but worlds, are over at once.
    gifts->ShowGiftsForPendingRewards({});
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(gifts->IsShowing());
    // What comes meanwhile waits its turn. What is his is shown without a box.
    GiftManager& manager = *GiftManager::Instance();
    manager.ClaimReward(*manager.FindReward("coins", 100), "one", "", {});
    auto& set = *ItemManager::Instance()->GetItem("Item_Collection_Kitchen")->As<Item_Collection>();
    gifts->ShowCollection(set);
    std::string opened;
    for (int frame = 0; frame < 60 * 60 && finished < 2; frame++) {
        RunFrames();
        bool isBox = Interface::Selected() == &gifts->giftButton->GetObject();
        if (isBox || gifts->continueButtonTransition->IsShown()) {
            opened += isBox ? "box " : "next ";
            Press(Key::Return);
        }
    }
    std::string expected = "box next ";
    for (size_t i = 0; i < set.items.size(); i++)
        expected += "next ";
    EXPECT_EQ(opened, expected);
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(SaveGameManager::Coins(), 100);
    EXPECT_TRUE(RunUntil([&] { return !gifts->GetObject().IsActive(); }));
}
