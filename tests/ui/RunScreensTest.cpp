// A run from its start to its result, by keys, by pad and by touch.
#include "core/DataUtils.h"
#include "core/Pool.h"
#include "engine/gui/Interface.h"
#include "engine/system/Time.h"
#include "missions/MissionManager.h"
#include "player/PlayerManager.h"
#include "player/Player_Piledrive.h"
#include "player/contacts/Hazard.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/challenges/Challenge.h"
#include "tests/ui/PlayedRun.h"
#include "ui/run/GUIPiece_GameBooster.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/HUDPieces.h"

using namespace vantrel;

namespace {

class RunScreensTest : public PlayedRun {
protected:
    static void RideEvent(const char* name)
    {
        MissionManager& missions = *MissionManager::Instance();
        missions.StartTemporaryMission(*ListUtils::FindByName(missions.eventMissions, name));
        ASSERT_TRUE(RunUntil(IsRiding));
    }
    static void Become(const char* body)
    {
        Player& hero = *Player::Instance();
        PlayerManager::ReplacePlayer(hero, Content::Load<Player>(body), hero.GetTransform().WorldPosition(), {},
                                     {30, 0}, Player::Level::None);
        RunFrames(2);
    }
};

TEST_F(RunScreensTest, BoostersWaitAtTheStartIfHeWantsThem)
{
    Item_Booster& magnet = *Run().startingBoosters[0];
    auto* load = GUIScreen::Get<GUIScreen_GameLoad>();
    auto* gauge = GUIPiece::Get<GUIPiece_GameBooster>();
    Own(magnet, 2);
    struct {
        const char* what;
        std::function<void()> act;
        float most;
        bool isTaken;
    } const cases[] = {
        {"he waits", [] {}, 2.6f, false},
        {"he presses on", [] { Press(Key::Space); }, 0.8f, false},
        {"he takes it", [&] { Tap(load->boosterList->GetElementAt<GUIElement_GameBooster>(0)->button); }, 0.8f, true},
        {"he goes there by keys, in no hurry, and takes it by what he jumps with",
         [] {
             RunFrames(60);
             Press(Key::Right);
             RunFrames(80);
             Press(Key::Space);
         },
         0.8f, true},
        {"there is none left", [] {}, 0.8f, false},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.what);
        int owned = magnet.CurrentCount();
        Run().Begin();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameLoad>));
        EXPECT_EQ(load->boosterListTransition->IsShowing(), owned > 0);
        // The second half of a double click chooses no booster.
        if (owned > 0)
            Tap(load->boosterList->GetElementAt<GUIElement_GameBooster>(0)->button);
        EXPECT_EQ(magnet.CurrentCount(), owned);
        RunFrames(20);
        one.act();
        EXPECT_TRUE(RunUntil([] { return Player::Instance(); }, one.most));
        EXPECT_EQ(magnet.CurrentCount(), owned - one.isTaken);
        EXPECT_EQ(gauge->IsShowing(), one.isTaken);
        ASSERT_TRUE(RunUntil(IsRiding));
        Run().Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        EXPECT_FALSE(Item_Booster::Instance());
    }
}

TEST_F(RunScreensTest, KeysBeginAtTheFirstOfSeveralBoostersEachTime)
{
    Own(*Run().startingBoosters[0]);
    Own(*Run().startingBoosters[1]);
    for (int time = 1; time <= 2; time++) {
        Run().Begin();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameLoad>));
        RunFrames(20);
        Press(Key::Right);
        auto* first = GUIScreen::Get<GUIScreen_GameLoad>()->boosterList->GetElementAt<GUIElement_GameBooster>(0);
        EXPECT_EQ(Interface::Selected(), &first->button->GetObject()) << time;
        ASSERT_TRUE(RunUntil(IsRiding));
        Run().Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

// For an event in the world where he stands nothing has to load but its tune.
TEST_F(RunScreensTest, AnEventsOwnTuneBeginsWithIt)
{
    auto isHeard = [](const char* address) {
        return SoundManager::Instance()->GetCurrentMusicLayer()->GetClip() == Content::Load<AudioClip>(address);
    };
    MissionManager& missions = *MissionManager::Instance();
    missions.StartTemporaryMission(*ListUtils::FindByName(missions.eventMissions, "EventMinute"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameLoad>));
    EXPECT_TRUE(isHeard("sounds/MusicSnowFire.wav"));
}

