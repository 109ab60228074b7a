// What a run has brought: the best scores with their names, a tune, a last word, and what went wrong.
#include "engine/object/App.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Mixing.h"
#include "engine/system/Files.h"
#include "missions/ItemManager.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameLeaderboard.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "tests/ui/PlayedRun.h"
#include "threats/Threat.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "world/Terrain.h"

#include <filesystem>
#include <set>

using namespace vantrel;

namespace {

class ResultTest : public PlayedRun {};

TEST_F(ResultTest, OneOfTheBestScoresIsSignedAndNeverLost)
{
    auto best = [] {
        auto* entry = SaveGameManager::GetLeaderboard(Run().MissionId())->BestEntry();
        return entry ? entry->Score() : 0;
    };
    auto finishWith = [&](int score) {
        Ride();
        Run().AddScore(score - Run().Score(), false);
        Run().Finish();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    };
    finishWith(20000);
    EXPECT_TRUE(result->highScoreWindowTransition->IsShowing());
    EXPECT_EQ(result->highScoreLabel->GetText(), "One for the notebook!");
    EXPECT_FALSE(result->restartButtonTransition->IsShowing());
    EXPECT_EQ(best(), 0);
    RunFrames(30);
    Tap(result->playerName->nameInput);
    Input::TypeText("N");
    Tap(result->playerName->avatarEditButton);
    EXPECT_TRUE(result->playerName->avatarEditTransition->IsShowing());
    // He can sign also while he still writes his name.
    Tap(result->playerName->nameInput);
    Input::TypeText("Ni");
    EXPECT_FALSE(CommentManager::IsShowingCommentator());
    Tap(result->submitButton);
    EXPECT_TRUE(CommentManager::IsShowingCommentator()) << "he is glad of a new best, whoever stands above it";
    EXPECT_EQ(best(), 20000);
    EXPECT_EQ(SaveGameManager::GetLeaderboard(Run().MissionId())->BestEntry()->PlayerName(),
              SaveGameManager::LocalPlayerName());
    EXPECT_EQ(SaveGameManager::LocalPlayerName(), "Ni");
    EXPECT_EQ(SaveGameManager::GetLeaderboard(Run().MissionId())->BestEntry()->IconName(),
              ItemManager::LocalPlayerAvatar()->iconName);
    EXPECT_FALSE(result->highScoreWindowTransition->IsShowing());
    EXPECT_TRUE(result->leaderboardTransition->IsShowing());
    RunFrames(60);
    EXPECT_EQ(result->scoreLabel->GetText(), "20,000");
    // There is nothing to go back to: Escape shows what leads on.
    Interface::Select(nullptr);
    Press(Key::Escape);
    EXPECT_EQ(Interface::Selected(), &result->nextButton->GetObject());
    EXPECT_TRUE(result->IsOpen());
    // With Space alone he comes to the field for his name by mistake, and has to get on from there.
    finishWith(25000);
    RunFrames(30);
    Interface::Select(&result->playerName->nameEditButton->GetObject());
    Press(Key::Escape);
    EXPECT_EQ(Interface::Selected(), &result->submitButton->GetObject());
    Interface::Select(&result->playerName->nameEditButton->GetObject());
    auto pressSpace = [] {
        for (bool down : {true, false}) {
            Input::PressKey(Key::Space, down);
            if (down)
                Input::TypeText(" ");
            RunFrames(2);
        }
        RunFrames(45);
    };
    for (int i = 0; i < 5 && best() != 25000; i++)
        pressSpace();
    EXPECT_EQ(best(), 25000);
    EXPECT_EQ(SaveGameManager::LocalPlayerName(), "Ni");
    // Beginning the next ride without signing keeps his score, too.
    finishWith(30000);
    Run().Begin();
    ASSERT_TRUE(RunUntil(IsRiding));
    EXPECT_EQ(best(), 30000);
    Run().AddScore(40000 - Run().Score(), false);
    Run().Finish();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    App::Quitting.Raise();
    EXPECT_EQ(best(), 40000);
    EXPECT_FALSE(SaveGameManager::IsModified());
    finishWith(35000);
    EXPECT_TRUE(result->highScoreLabel->GetText().starts_with("Place ")) << "after a better one";
}

TEST_F(ResultTest, TheSignOfAHardRideStandsBeforeItsUnits)
{
    Ride();
    Run().Finish();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    result->difficultySprite->GetObject().SetActive(true);
    for (const char* units : {"m", "Sekunden"}) {
        result->scoreUnitsLabel->SetText(units);
        RunFrames(120);
        float end = Interface::AreaOf(result->difficultySprite->GetObject())->Right();
        float begin = Interface::AreaOf(result->scoreUnitsLabel->GetObject())->x;
        EXPECT_LT(end, begin) << units;
        EXPECT_GT(end, begin - 40) << units;
    }
}

TEST_F(ResultTest, ArrowKeysComeFromHomeToTheNextRideAcrossThePhotos)
{
    Ride();
    Run().Finish();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    RunFrames(30);
    Tap(result->submitButton);
    ASSERT_TRUE(RunUntil([&] { return result->restartButtonTransition->IsShown(); }, 2));
    result->photosButtonTransition->SnapShow();
    for (auto [button, transition] : {std::pair(result->restartButton, result->restartButtonTransition),
                                      std::pair(result->tokenRestartButton, result->tokenRestartButtonTransition)}) {
        // An event has the second one in the place of the first.
        result->restartButtonTransition->SnapHide();
        transition->SnapShow();
        Interface::Select(&result->homeButton->GetObject());
        Press(Key::Right);
        EXPECT_EQ(Interface::Selected(), &result->photosButton->GetObject());
        Press(Key::Down);
        EXPECT_EQ(Interface::Selected(), &button->GetObject());
        Press(Key::Left);
        EXPECT_EQ(Interface::Selected(), &result->homeButton->GetObject());
    }
}

// Far behind the hero the slope has been taken away, and the threat may still be there.
TEST_F(ResultTest, ItLooksForTheThreatOnlyWhereThereIsASlope)
{
    for (float height : {0.0f, 120.0f}) {
        SCOPED_TRACE(height);
        Ride();
        RunFrames(300);
        const Terrain& slope = *Terrain::Instance();
        Threat::Instance()->GetTransform().Move(
            {slope.Chunks().front().bounds.min.x - 40 - Threat::Instance()->GetTransform().WorldPosition().x, 0});
        // High up in the air there is only sky to be seen around him.
        Player::Instance()->GetTransform().Move({0, height});
        RunFrames(12);
        Run().Finish();
        const MainCamera& camera = *MainCamera::Instance();
        ASSERT_TRUE(RunUntil([&] { return result->IsOpen(); }));
        for (int i = 0; i < 600; i++) {
            RunFrames();
            // The player looks at his photos meanwhile, and time stands still.
            if (i == 30) {
                result->photosButton->Clicked.Raise(*result->photosButton);
                ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubPhotos>));
                Press(Key::Escape);
                ASSERT_TRUE(RunUntil([&] { return result->IsOpen(); }));
            }
            ASSERT_TRUE(slope.IsPositionInBounds(float(camera.GetCameraLeftPosX(0)))) << i;
            float x = camera.GetTransform().WorldPosition().x;
            float ground = camera.GetCamera().WorldToViewport({x, slope.GetSmoothedHeight(x), 0}).y;
            ASSERT_TRUE(i < 60 || ground > 0) << i;
        }
        EXPECT_LT(std::fabs(Threat::Instance()->GetCameraTarget().x - camera.GetTransform().WorldPosition().x), 40);
    }
}

