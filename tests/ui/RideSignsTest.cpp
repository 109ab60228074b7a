// What stands in the corners during a ride: coins, scores to beat, and how near the threat is.
#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Screen.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/challenges/BasicChallenges.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "tests/ui/PlayedRun.h"
#include "threats/Collectable.h"
#include "threats/Threat.h"
#include "ui/net/GUINotice.h"
#include "ui/run/GUIElement_GameTargetScore.h"
#include "ui/run/GUIPiece_GameBooster.h"
#include "ui/run/GUIPiece_GameChallengeAttack.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIPiece_GameNotification.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/HUDPieces.h"
#include "ui/run/TrickShotManager.h"

using namespace vantrel;

namespace {

// A threat that stands where it is put, and catches nobody.
class StillThreat : public Threat {
    COMPONENT(StillThreat, Threat)
public:
    bool Contains(Vec3) const override { return false; }
};
FIELDS(StillThreat)

class RideSignsTest : public PlayedRun {};

TEST_F(RideSignsTest, TheRideGoesOnWithItsCoins)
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

// Coins and tokens are each shown for the same time, however long coins were found without a break before.
TEST_F(RideSignsTest, InThePauseCoinsAndTokensTakeTurnsAfterAnyRide)
{
    auto* count = GUIPiece::Get<GUIPiece_GameCoinCount>();
    Run().threatStartDistance = -4000;
    Ride();
    for (int i = 0; i < 8; i++) {
        Collectable_Coin::Collected.Raise(*Content::Load<Collectable_Coin>("collectables/Coin"));
        RunFrames(4 * 60);
    }
    Run().Pause();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    for (const Ref<Transform>& next : {count->tokensContainer, count->coinsContainer, count->tokensContainer}) {
        double start = Time::RealSinceStart();
        ASSERT_TRUE(RunUntil([&] { return next->GetObject().IsActive(); }));
        EXPECT_LT(Time::RealSinceStart() - start, count->autoHideDelay + 1);
    }
}

// Rows of coins may follow each other for half a minute.
TEST_F(RideSignsTest, ATokenIsCountedWhileCoinsKeepComing)
{
    auto* count = GUIPiece::Get<GUIPiece_GameCoinCount>();
    Run().threatStartDistance = -4000;
    Ride();
    auto findCoin = [] { Collectable_Coin::Collected.Raise(*Content::Load<Collectable_Coin>("collectables/Coin")); };
    findCoin();
    RunFrames(30);
    Run().AddTokens(1);
    bool isCounted = false;
    for (int i = 0; i < int(count->autoHideDelay) + 1 && !isCounted; i++) {
        findCoin();
        RunFrames(60);
        isCounted = count->tokensContainer->GetObject().IsActive();
    }
    EXPECT_TRUE(isCounted);
    EXPECT_TRUE(RunUntil([&] { return count->coinsContainer->GetObject().IsActive(); }, count->autoHideDelay + 1));
}

TEST_F(RideSignsTest, CoinsComeOutOfThePresentThatBringsThem)
{
    auto* count = GUIPiece::Get<GUIPiece_GameCoinCount>();
    const MainCamera& camera = *MainCamera::Instance();
    for (bool isMirrored : {false, true}) {
        SCOPED_TRACE(isMirrored);
        Run().Loadout().SetMirrorMode(isMirrored);
        Ride();
        RunFrames(60);
        Vec3 present = Player::Instance()->LookAtPos() + Vec3(4, 0, 0);
        RunPurse::CoinsAdded.Raise(present, 10);
        Vec3 place = Interface::GetCamera()->WorldToScreen(count->addedCoinsContainer->WorldPosition());
        EXPECT_NEAR(place.x, camera.GetCamera().WorldToScreen(present).x, 2);
        RunFrames(30);
        // The coins are as large as their counter, whichever way the picture is turned.
        auto size = [](const Transform& one) { return Distance(one.ToWorld(Vec3::Right), one.WorldPosition()); };
        EXPECT_NEAR(size(*count->addedCoinsContainer) / size(count->GetTransform()), 1, 0.1f);
        Run().Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

// In a mirrored ride the threat comes from the right, and the hero jumps into the upper right corner.
TEST_F(RideSignsTest, AMirroredRideHasItsSignsOnTheOtherSide)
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
        // Signs that only events have.
        event->Show();
        attack->Show();
        attack->SetChallenge(*Run().GenerateChallengeList().front());
        attack->ShowChallengePoints(500);
        GUINotice::Notify("Cloud", "ONLINE_MERGED");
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
        const GUITransition& notice = *GUINotice::Instance()->transition;
        EXPECT_TRUE(notice.IsShowing());
        Rect banner = *Interface::AreaOf(notice.GetObject());
        EXPECT_GE(banner.x, 0);
        EXPECT_LE(banner.Right(), float(Screen::Width()));
        for (GUIPiece* piece : std::initializer_list<GUIPiece*>{score, coins, goals, signs, event, attack})
            for (Label* label : piece->GetObject().GetComponentsInChildren<Label>())
                EXPECT_GE(label->GetTransform().WorldScale().x, 0) << label->GetObject().Path() << " is readable";
        event->SnapHide();
        attack->SnapHide();
        // The pause has the unit right of its number, also the first time after the ride has changed its direction.
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 1));
        RunFrames(30);
        auto* pause = GUIScreen::Get<GUIScreen_GamePause>();
        Rect number = *Interface::AreaOf(pause->distanceLabel->GetObject());
        Rect unit = *Interface::AreaOf(pause->distanceUnitsLabel->GetObject());
        EXPECT_GT(number.x, 0);
        EXPECT_GT(unit.x, number.Right());
        EXPECT_LT(unit.Right(), float(Screen::Width()));
        Run().Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

// On a tall mount the hero has his head where the score stands.
TEST_F(RideSignsTest, TheScoreHidesNobodyWhoRidesHigh)
{
    const Camera& camera = MainCamera::Instance()->GetCamera();
    auto* score = GUIPiece::Get<GUIPiece_GameScore>();
    Ride();
    Run().AddScore(800000, false);
    for (const char* mount : {"player/HeroOnGoat", "player/HeroOnYeti"}) {
        SCOPED_TRACE(mount);
        Player& hero = *Player::Instance();
        hero.Mount(Content::Load<Player>(mount), hero.GetTransform().WorldPosition(), {}, false, {50, 0}, nullptr,
                   true);
        int leaps = 0, hidden = 0;
        for (int frame = 0; frame < 360; frame++) {
            if (Actor& actor = Player::Instance()->GetActor(); frame % 60 == 0 && actor.OnGround()) {
                leaps++;
                actor.SetVelocity({50, 42});
            }
            RunFrames();
            Vec3 head = Player::Instance()->GetTransform().WorldPosition() + Vec3(0, 6.5f, 0);
            hidden += Interface::AreaOf(score->pointsLabel->GetObject())->Contains(camera.WorldToScreen(head).XY());
        }
        EXPECT_GT(leaps, 1);
        EXPECT_EQ(hidden, 0);
    }
}

TEST_F(RideSignsTest, OfAnEventsNameOnlyItsSignStays)
{
    auto* event = GUIPiece::Get<GUIPiece_GameEvent>();
    Ride();
    for (int time : {1, 2}) {
        SCOPED_TRACE(time);
        event->Show();
        RunFrames(240);
        EXPECT_TRUE(event->nameTransition->IsShown());
        RunFrames(120);
        EXPECT_TRUE(event->nameTransition->IsHidden());
        EXPECT_TRUE(event->iconSprite->GetObject().IsActive());
        event->SnapHide();
    }
}

TEST_F(RideSignsTest, TheGaugeTellsHowLongEachBodyLasts)
{
    Ride();
    const GUIPiece* gauge = GUIPiece::Get<GUIPiece_GameBooster>();
    for (const char* body : {"player/HeroOnGoat", "player/ReindeerTeam", "player/HeroSnowball"}) {
        SCOPED_TRACE(body);
        auto become = [](Player* prefab) {
            Player& player = *Player::Instance();
            PlayerManager::ReplacePlayer(player, prefab, player.GetTransform().WorldPosition(), {}, {30, 0},
                                         Player::Level::None);
            RunFrames(2);
        };
        become(Content::Load<Player>(body));
        EXPECT_TRUE(gauge->IsShowing());
        become(PlayerManager::GetHeroPrefab());
        EXPECT_FALSE(gauge->IsShowing());
    }
}

TEST_F(RideSignsTest, TheGaugeOfAMountHidesNoPoints)
{
    Ride();
    Player& hero = *Player::Instance();
    hero.Mount(Content::Load<Player>("player/HeroOnGoat"), hero.GetTransform().WorldPosition(), {}, false, {50, 0},
               nullptr, true);
    auto* attack = GUIPiece::Get<GUIPiece_GameChallengeAttack>();
    attack->Show();
    attack->SetChallenge(*Run().GenerateChallengeList().front());
    attack->ShowChallengePoints(1060);
    RunFrames(60);
    const auto* gauge = GUIPiece::Get<GUIPiece_GameBooster>();
    ASSERT_TRUE(gauge->IsShowing());
    EXPECT_LT(Interface::AreaOf(attack->scoreLabel->GetObject())->Right(),
              Interface::AreaOf(gauge->iconSprite->GetObject())->x);
}

TEST_F(RideSignsTest, TheGaugeOfAMountStaysOutOfTheCountOfStars)
{
    Ride();
    Player& hero = *Player::Instance();
    hero.Mount(Content::Load<Player>("player/HeroOnGoat"), hero.GetTransform().WorldPosition(), {}, false, {50, 0},
               nullptr, true);
    Run().GenerateChallengeList().front()->Complete();
    Run().Pause();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    const auto* gauge = GUIPiece::Get<GUIPiece_GameBooster>();
    EXPECT_TRUE(gauge->IsShowing());
    Run().Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Rank>));
    EXPECT_FALSE(gauge->IsShowing());
}

