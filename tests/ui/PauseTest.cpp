// A ride waits for its player, and goes on, begins again or ends as he says.
#include "engine/object/App.h"
#include "engine/sound/Mixing.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "tests/ui/PlayedRun.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/HUDPieces.h"

#include <SDL.h>

using namespace vantrel;

namespace {

class PauseTest : public PlayedRun {};

TEST_F(PauseTest, NobodyRidesWithoutHisPlayer)
{
    constexpr int a = 0;
    // A player who has lost his pad on the title and begins by a key is there, and nothing pauses.
    Input::PressPadButton(a, true);
    Input::LosePad();
    Press(Key::Up);
    Ride();
    RunFrames(60);
    EXPECT_FALSE(Run().IsPaused());
    Run().Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    // If the player is away while his ride loads it waits at the start.
    App::SetFocus(false);
    Run().Begin();
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    EXPECT_LT(Run().CurrentDistance(), 20);
    App::SetFocus(true);
    Run().Resume();
    ASSERT_TRUE(RunUntil(IsRiding, 1));
    for (auto goAway : {+[] { App::SetFocus(false); }, +[] { Input::LosePad(); }, +[] { App::Woken.Raise(); }}) {
        Input::PressPadButton(a, true);
        Input::MovePointer({700, 500});
        RunFrames(2);
        goAway();
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
        App::SetFocus(true);
        RunFrames(60);
        EXPECT_TRUE(Run().IsPaused());
        Input::PressPadButton(a, false);
        Run().Resume();
        ASSERT_TRUE(RunUntil(IsRiding, 1));
        RunFrames(60);
        EXPECT_FALSE(Run().IsPaused());
    }
    // A pad that falls asleep while he plays by keys pauses nothing.
    Press(Key::Up);
    Input::LosePad();
    RunFrames(30);
    EXPECT_FALSE(Run().IsPaused());
    // The offer of a second chance waits for a player who has turned away, too.
    Own(*Run().secondChanceBoosters[0]);
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    int caughtAt = Run().CurrentDistance();
    App::SetFocus(false);
    RunFrames(6000);
    EXPECT_LE(Run().CurrentDistance(), caughtAt + 1);
    App::SetFocus(true);
    Input::BeginTouch(1, {60, 300});
    RunFrames(2);
    Input::EndTouch(1);
    RunFrames(60);
    EXPECT_TRUE(Offer());
    EXPECT_TRUE(RunUntil([&] { return !Offer(); }, dead->secondChanceDuration));
}

// A player who has turned to another window may be away for the night.
TEST_F(PauseTest, OnlyWhileHeRidesTheScreenStaysOn)
{
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0);
    Ride();
    EXPECT_FALSE(SDL_IsScreenSaverEnabled());
    App::SetFocus(false);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
    App::SetFocus(true);
    Run().Resume();
    ASSERT_TRUE(RunUntil(IsRiding, 1));
    EXPECT_FALSE(SDL_IsScreenSaverEnabled());
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
    Run().Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

TEST_F(PauseTest, HeCanPauseOnTheWayBackFromAPause)
{
    Ride();
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
    Press(Key::Escape);
    RunFrames(10);
    int distance = Run().CurrentDistance();
    Press(Key::Escape);
    RunFrames(90);
    EXPECT_TRUE(Run().IsPaused());
    EXPECT_LE(Run().CurrentDistance(), distance + 3);
    Press(Key::Escape);
    RunFrames(90);
    EXPECT_FALSE(Run().IsPaused()) << "one press, one pause";
}

TEST_F(PauseTest, ASecondPressOnItsButtonTakesOutNoCamera)
{
    Ride();
    Vec2 place = GUIButton::GetCenter(GUIPiece::Get<GUIPiece_GamePauseToggle>()->pauseButton->GetObject());
    for (int press = 0; press < 2; press++) {
        Input::BeginTouch(1, place);
        RunFrames(2);
        Input::EndTouch(1);
        RunFrames(40);
        EXPECT_TRUE(IsOn<GUIScreen_GamePause>());
    }
}

TEST_F(PauseTest, NobodyCommentsInFrontOfItsCountersOrAfterTheRide)
{
    auto* words = GUIPiece::Get<GUIPiece_Commentator>();
    Comment& comment = *Instantiate(Content::Load<Comment>("scoring/talk/TalkGoat"));
    Ride();
    Run().Pause();
    comment.ShowMessagesAndComplete();
    EXPECT_FALSE(words->IsShowing());
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
    Run().Resume();
    ASSERT_TRUE(RunUntil(IsRiding, 1));
    comment.ShowMessagesAndComplete();
    EXPECT_TRUE(words->IsShowing());
    words->SnapHide();
    Run().Finish();
    comment.ShowMessagesAndComplete();
    EXPECT_FALSE(words->IsShowing());
}

TEST_F(PauseTest, WhatIsSaidOfAPhotoHidesNoGoal)
{
    Ride();
    Run().Pause();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
    auto* words = GUIPiece::Get<GUIPiece_Commentator>();
    words->ShowMessage({.text = {"GOAL_FIRST_PHOTO_DONE"}});
    RunFrames(60);
    float goals = Interface::AreaOf(GUIPiece::Get<GUIPiece_GameChallengeList>()->listWindow->GetObject())->y;
    for (const Sprite* part : words->GetObject().GetComponentsInChildren<Sprite>())
        EXPECT_LE(Interface::AreaOf(part->GetObject())->Top(), goals) << part->Name();
}

TEST_F(PauseTest, OnTheWayBackItsButtonsAnswer)
{
    Ride();
    auto* toggle = GUIPiece::Get<GUIPiece_GamePauseToggle>();
    const std::function<void()> ways[] = {[&] { Tap(*toggle->photoButton); }, [] { Press(Key{19} /* P */); },
                                          [&] { Tap(*toggle->pauseButton); }};
    for (auto& way : ways) {
        SCOPED_TRACE(&way - ways);
        Run().Pause();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
        Tap(*GUIScreen::Get<GUIScreen_GamePause>()->resumeButton);
        RunFrames(24);
        ASSERT_TRUE(GUIScreenManager::IsBlocked());
        way();
        bool isPhoto = &way != &ways[2];
        ASSERT_TRUE(RunUntil(isPhoto ? IsOn<GUIScreen_GamePhoto> : IsOn<GUIScreen_GamePause>, 1));
        GUIScreenManager::OnBack();
        ASSERT_TRUE(RunUntil(IsRiding, 2));
    }
}

static int64_t VoicesOf(std::string_view sound)
{
    auto* clip = Content::Load<AudioClip>(Concat("sounds/", sound, ".wav"));
    auto lock = Mixing::Get().Lock();
    return std::ranges::count(Mixing::Get().voices, clip->Samples(), &Voice::samples);
}

TEST_F(PauseTest, MenusAnswerToKeysAsToPresses)
{
    Ride();
    Input::PressKey(Key::Escape, true);
    ASSERT_TRUE(RunUntil([&] { return VoicesOf("SlideIn") > 0; }, 1));
    EXPECT_EQ(VoicesOf("SlideIn"), 1) << "twice in one frame";
    Input::PressKey(Key::Escape, false);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
    RunFrames(30);
    EXPECT_EQ(VoicesOf("ButtonSubtle"), 0);
    Input::PressKey(Key::Down, true);
    RunFrames(2);
    EXPECT_EQ(VoicesOf("ButtonSubtle"), 1);
    Input::PressKey(Key::Down, false);
    RunFrames(2);
    Press(Key::Escape);
    EXPECT_EQ(VoicesOf("ButtonBack"), 1);
}

TEST_F(PauseTest, TheTuneOfALeftRideEndsBeforeTheNext)
{
    Ride();
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    Tap(GUIScreen::Get<GUIScreen_GamePause>()->restartButton);
    ASSERT_TRUE(RunUntil([] { return SoundManager::Instance()->IsPlayingSting(); }, 1));
    RunFrames(60);
    ASSERT_TRUE(RunUntil(IsRiding));
    RunFrames(30);
    EXPECT_FALSE(SoundManager::Instance()->IsPlayingSting());
}

TEST_F(PauseTest, ARunThatCostsTokensCostsThemAgain)
{
    Run().tokensToPlay = 2;
    Run().maxScoreForTokenFreeRestart = 100;
    SaveGameManager::AddTokens(2, "test");
    struct {
        int score, cost;
        bool goesOn;
    } const cases[] = {{50, 0, true}, {5000, 2, true}, {5000, 2, false}};
    for (auto& one : cases) {
        SCOPED_TRACE(&one - cases);
        if (!Run().IsRunning())
            Ride();
        Run().AddScore(one.score - Run().Score(), false);
        auto* pause = GUIScreen::Get<GUIScreen_GamePause>();
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
        EXPECT_FALSE(pause->restartButton->GetObject().IsActive());
        EXPECT_EQ(pause->tokenRestartFreeObject->IsActive(), one.cost == 0);
        EXPECT_EQ(pause->tokenRestartButton->IsDisabled(), !one.goesOn);
        int tokens = SaveGameManager::Tokens();
        Tap(pause->tokenRestartButton);
        RunFrames(60);
        EXPECT_EQ(SaveGameManager::Tokens(), tokens - one.cost * one.goesOn);
        EXPECT_EQ(pause->IsOpen(), !one.goesOn);
        if (one.goesOn) {
            ASSERT_TRUE(RunUntil(IsRiding));
        }
    }
    // With tokens from this ride.
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsRiding));
    Run().AddTokens(2);
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    EXPECT_FALSE(GUIScreen::Get<GUIScreen_GamePause>()->tokenRestartButton->IsDisabled());
}

} // namespace
