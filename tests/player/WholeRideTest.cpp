// The game as its player has it: from the title down the whole mountain and back.
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/input/Input.h"
#include "engine/system/Random.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "threats/Threat.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/HUDPieces.h"
#include "world/Location.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class WholeRideTest : public TestGame {
protected:
    static void Tap(const Component* button)
    {
        Input::BeginTouch(Touch::Mouse, GUIButton::GetCenter(button->GetObject()));
        RunFrames(2);
        Input::EndTouch(Touch::Mouse);
        RunFrames(60);
    }
    static void Press(Key key)
    {
        Input::PressKey(key, true);
        RunFrames(2);
        Input::PressKey(key, false);
        RunFrames(60);
    }
    // Now and then a photo is just being taken, and Escape ends that first.
    static bool Pause()
    {
        auto* pause = GUIScreen::Get<GUIScreen_GamePause>();
        for (int i = 0; i < 5 && GUIScreenManager::CurrentScreen() != pause; i++)
            Press(Key::Escape);
        return GUIScreenManager::CurrentScreen() == pause;
    }
    static double SeesAhead()
    {
        return MainCamera::Instance()->GetCameraRightPosX(0) -
               double(Player::Instance()->GetTransform().WorldPosition().x);
    }
    // Fills the board of best scores, so that short rides needn't be signed.
    static void FillBoard()
    {
        for (int i = 0; i < SaveGameLeaderboard::MaxEntries; i++)
            SaveGameManager::AddLeaderboardEntry(
                Mission::Instance()->MissionId(),
                SaveGameManager::GenerateLeaderboardEntry("", "Torvik", 5000 + i, Difficulty::Easy, ""));
    }
};

} // namespace

TEST_F(WholeRideTest, OpensRidesPausesResumesAndLeaves)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), title);
    // The threat would catch a rider as blind as this.
    Location::Instance()->spawnSettings.threatPrefab = nullptr;
    Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
    RunFrames(60);
    EXPECT_NE(TakeErrors().find("doesn't have a threat"), std::string::npos);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());

    std::set<std::string> bodies;
    int before = 0;
    for (int second = 1; second <= 240; second++) {
        // With the mouse held anywhere, as most will play.
        if (second % 5 == 0)
            Input::BeginTouch(Touch::Mouse, {900, 300});
        RunFrames(second % 15 == 0 ? 60 : 20);
        Input::EndTouch(Touch::Mouse);
        RunFrames(second % 15 == 0 ? 1 : 40);
        ASSERT_TRUE(Player::Instance());
        bodies.insert(Player::Instance()->Name());
        // If he hasn't met a goat by now, one stands right before him.
        if (second > 120 && !bodies.contains("HeroOnGoat"))
            Pool::Spawn(Content::Load<Object>("creatures/Goat"), Player::Instance()->GetTransform().WorldPosition());
        if (second % 30 == 0) {
            ASSERT_GT(Mission::Instance()->CurrentDistance(), before + 300) << "stuck after " << second << " s";
            before = Mission::Instance()->CurrentDistance();
        }
        if (second == 60) {
            auto* pause = GUIScreen::Get<GUIScreen_GamePause>();
            double seen = SeesAhead();
            ASSERT_TRUE(Pause());
            Vec3 place = Player::Instance()->GetTransform().WorldPosition();
            RunFrames(60);
            EXPECT_EQ(Player::Instance()->GetTransform().WorldPosition(), place);
            // After a pause the camera shows the way ahead again before he moves, though less than it had in the air.
            Input::PressKey(Key::Escape, true);
            for (int i = 0; i < 120 && Player::Instance()->GetTransform().WorldPosition() == place; i++)
                RunFrames();
            EXPECT_GT(SeesAhead(), std::min(seen, 50.0) - 3);
            Input::PressKey(Key::Escape, false);
            ASSERT_TRUE(Pause());
            Tap(pause->resumeButton);
            ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
        }
    }
    // The hero has crashed, got up, and ridden the goat.
    EXPECT_TRUE(bodies.contains("Hero") && bodies.contains("HeroTumble") && bodies.contains("HeroOnGoat"));
    ASSERT_TRUE(Pause());
    Tap(GUIScreen::Get<GUIScreen_GamePause>()->homeButton);
    // The ranks that the player has reached come before the title, once all has been loaded.
    for (int i = 0; i < 600 && (Player::Instance() || GUIScreenManager::IsBlocked()); i++)
        RunFrames();
    RunFrames(60);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Rank>());
    EXPECT_FALSE(Player::Instance());
}

