// A run from its start to its result: what can be chosen, bought and won on the way, and that it always goes on.
#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/picture/Screen.h"
#include "engine/sound/Mixing.h"
#include "engine/system/Files.h"
#include "engine/system/Random.h"
#include "missions/AdManager_Test.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "player/PlayerManager.h"
#include "player/Player_SecondChance.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "tests/ui/PlayedGame.h"
#include "threats/Collectable.h"
#include "threats/Threat.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/run/GUIElement_GameBooster.h"
#include "ui/run/GUIElement_GameTargetScore.h"
#include "ui/run/GUIPiece_GameBooster.h"
#include "ui/run/GUIPiece_GameChallengeAttack.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIPiece_GameNotification.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/HUDPieces.h"
#include "ui/run/TrickShotManager.h"

#include <filesystem>
#include <set>

using namespace vantrel;

namespace {

// Stands where it is put, and catches nobody.
class StillThreat : public Threat {
    COMPONENT(StillThreat, Threat)
public:
    bool Contains(Vec3) const override { return false; }
};
FIELDS(StillThreat)

class RunScreensTest : public PlayedGame {
protected:
    RunScreensTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunUntil(IsOn<GUIScreen_Title>);
        Random::Seed(7);
        Run().threatStartDistance = -45;
        RankManager::Instance()->SetCurrentRank(3);
        dead = GUIScreen::Get<GUIScreen_GameDead>();
        result = GUIScreen::Get<GUIScreen_GameOver>();
    }
    static Mission_Escape& Run() { return *Mission::Instance()->As<Mission_Escape>(); }
    static bool IsRiding() { return IsOn<GUIScreen_Game>() && Player::Instance(); }
    static bool IsFlying() { return Player::Instance() && Player::Instance()->As<Player_SecondChance>(); }
    static void Ride()
    {
        Run().Begin();
        ASSERT_TRUE(RunUntil(IsRiding));
    }
    // He stands still until it has him.
    void Bury() const
    {
        ASSERT_TRUE(RunUntil([&] {
            if (Player* player = Player::Instance(); player && !dead->IsOpen())
                player->GetActor().SetVelocity({});
            return dead->IsOpen();
        }));
    }
    static void Own(const Item_Booster& booster, int count = 1)
    {
        SaveGameManager::BuyItem(0, booster.Name(), count, SaveGameManager::GenerateUniqueTransactionId("test"));
    }
    GUIElement_GameBooster* Offer(int i = 0) const
    {
        return dead->secondChanceTransition->IsShowing() ? dead->boosterList->GetElementAt<GUIElement_GameBooster>(i)
                                                         : nullptr;
    }

    Ref<GUIScreen_GameDead> dead;
    Ref<GUIScreen_GameOver> result;
};

TEST_F(RunScreensTest, ASecondChanceIsOfferedToWhoHasOneOrCanGetIt)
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

TEST_F(RunScreensTest, ASecondChanceBringsHimBackOnce)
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
    ASSERT_TRUE(RunUntil(IsRiding, 2));
    EXPECT_EQ(rockets.CurrentCount(), 1);
    EXPECT_TRUE(GUIPiece::Get<GUIPiece_GameBooster>()->IsShowing());
    // He is back at the pace of the world long before he is put down.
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

TEST_F(RunScreensTest, TheWeatherGoatBringsAnotherChaserForThisRunOnly)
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

