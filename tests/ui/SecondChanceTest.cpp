// What the player is offered when the threat has caught the hero: who sees it, what it costs, and that it never holds
// up a run.
#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/input/Controls.h"
#include "engine/object/App.h"
#include "missions/AdManager_Test.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "tests/ui/PlayedRun.h"
#include "threats/Collectable.h"
#include "threats/Threat.h"
#include "ui/run/GUIPiece_GameBooster.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_GameLoad.h"

using namespace vantrel;

namespace {

class SecondChanceTest : public PlayedRun {};

TEST_F(SecondChanceTest, ASecondChanceIsOfferedIfHeHasOneOrCanGetIt)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    RankManager& ranks = *RankManager::Instance();
    Ride();
    struct {
        int rank, owned, coins;
        bool isNew, isOffered;
    } const cases[] = {
        {1, 0, 500, true, false}, {1, 0, 500, false, true}, {2, 0, 0, true, false},
        {2, 0, 500, true, true},  {1, 1, 0, true, true},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(&one - cases);
        ranks.SetCurrentRank(one.rank);
        SaveGameManager::RemoveCoins(SaveGameManager::Coins());
        SaveGameManager::AddCoins(one.coins, SaveGameManager::GenerateUniqueTransactionId("test"));
        rockets.SetIsNew(one.isNew);
        if (one.owned > 0)
            Own(rockets);
        GUIScreenManager::PushScreen(dead);
        RunFrames(45);
        EXPECT_EQ(Offer() != nullptr, one.isOffered);
        GUIScreenManager::PopScreen();
        RunFrames(60);
    }
}

TEST_F(SecondChanceTest, ASecondChanceBringsHimBackOnce)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    Own(rockets, 2);
    Ride();
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(25);
    EXPECT_LT(Time::Scale(), 0.5f);
    EXPECT_EQ(Offer()->countLabel->GetText(), "2");
    Tap(Offer()->button);
    ASSERT_TRUE(RunUntil(IsFlying, 1));
    EXPECT_LT(Time::Scale(), 0.5f) << "time doesn't jump to its full pace";
    ASSERT_TRUE(RunUntil(IsRiding, 2));
    EXPECT_EQ(rockets.CurrentCount(), 1);
    EXPECT_TRUE(GUIPiece::Get<GUIPiece_GameBooster>()->IsShowing());
    // Time goes at its full pace long before the flight puts him down.
    RunFrames(6 * 60);
    EXPECT_EQ(Time::Scale(), 1);
    ASSERT_TRUE(RunUntil([] { return !IsFlying(); }));
    EXPECT_TRUE(Run().IsRunning());
    Bury();
    ASSERT_TRUE(RunUntil([&] { return result->IsOpen(); }, 3));
    EXPECT_FALSE(Offer());
    EXPECT_EQ(rockets.CurrentCount(), 1);
    RunFrames(60);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(SecondChanceTest, TheGoalThatAsksForOneIsPraised)
{
    Own(*Run().secondChanceBoosters[0]);
    Ride();
    Instantiate(Content::Load<Challenge>("challenges/mountain/GoalOnceMore"));
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(25);
    Tap(Offer()->button);
    RunFrames(60);
    auto* words = GUIPiece::Get<GUIPiece_Commentator>();
    EXPECT_TRUE(words->IsShowing());
    EXPECT_EQ(words->messageText->GetText(), "Back already? The tea’s still hot.");
}

TEST_F(SecondChanceTest, TheWeatherGoatBringsAnotherChaserForThisRunOnly)
{
    Own(*Run().secondChanceBoosters[1]);
    Ride();
    Ref<Threat> before = Threat::Instance();
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(25);
    Tap(Offer()->button);
    ASSERT_TRUE(RunUntil(IsRiding, 2));
    EXPECT_EQ(Player::Instance()->category, "goat");
    EXPECT_FALSE(before);
    ASSERT_TRUE(Threat::Instance());
    EXPECT_EQ(Threat::Instance()->category, "duststorm");
    EXPECT_GT(Player::Instance()->GetTransform().WorldPosition().x,
              Threat::Instance()->GetTransform().WorldPosition().x + 100);

    Run().Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    Ride();
    EXPECT_EQ(Threat::Instance()->category, "avalanche");
}

TEST_F(SecondChanceTest, KeysBeginAtTheFirstOfSeveral)
{
    Own(*Run().secondChanceBoosters[0]);
    Own(*Run().secondChanceBoosters[1]);
    Ride();
    Controls::SetScheme(ControlScheme::Controller);
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(25);
    EXPECT_EQ(Interface::Selected(), &dead->boosterList->GetElementAt<GUIElement_GameBooster>(0)->button->GetObject());
}