TEST_F(RunScreensTest, AnEventHasRulesOfItsOwn)
{
    Ride();
    EXPECT_EQ(Player::Instance()->IgnitionLevel(), Player::Level::None);
    Run().Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RideEvent("EventHotSoles");
    EXPECT_EQ(Player::Instance()->IgnitionLevel(), Player::Level::Yellow);
}

TEST_F(RunScreensTest, StickingInTheSnowIsAFall)
{
    RideEvent("EventNoFall");
    Player::Instance()->TakeDamage(Player::IgnoreInvulnerability | Player::Piledrive);
    ASSERT_TRUE(Player::Instance()->As<Player_Piledrive>());
    RunFrames(2);
    EXPECT_TRUE(Mission::Instance()->IsStopped());
}

TEST_F(RunScreensTest, TheThirdStoneThatHarmsTheHeroEndsTheEvent)
{
    auto hitStone = [] {
        auto& stone = Object::Create("Stone").AddComponent<Hazard>();
        stone.category = "rock";
        stone.onHit = Hazard::OnHitBehaviour::Nothing;
        Player::Instance()->Hit(stone);
        RunFrames(2);
    };
    RideEvent("EventHighTide");
    Become("player/HeroOnYeti");
    for (int i = 0; i < 3; i++)
        hitStone();
    Become("player/HeroTumble");
    hitStone();
    hitStone();
    EXPECT_TRUE(Mission::Instance()->IsRunning());
    hitStone();
    EXPECT_TRUE(Mission::Instance()->IsStopped());
}

TEST_F(RunScreensTest, WithOneKeyOnlyHeHoldsItToComeToHisBoosters)
{
    auto hold = [] { Press(Key::Space, 60); };
    Own(*Run().startingBoosters[0], 2);
    // Holding Space in a menu says that he has no other key.
    Press(Key::Left);
    hold();
    for (bool isWanted : {false, true}) {
        SCOPED_TRACE(isWanted);
        Run().Begin();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameLoad>));
        RunFrames(20);
        if (isWanted) {
            hold();
            RunFrames(60);
        }
        EXPECT_FALSE(Player::Instance());
        Press(Key::Space);
        EXPECT_TRUE(RunUntil([] { return Player::Instance(); }, 0.8f));
        EXPECT_EQ(bool(Item_Booster::Instance()), isWanted);
        ASSERT_TRUE(RunUntil(IsRiding));
        Run().Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

TEST_F(RunScreensTest, APressBeforeTheTitleAnswersStaysAtTheNextRide)
{
    Press(Key::Space);
    ASSERT_TRUE(RunUntil(IsRiding));
    Run().Abort();
    ASSERT_TRUE(RunUntil([] { return GUIScreen::Get<GUIScreen_Title>()->IsOpen(); }));
    ASSERT_FALSE(IsOn<GUIScreen_Title>());
    Press(Key::Space, 24);
    EXPECT_TRUE(IsOn<GUIScreen_Title>());
    EXPECT_EQ(Interface::Selected(), &GUIPiece::Get<GUIPiece_CommonGoButton>()->button->GetObject());
}

TEST_F(RunScreensTest, TheFirstStepAfterAPressKnowsOfIt)
{
    Ride();
    int jumps = 0;
    Actor::ActorJumped.Add([&](Actor& actor) { jumps += &actor == &Player::Instance()->GetActor(); });
    // There is a step in every other frame: in the first one after the press, or in the second.
    for (uint64_t phase : {0, 1}) {
        RunFrames(60);
        ASSERT_TRUE(
            RunUntil([&] { return Time::FrameCount() % 2 == phase && Player::Instance()->GetActor().OnGround(); }));
        int before = jumps;
        Input::PressKey(Key::Space, true);
        RunFrames(2);
        EXPECT_EQ(jumps, before + 1);
        Input::PressKey(Key::Space, false);
    }
}