TEST_F(WholeRideTest, AHeroWhoStandsStillIsBuriedAndMayRideAgain)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    FillBoard();
    Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
    RunFrames(60);
    auto* gameOver = GUIScreen::Get<GUIScreen_GameOver>();
    int frames = 0;
    bool wasDead = false;
    for (; !gameOver->IsOpen() && frames < 1800; frames++) {
        if (Player* player = Player::Instance()) {
            player->GetActor().SetVelocity({});
            wasDead |= player->IsCaught();
        }
        RunFrames();
    }
    ASSERT_LT(frames, 1800);
    EXPECT_GT(frames, 120);
    EXPECT_TRUE(wasDead);
    RunFrames(120);
    EXPECT_FALSE(Player::Instance());
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_TRUE(Mission::Instance()->IsStopped());

    Tap(gameOver->restartButton);
    RunFrames(120);
    ASSERT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_Game>());
    ASSERT_TRUE(Player::Instance());
    EXPECT_TRUE(Mission::Instance()->IsRunning());
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_LT(Mission::Instance()->CurrentDistance(), 100);
}

// A player who still presses what he rode with sees what the ride has brought all the same.
TEST_F(WholeRideTest, TheResultStaysUntilThePressesAreMeantForIt)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    FillBoard();
    auto* result = GUIScreen::Get<GUIScreen_GameOver>();
    auto isRiding = [] {
        Player* player = Player::Instance();
        return player && !player->IsCaught() && player->GetActor().Velocity().x > 5;
    };
    Vec2 ride = GUIButton::GetCenter(GUIPiece::Get<GUIPiece_CommonGoButton>()->button->GetObject());
    Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
    enum Way { Space, MouseAtRide, MouseAnywhere };
    for (Way way : {Space, MouseAtRide, MouseAnywhere}) {
        SCOPED_TRACE(int(way));
        auto press = [&](bool isDown) {
            if (way == Space)
                Input::PressKey(Key::Space, isDown);
            else if (isDown)
                Input::BeginTouch(Touch::Mouse, way == MouseAtRide ? ride : Vec2{330, 330});
            else
                Input::EndTouch(Touch::Mouse);
            RunFrames();
        };
        auto isBuried = [] { return Player::Instance() && Player::Instance()->IsCaught(); };
        for (int frame = 0; !isBuried() && frame < 1800; frame++) {
            if (Player* player = Player::Instance())
                player->GetActor().SetVelocity({});
            RunFrames();
        }
        ASSERT_TRUE(isBuried());
        // He goes on tapping for more than three seconds.
        for (int frame = 0; frame < 204; frame++)
            press(frame % 12 < 4);
        press(false);
        ASSERT_TRUE(result->IsOpen());
        RunFrames(60);
        if (way == Space) {
            press(true);
            press(false);
        } else {
            Tap(result->restartButton);
        }
        int frames = 0;
        for (; !isRiding() && frames < 150; frames++)
            RunFrames();
        EXPECT_LT(frames, 150);
    }
}

// At 5 pictures a second, while nobody touches anything: the avalanche rolls on behind the result, and the view with
// it.
TEST_F(WholeRideTest, ASlowComputerKeepsTheWorldBehindTheResult)
{
    Random::Seed(5);
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
    auto* gameOver = GUIScreen::Get<GUIScreen_GameOver>();
    for (int i = 0; i < 1500 && !gameOver->IsOpen(); i++)
        RunFrames(1, 0.2);
    ASSERT_TRUE(gameOver->IsOpen());
    for (int i = 0; i < 1500; i++) {
        RunFrames(1, 0.2);
        Vec3 front = Threat::Instance()->GetTransform().WorldPosition();
        auto ground = PhysicsManager::Instance()->GetGroundHeight(front.x);
        ASSERT_TRUE(ground) << "after " << i / 5 << " s";
        ASSERT_NEAR(front.y, *ground, 40) << "after " << i / 5 << " s";
    }
}