TEST_F(SecondChanceTest, ASecondChanceCanBeBoughtOrRefused)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    SaveGameManager::AddCoins(500, "test");
    for (bool isBought : {true, false}) {
        SCOPED_TRACE(isBought);
        Ride();
        int coins = SaveGameManager::Coins();
        Bury();
        // Tumbling on, the hero touches a camera, which takes no photo of him.
        Collectable::OnPlayerCollect.Raise(*Player::Instance(), *Content::Load<Collectable>("collectables/Camera"));
        ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
        RunFrames(30);
        // By keys alone.
        Input::PressKey(Key::Right, true);
        RunFrames(2);
        Input::PressKey(Key::Right, false);
        Press(Key::Return);
        ASSERT_TRUE(dead->buyPopupTransition->IsShowing());
        EXPECT_EQ(Time::Scale(), 0);
        EXPECT_FALSE(dead->watchVideoButton->GetObject().IsActive());
        RunFrames(200);
        // A player who had turned to another window comes back by a press that isn't an answer.
        App::SetFocus(false);
        RunFrames(2);
        App::SetFocus(true);
        Input::BeginTouch(1, {60, 300});
        RunFrames(2);
        Input::EndTouch(1);
        RunFrames(60);
        EXPECT_TRUE(dead->buyPopupTransition->IsShowing());
        Press(isBought ? Key::Return : Key::Escape);
        EXPECT_TRUE(RunUntil([&] { return isBought ? IsFlying() : result->IsOpen(); }, 3));
        EXPECT_EQ(SaveGameManager::Coins(), coins - isBought * rockets.CurrentCost());
        EXPECT_EQ(rockets.CurrentCount(), 0);
        if (isBought)
            Run().Abort();
        ASSERT_TRUE(RunUntil([&] { return IsOn<GUIScreen_Title>() || IsOn<GUIScreen_GameOver>(); }));
        EXPECT_EQ(Time::Scale(), 1);
    }
}

// Coins and score are in the corners that the ride gives them, also when it is mirrored.
TEST_F(SecondChanceTest, HisCoinsLeaveHisScoreFreeWhileHeMayBuyOne)
{
    SaveGameManager::AddCoins(123456, "test");
    for (bool isMirrored : {true, false}) {
        SCOPED_TRACE(isMirrored);
        Run().Loadout().SetMirrorMode(isMirrored);
        Ride();
        Bury();
        ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
        RunFrames(30);
        Tap(Offer()->button);
        RunFrames(120);
        ASSERT_TRUE(dead->buyPopupTransition->IsShown());
        Rect coins = *Interface::AreaOf(dead->coinCountLabel->GetObject());
        Rect score = *Interface::AreaOf(GUIPiece::Get<GUIPiece_GameScore>()->pointsLabel->GetObject());
        EXPECT_FALSE(coins.Overlaps(score));
        EXPECT_EQ(coins.x < score.x, isMirrored);
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil([&] { return IsOn<GUIScreen_GameOver>(); }));
    }
}

TEST_F(SecondChanceTest, TheOfferIsDeclinedByEscapeOrBesideIt)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    Own(rockets);
    for (bool byKey : {true, false}) {
        Ride();
        Bury();
        ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
        auto decline = [&] {
            if (byKey)
                return Press(Key::Escape);
            Input::BeginTouch(Touch::Mouse, {60, 300});
            RunFrames(2);
            Input::EndTouch(Touch::Mouse);
            RunFrames(2);
        };
        RunFrames(20);
        decline();
        EXPECT_TRUE(Offer()) << "too soon to be meant";
        RunFrames(40);
        decline();
        EXPECT_TRUE(RunUntil([&] { return result->IsOpen(); }, 1)) << byKey;
        EXPECT_EQ(rockets.CurrentCount(), 1);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    }
}

TEST_F(SecondChanceTest, HammeringSpendsNothingAndLeadsToTheNextRideSoon)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    Own(rockets);
    int coins = SaveGameManager::Coins();
    Ride();
    struct {
        const char* what;
        std::function<void(bool)> press;
        // How long he has to see the offer, and how soon he has to ride again.
        double least, seconds;
    } const hands[] = {
        {"the pad's A, which also submits", [](bool down) { Input::PressPadButton(0, down); }, 2.9, 8},
        {"Space", [](bool down) { Input::PressKey(Key::Space, down); }, 1, 6},
    };
    for (auto& hand : hands) {
        SCOPED_TRACE(hand.what);
        Bury();
        int frames = 0, offered = 0;
        for (; frames < 20 * 60 && !IsRiding(); frames++) {
            hand.press(frames % 18 < 5);
            RunFrames();
            offered += Offer() != nullptr;
        }
        hand.press(false);
        EXPECT_GE(offered, hand.least * 60) << "he has to see it";
        EXPECT_LT(frames, hand.seconds * 60);
        EXPECT_EQ(rockets.CurrentCount(), 1);
        EXPECT_GE(SaveGameManager::Coins(), coins);
    }
}