TEST_F(RideSignsTest, TheCommentatorMakesRoomForTheGoalsAndComesBack)
{
    Ride();
    auto* words = GUIPiece::Get<GUIPiece_Commentator>();
    auto* goals = GUIPiece::Get<GUIPiece_GameChallengeList>();
    CommentMessage message;
    Term::FromText("TALK_LINE_3", message.text);
    for (int line = 0; line < 4; line++)
        words->ShowMessage(message);
    auto bubble = [&] { return *Interface::AreaOf(words->bubbleBackground->GetObject()); };
    RunFrames(60);
    float usual = bubble().y;
    goals->SetChallenges({&Object::Create("Goal").AddComponent<Challenge_Count>()}, true);
    goals->ShowForGame();
    RunFrames(60);
    ASSERT_TRUE(goals->IsShowingList());
    // The gauge of a mount has its place below the list, too.
    EXPECT_LT(bubble().Top(), usual);
    RunFrames(300);
    ASSERT_TRUE(words->IsShowing());
    EXPECT_FALSE(goals->IsShowingList());
    EXPECT_NEAR(bubble().y, usual, 1);
    // A window that is turned upright moves the place itself.
    const Transform& place = *GUIScreenManager::CurrentScreen()->CurrentCommentatorPosition();
    place.GetObject().GetComponent<Widget>()->SetAnchorShift({0, 100});
    RunFrames(60);
    EXPECT_GT(bubble().y, usual + 20);
    // An event says right there what it is about.
    auto* event = GUIPiece::Get<GUIPiece_GameEvent>();
    event->Show();
    RunFrames(90);
    ASSERT_TRUE(words->IsShowing());
    EXPECT_LT(bubble().Top(), Interface::AreaOf(event->descriptionLabel->GetObject())->y);
}

TEST_F(RideSignsTest, TheNextScoreIsAnnouncedWhenItIsNear)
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
    // A score is announced from afar, and again when it is close.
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

TEST_F(RideSignsTest, TheSignOfTheThreatTellsHowNearItIs)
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

TEST_F(RideSignsTest, APhotoFromThePauseChangesNothing)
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

} // namespace