TEST_F(ResultTest, AnImpatientFingerSignsSoon)
{
    Ride();
    Bury();
    auto tap = [&] {
        Tap(result->submitButton);
        RunFrames(8);
    };
    // The finger has tapped since the catch.
    for (int taps = 0; taps < 50 && !IsOn<GUIScreen_GameOver>(); taps++)
        tap();
    ASSERT_TRUE(result->highScoreWindowTransition->IsShowing());
    int taps = 0;
    for (; taps < 50 && result->highScoreWindowTransition->IsShowing(); taps++)
        tap();
    EXPECT_LT(taps, 12) << "within two seconds";
}

TEST_F(ResultTest, ARecordHasATuneOfItsOwn)
{
    auto heardAfter = [&](int score) {
        Ride();
        Run().AddScore(score - Run().Score(), false);
        Run().Finish();
        std::set<std::string> heard;
        for (int i = 0; i < 60; i++) {
            RunFrames();
            auto lock = Mixing::Get().Lock();
            for (const Voice& voice : Mixing::Get().voices)
                for (const char* tune : {"Good", "Bad1", "Bad2", "Bad3"})
                    if (voice.wantedLeft > 0 &&
                        voice.samples == Content::Load<AudioClip>(Concat("sounds/Sting", tune, ".wav"))->Samples())
                        heard.insert(tune);
        }
        return heard;
    };
    EXPECT_EQ(heardAfter(20000), std::set<std::string>{"Good"});
    std::set<std::string> others = heardAfter(10);
    ASSERT_EQ(others.size(), 1);
    EXPECT_TRUE(others.begin()->starts_with("Bad"));
}