TEST_F(SecondChanceTest, JumpingOnceASecondStillShowsTheOffer)
{
    Own(*Run().secondChanceBoosters[0]);
    Ride();
    for (int beat : {0, 18, 36}) {
        SCOPED_TRACE(beat);
        Bury();
        int offered = 0;
        for (int frame = 0; frame < 20 * 60 && !IsRiding(); frame++) {
            int inBeat = (frame + beat) % 54;
            Input::PressKey(Key::Space, inBeat < 4);
            RunFrames();
            offered += Offer() != nullptr;
        }
        EXPECT_GE(offered, 54);
    }
}

TEST_F(SecondChanceTest, OnEasyThereIsMoreTimeToSeeWhatIsOffered)
{
    Own(*Run().secondChanceBoosters[0]);
    RankManager::Instance()->SetCurrentDifficulty(Difficulty::Easy);
    Ride();
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(int(dead->secondChanceDuration * 60) + 60);
    EXPECT_TRUE(Offer());
    EXPECT_TRUE(RunUntil([&] { return result->IsOpen(); }, 3));
}

// Also where the player hasn't pressed anything for long before that jump.
TEST_F(SecondChanceTest, AJumpThatMeetsTheOfferSpendsNothing)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    Own(rockets);
    Ride();
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(5);
    Tap(Offer()->button);
    RunFrames(5);
    EXPECT_EQ(rockets.CurrentCount(), 1);
    EXPECT_TRUE(Offer());
}

TEST_F(SecondChanceTest, TapsForTheRideSpendNothingThatComesBelowThem)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    Item_Booster& magnet = *Run().startingBoosters[0];
    Own(rockets);
    Own(magnet);
    // The press that has chosen the ride is hardly over.
    Input::BeginTouch(Touch::Mouse, {60, 300});
    RunFrames(2);
    Run().Begin();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameLoad>));
    Input::EndTouch(Touch::Mouse);
    RunFrames(5);
    Tap(GUIScreen::Get<GUIScreen_GameLoad>()->boosterList->GetElementAt<GUIElement_GameBooster>(0)->button);
    ASSERT_TRUE(RunUntil(IsRiding));
    EXPECT_EQ(magnet.CurrentCount(), 1);
    Bury();
    Vec2 place{900, 400};
    for (int frame = 0; frame < 100; frame++) {
        if (Offer())
            place = GUIButton::GetCenter(Offer()->button->GetObject());
        if (frame % 15 == 0)
            Input::BeginTouch(Touch::Mouse, place);
        if (frame % 15 == 5)
            Input::EndTouch(Touch::Mouse);
        RunFrames();
    }
    EXPECT_EQ(rockets.CurrentCount(), 1);
    RunFrames(35);
    ASSERT_TRUE(Offer());
    Tap(Offer()->button);
    EXPECT_EQ(rockets.CurrentCount(), 0) << "once he has rested it counts";
}

TEST_F(SecondChanceTest, ARunEndsEvenIfNothingCanFollowAtOnce)
{
    auto& adverts = Object::Create("Adverts").AddComponent<AdManager_Test>();
    adverts.excludedZoneIds = {"second_chance"};
    int runs = Mission::OverallRunCount();
    Ride();
    Bury();
    // An advert lies over everything just when the run should end.
    AdManager::ShowAd("elsewhere", AdType::Video, {});
    RunFrames(180);
    EXPECT_TRUE(Run().IsRunning());
    ASSERT_TRUE(RunUntil([&] { return result->IsOpen(); }));
    EXPECT_EQ(Mission::OverallRunCount(), runs + 1);
}

TEST_F(SecondChanceTest, ANewBodyThatNeverComesEndsTheRun)
{
    auto& rockets = *Run().secondChanceBoosters[0]->As<Item_InstantMount>();
    rockets.playerAssetRef.AssetGUID = "player/Nobody";
    Own(rockets);
    Ride();
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    RunFrames(25);
    Tap(Offer()->button);
    EXPECT_TRUE(RunUntil([&] { return result->IsOpen(); }, 5));
    EXPECT_NE(TakeErrors().find("Could not load player reference asset"), std::string::npos);
}

} // namespace
