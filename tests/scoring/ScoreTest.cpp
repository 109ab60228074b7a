// The score on the screen: every stunt's points arrive in the run exactly once, whatever happens on the way.
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/sound/Mixing.h"
#include "engine/system/Preferences.h"
#include "missions/MissionManager.h"
#include "player/Player.h"
#include "scoring/challenges/BasicChallenges.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/stunts/StuntManager.h"
#include "threats/RisingSoundEffect.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/run/GUIPiece_GameChallengeAttack.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/HUDPieces.h"
#include "world/Location.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class ScoreTest : public TestGame {
protected:
    // Far more than the hero's metres can bring in that time.
    static constexpr int Many = 1000000;

    ScoreTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunFrames(90);
        // While the commentator talks no stunt is shown, so he has said everything before.
        CommentManager::Instance()->ForAllComments([](Comment& comment) { Preferences::SetInt(comment.Name(), 1); });
        for (int i = 0; i < 2; i++) {
            Press(Key::Return);
            RunFrames(60);
        }
        piece = GUIPiece::Get<GUIPiece_GameScore>();
        StuntManager::Instance()->SetTemporaryMaxCombo(5);
    }
    static void Press(Key key)
    {
        Input::PressKey(key, true);
        RunFrames(2);
        Input::PressKey(key, false);
    }
    static void Score(int millions) { StuntManager::Instance()->AddScore(millions * Many, "STUNT_GRIND", 1, false); }
    static int Millions() { return Mission::Instance()->Score() / Many; }
    static void GoTo(const char* address)
    {
        auto& mission = *Content::Load<Mission>(address);
        MissionManager::Instance()->StartTemporaryMission(mission);
        auto isThere = [&] {
            return Mission::Instance() && Mission::Instance()->Name() == mission.Name() && Player::Instance() &&
                   GUIScreenManager::CurrentScreen() == GUIScreen::Get<GUIScreen_Game>();
        };
        for (int frame = 0; frame < 1200 && !isThere(); frame++)
            RunFrames();
        ASSERT_TRUE(isThere());
    }
    int Popups() const
    {
        return int(piece->stuntNode->GetObject().GetComponentsInChildren<GUIGameScoreStunt>().size());
    }

    GUIPiece_GameScore* piece;
};

} // namespace

TEST_F(ScoreTest, StuntsFlyIntoTheScoreOneAfterTheOther)
{
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
    ASSERT_TRUE(piece->IsShowing());
    Score(1);
    Score(10);
    EXPECT_EQ(Popups(), 2);
    EXPECT_EQ(Millions(), 0);
    RunFrames(110);
    EXPECT_EQ(Millions(), 2) << "at the combo at which it was scored";
    RunFrames(150);
    EXPECT_EQ(Millions(), 32);
    EXPECT_EQ(Popups(), 0);
    EXPECT_EQ(piece->comboLabel->GetText(), "3");
    EXPECT_EQ(piece->pointsLabel->GetText().substr(0, 5), "32,00");
    EXPECT_EQ(piece->pointsLabel->GetText().back(), '0');
}

TEST_F(ScoreTest, NothingIsLostWhenTheComboBreaksOrTheGameIsPaused)
{
    for (int i = 0; i < 3; i++)
        Score(1);
    StuntManager::Instance()->BreakCombo();
    EXPECT_EQ(Millions(), 2 + 3 + 4);
    EXPECT_EQ(Popups(), 0);
    EXPECT_TRUE(piece->comboGlassBrokenObject->IsActiveInHierarchy());
    RunFrames(120);
    EXPECT_FALSE(piece->comboTransition->IsShowing());

    Score(1);
    Press(Key::Escape);
    RunFrames(5);
    ASSERT_TRUE(Mission::Instance()->IsPaused());
    EXPECT_EQ(Millions(), 9 + 2);
    Score(1);
    EXPECT_EQ(Millions(), 9 + 2 + 3) << "at once, without a popup";
}

TEST_F(ScoreTest, MoreThanCanBeShownCountAtOnce)
{
    for (int i = 0; i < piece->maxActiveStunts + 2; i++)
        Score(1);
    EXPECT_EQ(Popups(), piece->maxActiveStunts);
    EXPECT_EQ(Millions(), 4 + 5);
}

TEST_F(ScoreTest, WhatIsWorthMoreThanAllThatIsReadTakesThePlaceOfTheLast)
{
    Score(1);
    Score(1);
    Score(2);
    EXPECT_EQ(Millions(), 2 * 4) << "it isn't shown, and counts at once";
    Score(3);
    EXPECT_EQ(Popups(), 2);
    EXPECT_EQ(Millions(), 2 * 4 + 3) << "the last one has left";
}