TEST_F(RunScreensTest, ASecondChanceCanBeBoughtOrRefused)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    SaveGameManager::AddCoins(500, "test");
    for (bool isBought : {true, false}) {
        SCOPED_TRACE(isBought);
        Ride();
        int coins = SaveGameManager::Coins();
        Bury();
        // Tumbling on he touches a camera, which takes no photo of him.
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
        EXPECT_TRUE(dead->IsOpen());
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

TEST_F(RunScreensTest, WhoHammersSpendsNothingAndRidesAgainSoon)
{
    Item_Booster& rockets = *Run().secondChanceBoosters[0];
    Own(rockets);
    int coins = SaveGameManager::Coins();
    Ride();
    struct {
        const char* what;
        std::function<void(bool)> press;
        // How long the offer stands, and all of it.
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

TEST_F(RunScreensTest, WhoJumpsOnOnceASecondSeesTheOffer)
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

// However long the finger has rested before.
TEST_F(RunScreensTest, AJumpThatMeetsTheOfferSpendsNothing)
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

TEST_F(RunScreensTest, AnImpatientFingerSignsSoon)
{
    Ride();
    Bury();
    auto tap = [&] {
        Tap(result->submitButton);
        RunFrames(8);
    };
    // It has tapped all the time.
    for (int taps = 0; taps < 50 && !IsOn<GUIScreen_GameOver>(); taps++)
        tap();
    ASSERT_TRUE(result->highScoreWindowTransition->IsShowing());
    int taps = 0;
    for (; taps < 50 && result->highScoreWindowTransition->IsShowing(); taps++)
        tap();
    EXPECT_LT(taps, 12) << "within two seconds";
}

TEST_F(RunScreensTest, TapsForTheRideSpendNothingThatComesBelowThem)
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

TEST_F(RunScreensTest, TheOfferIsDeclinedByEscapeOrBesideIt)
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

TEST_F(RunScreensTest, TheCommentatorIsSilentAtTheCatchAndHasTheLastWord)
{
    auto* badger = GUIPiece::Get<GUIPiece_Commentator>();
    auto say = [](const char* term) {
        CommentMessage message;
        Term::FromText(term, message.text);
        CommentManager::Instance()->ShowMessage(message);
    };
    Ride();
    // Tips that nobody needs any more by then.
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
    // Perhaps after a line on whoever has caught him.
    EXPECT_NE(badger->messageText->GetText(), Language::Translate("TALK_FLIP_1"));
    EXPECT_TRUE(RunUntil([&] { return badger->messageText->GetText() == Language::Translate("CHAT_SHORT_1"); }, 4));
    // Whoever is brought back hears only what is new.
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

TEST_F(RunScreensTest, TheRideGoesOnWithItsCoins)
{
    auto* count = GUIPiece::Get<GUIPiece_GameCoinCount>();
    auto findCoin = [] { Collectable_Coin::Collected.Raise(*Content::Load<Collectable_Coin>("collectables/Coin")); };
    auto shown = [&] { return count->coinsContainer->GetObject().IsActive() ? count->coinCountText->GetText() : ""; };
    Ride();
    findCoin();
    // In the pause coins and tokens take turns.
    Run().Pause();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    ASSERT_TRUE(RunUntil([&] { return count->tokensContainer->GetObject().IsActive(); }));
    Run().Resume();
    ASSERT_TRUE(RunUntil(IsRiding));
    RunFrames(30);
    EXPECT_EQ(shown(), "1");
    TrickShotManager::Instance()->TakePauseTrickShot();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePhoto>));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsRiding));
    findCoin();
    RunFrames(30);
    EXPECT_EQ(shown(), "2");
}