TEST_F(RunScreensTest, EachTapThatHelpsHimUpKicksUpSnow)
{
    Ride();
    RunFrames(60);
    auto kicked = [] { return Pool::Instance()->GetActiveCount(Content::Load<Object>("effects/surface/SnowPush")); };
    Player::Instance()->TakeDamage(Player::NoDamageFlags);
    ASSERT_TRUE(
        RunUntil([] { return Player::Instance()->category == "tumble" && Player::Instance()->GetActor().OnGround(); }));
    RunFrames(2);
    int before = kicked();
    Press(Key::Space);
    EXPECT_EQ(kicked(), before + 1);
}

TEST_F(RunScreensTest, AJumpAndATrickPressedAtOnceAreBothMade)
{
    Ride();
    ASSERT_TRUE(RunUntil([] { return Player::Instance()->GetActor().OnGround(); }));
    for (bool isDown : {true, false}) {
        Input::PressKey(Key::Space, isDown);
        Input::PressKey(Key::Right, isDown);
        RunFrames(5);
    }
    EXPECT_FALSE(Player::Instance()->GetActor().OnGround());
    EXPECT_TRUE(Player::Instance()->IsPerformingTrick());
}

TEST_F(RunScreensTest, HoldingTheJumpIsNotHandsOff)
{
    Ride();
    auto* handsOff = Run().InstantiateChallenge(*Content::Load<Challenge>("challenges/mountain/GoalHandsOff"), false);
    for (bool isDown : {true, false}) {
        Input::PressKey(Key::Space, isDown);
        RunFrames(60);
        EXPECT_EQ(handsOff->CompletionRatio() > 0, !isDown);
    }
}

// With a booster, a pause, a second chance and a name on the board, and no press in vain.
TEST_F(RunScreensTest, AWholeRoundIsPlayedByKeysByPadAndByTouchAlone)
{
    // The pad's buttons, as SDL counts them.
    constexpr int a = 0, start = 6, right = 14;
    auto pressPad = [](int button) {
        Input::PressPadButton(button, true);
        RunFrames(2);
        Input::PressPadButton(button, false);
        RunFrames();
    };
    enum Way { ByKeys, ByPad, ByTouch };
    for (Way way : {ByKeys, ByPad, ByTouch}) {
        SCOPED_TRACE(int(way));
        // By keys and by pad the next button has to be selected by itself.
        auto press = [&](const GUIButton& button) {
            EXPECT_TRUE(RunUntil([] { return GUIScreenManager::CurrentScreen()->HeedsKeys(); }, 3));
            auto isReady = [&] { return Interface::Selected() == &button.GetObject(); };
            if (way == ByTouch)
                RunFrames(40);
            else
                EXPECT_TRUE(RunUntil(isReady, 1)) << button.Name();
            way == ByTouch ? Tap(&button) : way == ByPad ? pressPad(a) : Press(Key::Return);
        };
        Own(*Run().startingBoosters[0]);
        Own(*Run().secondChanceBoosters[0]);
        press(*GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameLoad>));
        RunFrames(20);
        way == ByTouch ? RunFrames() : way == ByPad ? pressPad(right) : Press(Key::Right);
        press(*GUIScreen::Get<GUIScreen_GameLoad>()->boosterList->GetElementAt<GUIElement_GameBooster>(0)->button);
        ASSERT_TRUE(RunUntil(IsRiding));
        EXPECT_TRUE(Item_Booster::Instance());
        if (way == ByTouch)
            Tap(GUIPiece::Get<GUIPiece_GamePauseToggle>()->pauseButton);
        else
            way == ByPad ? pressPad(start) : Press(Key::Escape);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
        press(*GUIScreen::Get<GUIScreen_GamePause>()->resumeButton);
        ASSERT_TRUE(RunUntil(IsRiding, 1));
        Bury();
        ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
        press(*Offer()->button);
        ASSERT_TRUE(RunUntil(IsFlying, 1));
        ASSERT_TRUE(RunUntil(IsRiding, 1));
        Run().AddScore(10000 + int(way) - Run().Score(), false);
        Run().Finish();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
        press(*result->submitButton);
        press(GUIScreen_Rank::CanSkipScreen() ? *result->restartButton : *result->nextButton);
        ASSERT_TRUE(RunUntil([&] { return !result->IsOpen(); }, 1));
        RunUntil(IsRiding, 3);
        Run().Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

} // namespace