TEST_F(ScoreTest, TheCreditsShowNoScore)
{
    Mission::Instance()->As<Mission_Escape>()->AddScore(500, false);
    GoTo("missions/WorldCredits");
    EXPECT_FALSE(piece->IsShowing());
    EXPECT_FALSE(GUIPiece::Get<GUIPiece_GameDistance>()->IsShowing());
}

TEST_F(ScoreTest, ARideWithoutStuntPointsHasNoCombo)
{
    GoTo("missions/events/EventTailwind");
    Score(1);
    // The score goes and comes back, as around a photo.
    piece->Hide();
    RunFrames(60);
    piece->Show();
    EXPECT_TRUE(piece->distanceTransition->IsShowing());
    EXPECT_FALSE(piece->comboTransition->IsShowing());
}

TEST_F(ScoreTest, NothingCountsForAGoalAgainstTheClockBeforeItIsShown)
{
    GoTo("missions/events/EventToDo");
    auto& board = *GUIPiece::Get<GUIPiece_GameChallengeAttack>();
    auto goal = [] { return Mission::Instance()->GetComponentInChildren<Challenge_Count>(true); };
    auto waitUntilShown = [&](bool isShown) {
        for (int frame = 0; frame < 600 && board.challengeTransition->IsShowing() != isShown; frame++)
            RunFrames();
        return board.challengeTransition->IsShowing() == isShown;
    };
    ASSERT_TRUE(waitUntilShown(true));
    goal()->Complete();
    ASSERT_TRUE(waitUntilShown(false));
    EXPECT_FALSE(goal()->GetObject().IsActive());
    ASSERT_TRUE(waitUntilShown(true));
    EXPECT_TRUE(goal()->GetObject().IsActive());
}

TEST_F(ScoreTest, TheComboIsTrueWhileSomebodyTalks)
{
    Score(1);
    GUIPiece_GameScore::SuppressStyleText = true;
    Score(1);
    EXPECT_EQ(Popups(), 1);
    EXPECT_EQ(piece->comboLabel->GetText(), "3");
}

TEST_F(ScoreTest, WhatIsReadIsSeenToGoWhenSomebodyTalks)
{
    Score(1);
    Score(1);
    RunFrames(20);
    GUIPiece_GameScore::SuppressStyleText = true;
    RunFrames(3);
    EXPECT_EQ(Millions(), 2 + 3) << "it counts at once";
    EXPECT_EQ(Popups(), 2);
    // The names of the stunts still go, also if the talk is over before that.
    GUIPiece_GameScore::SuppressStyleText = false;
    RunFrames(12);
    EXPECT_EQ(Popups(), 0);
    Score(1);
    RunFrames(20);
    EXPECT_EQ(Popups(), 1);
}

TEST_F(ScoreTest, TheComboRingsHigherAsItGrowsAndFromTheBottomAfterABreak)
{
    const auto& row = piece->comboUpEffect->GetComponent<RisingSoundEffect>()->sounds;
    auto score = [&] {
        RunFrames(2);
        Score(1);
        Mixing& mixing = Mixing::Get();
        auto lock = mixing.Lock();
        std::string heard;
        for (const Voice& voice : mixing.voices)
            for (size_t note = 0; note < row.size(); note++)
                if (voice.frame == mixing.FrameClock() && voice.samples == row[note]->clip->Samples())
                    heard += Concat(note, " ");
        return heard + "| ";
    };
    std::string heard;
    for (int i = 0; i < 5; i++)
        heard += score();
    EXPECT_EQ(heard, "0 | 1 | 2 | 3 | | ") << "as long as it grows";
    StuntManager::Instance()->BreakCombo();
    heard = score();
    heard += score();
    EXPECT_EQ(heard, "0 | 1 | ");
}

// A ride may end while coins are shown. The counter must not take them for still shown then, or the next coins would be
// missing.
TEST_F(ScoreTest, CoinsAreSeenAgainInTheNextRide)
{
    auto& coins = *GUIPiece::Get<GUIPiece_GameCoinCount>();
    for (int ride = 0; ride < 2; ride++) {
        coins.SetCoinCount(100 + ride);
        RunFrames(2);
        EXPECT_TRUE(coins.transition->IsShowing()) << ride;
        coins.Hide();
        RunFrames(60);
        coins.Show();
        RunFrames(2);
        EXPECT_FALSE(coins.transition->IsShowing()) << ride;
    }
}