TEST_F(ResultTest, HisBestTimeIsToldInSecondsToo)
{
    const std::string event = "EventThreeStones";
    auto entry = [](int score) {
        return SaveGameManager::GenerateLeaderboardEntry("Fox", "Ada", score, Difficulty::Hard, "");
    };
    SaveGameManager::AddLeaderboardEntry(event, entry(296083));
    result->Setup(23400, event, entry(23400), 0);
    EXPECT_EQ(result->bestScoreLabel->GetText(), "Best so far: 296.08");
}

TEST_F(ResultTest, TheCommentatorIsSilentAtTheCatchAndHasTheLastWord)
{
    auto* badger = GUIPiece::Get<GUIPiece_Commentator>();
    auto say = [](const char* term) {
        CommentMessage message;
        Term::FromText(term, message.text);
        CommentManager::Instance()->ShowMessage(message);
    };
    Ride();
    // Tips for the ride, which nobody needs any more at its end.
    for (const char* tip : {"TALK_JUMP_1", "TALK_FLIP_1"})
        say(tip);
    EXPECT_TRUE(badger->IsShowing());
    Bury();
    say("CHAT_SHORT_1");
    ASSERT_TRUE(RunUntil([&] {
        EXPECT_FALSE(badger->IsShowing() && dead->IsOpen());
        return result->IsOpen();
    }));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    EXPECT_TRUE(badger->IsShowing());
    // The last word may follow a line on the threat that has caught him.
    EXPECT_NE(badger->messageText->GetText(), Language::Translate("TALK_FLIP_1"));
    EXPECT_TRUE(RunUntil([&] { return badger->messageText->GetText() == Language::Translate("CHAT_SHORT_1"); }, 4));
    // Brought back, he hears only what is new, not what waited for the end.
    Ride();
    Own(*Run().secondChanceBoosters[0]);
    Bury();
    say("CHAT_SHORT_2");
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(25);
    Tap(Offer()->button);
    ASSERT_TRUE(RunUntil(IsFlying, 1));
    EXPECT_FALSE(badger->IsShowing());
    say("TALK_JUMP_1");
    EXPECT_TRUE(badger->IsShowing());
}

TEST_F(ResultTest, ARunThatCannotBeSavedIsToldOnce)
{
    std::string path = Files::InData("saves/default");
    std::filesystem::remove(path);
    std::filesystem::create_directories(path + "/full");
    auto isTold = [] {
        return GUIScreenManager::CurrentScreen() == GUIScreen::Find("SaveError") && !GUIScreenManager::IsBlocked();
    };
    Ride();
    Run().AddScore(12000 - Run().Score(), false);
    Run().Finish();
    ASSERT_TRUE(RunUntil(isTold, 3));
    RunFrames(30);
    Press(Key::Right);
    Press(Key::Return);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>, 2));
    // The result is as he left it, and still to be signed.
    EXPECT_TRUE(result->highScoreWindowTransition->IsShowing());
    RunFrames(40);
    Tap(result->submitButton);
    RunFrames(60);
    EXPECT_TRUE(IsOn<GUIScreen_GameOver>());
    EXPECT_TRUE(SaveGameManager::IsModified());
    EXPECT_NE(TakeErrors(), "");
    std::filesystem::remove_all(path);
}

TEST_F(ResultTest, WithOneKeyOnlyHeReadsOnAfterThat)
{
    GUIScreen* note = GUIScreen::Find("SaveError");
    Press(Key::Left);
    ASSERT_TRUE(GUIScreenManager::PushScreen(note));
    ASSERT_TRUE(RunUntil([&] { return GUIScreenManager::CurrentScreen() == note && !GUIScreenManager::IsBlocked(); }));
    RunFrames(30);
    Press(Key::Space);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>, 2));
}

TEST_F(ResultTest, WithoutAnybodyToRideTheResultSaysSo)
{
    for (const char* body : {"player/HeroReference", "player/SnowboardReference"})
        Content::Load<PlayerReference>(body)->playerPrefab = nullptr;
    Run().Begin();
    ASSERT_TRUE(RunUntil([&] { return result->failWindowTransition->IsShown(); }));
    EXPECT_NE(TakeErrors().find("Nobody can ride"), std::string::npos);
    EXPECT_FALSE(result->scoreRoot->IsActive());
    Tap(result->homeButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    EXPECT_EQ(Time::Scale(), 1);
}

} // namespace