// The avalanche comes from the right there, and he jumps into the upper right corner.
TEST_F(RunScreensTest, AMirroredRideHasItsSignsOnTheOtherSide)
{
    auto* score = GUIPiece::Get<GUIPiece_GameScore>();
    auto* coins = GUIPiece::Get<GUIPiece_GameCoinCount>();
    auto* goals = GUIPiece::Get<GUIPiece_GameChallengeList>();
    auto* signs = GUIPiece::Get<GUIPiece_GameNotification>();
    auto* event = GUIPiece::Get<GUIPiece_GameEvent>();
    auto* attack = GUIPiece::Get<GUIPiece_GameChallengeAttack>();
    for (bool isMirrored : {true, false}) {
        SCOPED_TRACE(isMirrored);
        Run().Loadout().SetMirrorMode(isMirrored);
        Ride();
        signs->ShowForGame();
        coins->SetCoinCount(1234);
        // As in events.
        event->Show();
        attack->Show();
        attack->SetChallenge(*Run().GenerateChallengeList().front());
        attack->ShowChallengePoints(500);
        RunFrames(60);
        auto isLeft = [](const Transform& place) {
            return Interface::GetCamera()->WorldToScreen(place.WorldPosition()).x < float(Screen::Width()) / 2;
        };
        EXPECT_EQ(isLeft(*signs->threatAlarmPivot), !isMirrored);
        EXPECT_EQ(isLeft(score->pointsLabel->GetTransform()), !isMirrored);
        EXPECT_EQ(isLeft(score->comboTransition->GetTransform()), !isMirrored);
        EXPECT_EQ(isLeft(coins->coinCountText->GetTransform()), isMirrored);
        EXPECT_EQ(isLeft(goals->list->GetTransform()), isMirrored);
        EXPECT_EQ(isLeft(event->nameLabel->GetTransform()), !isMirrored);
        EXPECT_EQ(isLeft(attack->scoreLabel->GetTransform()), isMirrored);
        for (GUIPiece* piece : std::initializer_list<GUIPiece*>{score, coins, goals, signs, event, attack})
            for (Label* label : piece->GetObject().GetComponentsInChildren<Label>())
                EXPECT_GE(label->GetTransform().WorldScale().x, 0) << label->GetObject().Path() << " is readable";
        event->SnapHide();
        attack->SnapHide();
        Run().Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

TEST_F(RunScreensTest, ARunEndsEvenIfNothingCanFollowAtOnce)
{
    auto& adverts = Object::Create("Adverts").AddComponent<AdManager_Test>();
    adverts.excludedZoneIds = {"second_chance"};
    int runs = Mission::OverallRunCount();
    Ride();
    Bury();
    // Lies over everything while the run would end.
    AdManager::ShowAd("elsewhere", AdType::Video, {});
    RunFrames(180);
    EXPECT_TRUE(Run().IsRunning());
    ASSERT_TRUE(RunUntil([&] { return result->IsOpen(); }));
    EXPECT_EQ(Mission::OverallRunCount(), runs + 1);
}

TEST_F(RunScreensTest, WhoseNewBodyNeverComesHasEndedHisRun)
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

TEST_F(RunScreensTest, WithoutAnybodyToRideTheResultSaysSo)
{
    for (const char* body : {"player/HeroReference", "player/SkisReference", "player/SnowboardReference"})
        Content::Load<PlayerReference>(body)->playerPrefab = nullptr;
    Run().Begin();
    ASSERT_TRUE(RunUntil([&] { return result->failWindowTransition->IsShown(); }));
    EXPECT_NE(TakeErrors().find("Nobody can ride"), std::string::npos);
    EXPECT_FALSE(result->scoreRoot->IsActive());
    Tap(result->homeButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(RunScreensTest, BoostersWaitAtTheStartForWhoWantsThem)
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
        // The second half of a double click is no choice.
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

TEST_F(RunScreensTest, TheNextScoreIsAnnouncedWhenItIsNear)
{
    auto& piece = *GUIPiece::Get<GUIPiece_GameNotification>();
    Object::Create("Threat").AddComponent<StillThreat>();
    piece.ShowForGame();
    piece.SetTargetScores({{.Score = 3000, .DisplayName = "Bo"}, {.Score = 90000, .RewardStars = 1}});
    int score = 0;
    auto scoreFor = [&](float seconds, int pointsPerSecond) {
        for (int i = 0; i < int(seconds * 10); i++) {
            piece.SetScore(score += pointsPerSecond / 10);
            RunFrames(6);
        }
    };
    scoreFor(6, 0);
    EXPECT_FALSE(piece.IsShowingTargetScore());
    // Once from afar, then when it is close.
    scoreFor(7, 100);
    EXPECT_TRUE(piece.IsShowingTargetScore());
    scoreFor(4, 100);
    EXPECT_FALSE(piece.IsShowingTargetScore());
    scoreFor(10, 100);
    EXPECT_TRUE(piece.IsShowingTargetScore());
    EXPECT_FALSE(piece.targetScoreElement->tickTransition->IsShowing());
    scoreFor(9.5f, 100);
    EXPECT_TRUE(piece.targetScoreElement->tickTransition->IsShowing());
    scoreFor(5, 100);
    EXPECT_FALSE(piece.IsShowingTargetScore());
    piece.ShowForPause();
    EXPECT_TRUE(piece.IsShowingTargetScore());
    EXPECT_EQ(piece.targetScoreElement->scoreLabel->GetText(), "90,000");
}

TEST_F(RunScreensTest, APhotoFromThePauseChangesNothing)
{
    auto& button = *GUIPiece::Get<GUIPiece_GamePauseToggle>();
    auto& piece = *GUIPiece::Get<GUIPiece_GameNotification>();
    Ride();
    Run().AddScore(20000 - Run().Score(), false);
    piece.SetTargetScores({{.Score = 30000, .DisplayName = "Bo"}});
    Run().Pause();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    TrickShotManager::Instance()->TakePauseTrickShot();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePhoto>));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    EXPECT_FALSE(button.IsShowing()) << "it would cover the camera, and in the menus whatever is there";
    Run().Resume();
    ASSERT_TRUE(RunUntil(IsRiding));
    EXPECT_TRUE(button.IsShowing());
    RunFrames(5 * 60);
    EXPECT_TRUE(IsRiding());
    EXPECT_FALSE(piece.IsShowingTargetScore()) << "his score hasn't risen";
}

TEST_F(RunScreensTest, TheSignOfTheThreatTellsHowNearItIs)
{
    auto& piece = *GUIPiece::Get<GUIPiece_GameNotification>();
    auto& threat = Object::Create("Threat").AddComponent<StillThreat>();
    threat.category = "tornado";
    piece.threatShowDistance = 70;
    piece.threatAlarmDistance = 50;
    piece.threatHideDistance = 90;
    piece.ShowForGame();
    struct {
        float distance, timeScale;
        bool isShown;
        float scale;
    } const cases[] = {{80, 1, false, 1},   {60, 1, true, 0.9f}, {40, 1, true, 1.4f},
                       {40, 0, true, 1.0f}, {80, 1, true, 1.0f}, {95, 1, false, 1}};
    for (auto& one : cases) {
        SCOPED_TRACE(&one - cases);
        threat.GetTransform().SetWorldPosition({-one.distance, 0, 0});
        Time::SetScale(one.timeScale);
        RunFrames(150);
        EXPECT_EQ(piece.threatVisibleTransition->IsShowing(), one.isShown);
        EXPECT_NEAR(piece.threatScalePivot->Scale().x, one.scale, 0.02f);
    }
    for (const Ref<GUIThreatWidget>& widget : piece.threatWidgets)
        EXPECT_EQ(widget->GetObject().IsActive(), widget->Name() == "tornado");
}

TEST_F(RunScreensTest, OneOfTheBestScoresIsSignedAndNeverLost)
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
    EXPECT_FALSE(result->restartButtonTransition->IsShowing());
    EXPECT_EQ(best(), 0);
    RunFrames(30);
    // Also while he still writes his name.
    Tap(result->playerName->nameInput);
    Input::TypeText("Ni");
    Tap(result->submitButton);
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
    // Whoever has one key only has come to the names by mistake.
    finishWith(25000);
    RunFrames(30);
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
    // He goes on without signing, by another way.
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
}

TEST_F(RunScreensTest, ARecordHasATuneOfItsOwn)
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

TEST_F(RunScreensTest, TheTuneOfALeftRideEndsBeforeTheNext)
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

static int64_t VoicesOf(std::string_view sound)
{
    auto* clip = Content::Load<AudioClip>(Concat("sounds/", sound, ".wav"));
    auto lock = Mixing::Get().Lock();
    return std::ranges::count(Mixing::Get().voices, clip->Samples(), &Voice::samples);
}

TEST_F(RunScreensTest, MenusAnswerToKeysAsToPresses)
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

TEST_F(RunScreensTest, WhoseRunCannotBeSavedIsToldOnce)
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
    // As he left it, and still to be signed.
    EXPECT_TRUE(result->highScoreWindowTransition->IsShowing());
    RunFrames(40);
    Tap(result->submitButton);
    RunFrames(60);
    EXPECT_TRUE(IsOn<GUIScreen_GameOver>());
    EXPECT_TRUE(SaveGameManager::IsModified());
    EXPECT_NE(TakeErrors(), "");
    std::filesystem::remove_all(path);
}

TEST_F(RunScreensTest, ARunThatCostsTokensCostsThemAgain)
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
}

TEST_F(RunScreensTest, NobodyRidesWithoutHisPlayer)
{
    constexpr int a = 0;
    // Away while it loads: it waits at the start.
    App::SetFocus(false);
    Run().Begin();
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    EXPECT_LT(Run().CurrentDistance(), 20);
    App::SetFocus(true);
    Run().Resume();
    ASSERT_TRUE(RunUntil(IsRiding, 1));
    for (auto goAway : {+[] { App::SetFocus(false); }, +[] { Input::LosePad(); }}) {
        Input::PressPadButton(a, true);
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
    // A pad that falls asleep while he plays by keys is no player.
    Press(Key::Up);
    Input::LosePad();
    RunFrames(30);
    EXPECT_FALSE(Run().IsPaused());
    // Nor is he lost without him.
    Own(*Run().secondChanceBoosters[0]);
    Bury();
    ASSERT_TRUE(RunUntil([&] { return Offer(); }, 1));
    App::SetFocus(false);
    RunFrames(600);
    App::SetFocus(true);
    Input::BeginTouch(1, {60, 300});
    RunFrames(2);
    Input::EndTouch(1);
    RunFrames(60);
    EXPECT_TRUE(Offer());
    EXPECT_TRUE(RunUntil([&] { return !Offer(); }, dead->secondChanceDuration));
}

TEST_F(RunScreensTest, WhoWantsToPauseOnTheWayBackFromAPauseDoes)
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

// With a booster, a pause, a second chance and a name on the board, and no press in vain.
TEST_F(RunScreensTest, AWholeRoundIsPlayedByKeysByPadAndByTouchAlone)
{
    // As SDL counts them.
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
        // Keys and pads press what is chosen for them.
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
