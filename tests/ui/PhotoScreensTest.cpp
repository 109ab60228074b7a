// Photos of a whole ride: taken by the game after a trick, by the player from the pause, looked at and thrown away.
#include "core/DataUtils.h"
#include "core/GUIUtils.h"
#include "core/ReplayManager.h"
#include "core/TimeUtils.h"
#include "engine/content/Content.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/picture/Camera.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Files.h"
#include "engine/system/Random.h"
#include "missions/MissionManager.h"
#include "platform/AccountService.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "tests/ui/PlayedGame.h"
#include "threats/Collectable.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/GUIWidgets.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/net/GUINotice.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/run/GUIElement_GameChallenge.h"
#include "ui/run/GUIPiece_GameChallengeAttack.h"
#include "ui/run/GUIPiece_GameNotification.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/HUDPieces.h"
#include "ui/run/TrickShotManager.h"
#include "ui/run/TrickShotPieces.h"
#include "world/life/GhostBehaviour.h"

#include <set>

using namespace vantrel;

namespace {

using Shot = TrickShotManager::State;
// The key P.
constexpr Key PhotoKey{19};

class PhotoScreensTest : public PlayedGame {
protected:
    PhotoScreensTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunUntil(IsOn<GUIScreen_Title>);
        Random::Seed(7);
        screen = GUIScreen::Get<GUIScreen_GamePhoto>();
        gallery = GUIScreen::Get<GUIScreen_HubPhotos>();
        shots = TrickShotManager::Instance();
        photos = ScreenshotManager::Instance();
        TrickShotManager::PhotoTaken.Add([this](int, bool isAutomatic) { log += isAutomatic ? "auto " : "own "; });
        TrickShotManager::TrickShotTaken.Add([this] { log += "trick "; });
        GUIScreen_GamePhoto::PhotoCancelled.Add([this] { log += "cancelled "; });
    }
    static Mission_Escape& Run() { return *Mission::Instance()->As<Mission_Escape>(); }
    static bool IsRiding() { return IsOn<GUIScreen_Game>() && Player::Instance(); }
    static void Ride()
    {
        Run().Begin();
        ASSERT_TRUE(RunUntil(IsRiding));
        RunFrames(60);
    }
    static void OpenFromPause()
    {
        Run().Pause();
        RunFrames(60);
        Tap(GUIScreen::Get<GUIScreen_GamePause>()->photoButton);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePhoto>, 2));
        RunFrames(60);
    }
    static void Catch(const char* what = "collectables/Camera")
    {
        Collectable::OnPlayerCollect.Raise(*Player::Instance(), *Content::Load<Collectable>(what));
    }
    bool IsIdle() const { return shots->CurrentState() == Shot::None && IsRiding() && Time::Scale() == 1; }
    std::string Take() { return std::exchange(log, {}); }

    Ref<GUIScreen_GamePhoto> screen;
    Ref<GUIScreen_HubPhotos> gallery;
    Ref<TrickShotManager> shots;
    Ref<ScreenshotManager> photos;
    std::string log;
};

} // namespace

TEST_F(PhotoScreensTest, TheGameTakesATrickAtItsBestMoment)
{
    Ride();
    auto* ring = GUIPiece::Get<GUIPiece_GameTrickShotTimer>();
    Catch("collectables/Coin");
    EXPECT_EQ(shots->CurrentState(), Shot::None);
    for (bool hasTrick : {true, false}) {
        SCOPED_TRACE(hasTrick);
        Catch();
        RunFrames(30);
        EXPECT_TRUE(ring->IsShowing());
        if (hasTrick) {
            Player::TrickStarted.Raise(*Player::Instance(), {});
            EXPECT_EQ(shots->CurrentState(), Shot::WaitingForTrick);
            Catch();
        }
        ASSERT_TRUE(RunUntil([&] { return screen->IsOpen(); }, 2));
        EXPECT_EQ(Time::Scale(), 0);
        // The ride goes on soon after the photo, with all its signs, and nothing in the picture jumps.
        auto place = [] {
            return MainCamera::Instance()->GetCamera().WorldToViewport(Player::Instance()->LookAtPos());
        };
        Vec3 before = place();
        bool canJump = Player::Instance()->GetActor().OnGround();
        Press(Key::Space);
        EXPECT_TRUE(RunUntil(
            [&] {
                EXPECT_LT(Distance(place().XY(), std::exchange(before, place()).XY()), 0.01f);
                return Time::Scale() > 0;
            },
            0.5f));
        EXPECT_TRUE(GUIPiece::Get<GUIPiece_GameScore>()->IsShowing());
        ASSERT_TRUE(RunUntil([&] { return IsIdle(); }, 1));
        EXPECT_EQ(Take(), hasTrick ? "auto trick " : "auto ");
        EXPECT_FALSE(ring->IsShowing());
        EXPECT_TRUE(canJump);
        EXPECT_FALSE(Player::Instance()->GetActor().OnGround()) << "what he pressed meanwhile happens now";
        ASSERT_TRUE(RunUntil([] { return Player::Instance()->GetActor().OnGround(); }, 5));
    }
    EXPECT_EQ(Run().ScreenshotIds().size(), 2u);
    EXPECT_EQ(photos->ScreenshotCount(), 2);
}

TEST_F(PhotoScreensTest, HeCanPauseMeanwhile)
{
    Ride();
    for (auto [isComing, isByKey] : {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
        SCOPED_TRACE(Concat(isComing, isByKey));
        Catch();
        ASSERT_TRUE(RunUntil([&] { return screen->IsOpen(); }, 5));
        ASSERT_TRUE(RunUntil([&] { return isComing || !screen->IsOpen(); }, 2));
        ASSERT_TRUE(GUIScreenManager::IsBlocked());
        if (isByKey)
            Press(Key::Escape);
        else
            Tap(GUIPiece::Get<GUIPiece_GamePauseToggle>()->pauseButton);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 2));
        Run().Resume();
        ASSERT_TRUE(RunUntil([&] { return IsIdle(); }, 2));
        RunFrames(60);
        EXPECT_FALSE(Run().IsPaused()) << "one press, one pause";
    }
    // With a slow disk the photo's screen stays for longer, and its buttons answer.
    Catch();
    ASSERT_TRUE(RunUntil([&] { return screen->IsOpen(); }, 5));
    GUIButton& button = *GUIPiece::Get<GUIPiece_GamePauseToggle>()->pauseButton;
    button.Clicked.Raise(button);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 2));
}

TEST_F(PhotoScreensTest, ANoticeStaysWhileTheGameTakesOne)
{
    Ride();
    Catch();
    ASSERT_TRUE(RunUntil([&] { return shots->CurrentState() == Shot::Entering; }, 6));
    platform::AccountService::AchievementUnlocked.Raise("ACH_ZOO");
    RunFrames(2);
    EXPECT_TRUE(RunUntil(
        [&] {
            EXPECT_TRUE(GUINotice::Instance()->transition->IsShowing());
            return IsIdle();
        },
        2));
}

TEST_F(PhotoScreensTest, WithoutRoomForAPhotoTheRideGoesOnAtOnce)
{
    Ride();
    // Folders lie where the photo's file should go.
    for (int i = 0; i < 20; i++)
        Files::MakeFolder(
            Files::InData(Concat("vantrel_screenshot_", TimeUtils::GetCurrentUnixTimestamp() + i, ".jpg")));
    Catch();
    ASSERT_TRUE(RunUntil([&] { return screen->IsOpen(); }, 5));
    EXPECT_TRUE(RunUntil([&] { return IsIdle(); }, 1.5f));
    EXPECT_EQ(Take(), "cancelled ");
    EXPECT_EQ(photos->ScreenshotCount(), 0);
    EXPECT_NE(TakeErrors().find("There is no photo"), std::string::npos);
}

TEST_F(PhotoScreensTest, WhateverComesBetweenTheRideGoesOn)
{
    Ride();
    auto pause = [] {
        ASSERT_TRUE(RunUntil(IsRiding, 2));
        Run().Pause();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 2));
        Run().Resume();
    };
    struct {
        Shot state;
        std::function<void()> act;
    } const cases[] = {
        {Shot::Offering, pause},
        {Shot::Entering, pause},
        {Shot::Exiting, pause},
        {Shot::Photographing, [&] { GUIScreenManager::OnBack(); }},
        // Another screen opens just then.
        {Shot::Entering,
         [&] {
             RunFrames(10);
             GUIScreenManager::PushScreen(gallery);
             RunFrames(60);
             GUIScreenManager::PopScreen();
         }},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(&one - cases);
        Catch();
        ASSERT_TRUE(RunUntil([&] { return shots->CurrentState() == one.state; }, 6));
        one.act();
        EXPECT_TRUE(RunUntil([&] { return IsIdle(); }, 6));
    }
}

TEST_F(PhotoScreensTest, CaughtMeanwhileHeHasHisSecondChanceAndOneEnd)
{
    auto* dead = GUIScreen::Get<GUIScreen_GameDead>();
    int runs = Mission::OverallRunCount();
    Run().threatStartDistance = -45;
    for (bool hasPaused : {false, true}) {
        SCOPED_TRACE(hasPaused);
        Ride();
        shots->offeringDuration = 60;
        Catch();
        ASSERT_TRUE(RunUntil([] {
            if (Player* player = Player::Instance())
                player->GetActor().SetVelocity({});
            return Player::Instance() && Player::Instance()->IsCaught();
        }));
        RunFrames(30);
        EXPECT_FALSE(dead->IsOpen());
        EXPECT_TRUE(Run().IsRunning());
        if (hasPaused) {
            Run().Pause();
            ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 2));
            Run().Resume();
        }
        shots->offeringDuration = 0.1f;
        ASSERT_TRUE(RunUntil([&] { return dead->IsOpen(); }, 6));
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>, 12));
        EXPECT_EQ(Mission::OverallRunCount(), ++runs);
        EXPECT_EQ(Time::Scale(), 1);
    }
    // A ride that ends before the camera has taken its photo takes the offer with it.
    Ride();
    Catch();
    Run().Finish();
    RunFrames(240);
    EXPECT_TRUE(IsOn<GUIScreen_GameOver>());
    EXPECT_EQ(Mission::OverallRunCount(), runs + 1);
}

TEST_F(PhotoScreensTest, FromThePauseByMouse)
{
    Ride();
    OpenFromPause();
    EXPECT_EQ(screen->CurrentTool(), GUIScreen_GamePhoto::Tool::Rotate);
    Tap(screen->panButton);
    EXPECT_EQ(screen->CurrentTool(), GUIScreen_GamePhoto::Tool::Pan);
    EXPECT_FALSE(screen->rotateButton->IsSelected());
    Tap(screen->takePhotoButton);
    ASSERT_TRUE(RunUntil([&] { return screen->CurrentState() == GUIScreen_GamePhoto::State::WaitingForShare; }, 2));
    RunFrames(60);
    Tap(screen->shareButton);
    RunFrames(30);
    Press(Key::Escape);
    EXPECT_EQ(screen->CurrentState(), GUIScreen_GamePhoto::State::SharingPhoto);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 4));
    EXPECT_EQ(Take(), "own ");
    EXPECT_EQ(Time::Scale(), 0);
    Run().Resume();
    EXPECT_TRUE(RunUntil([&] { return IsIdle(); }, 2));
}

TEST_F(PhotoScreensTest, TheHeroStandsInTheMiddleOfTheFrameWhicheverWayTheSlopeRuns)
{
    Ride();
    OpenFromPause();
    auto besideTheMiddle = [&](bool isMirrored) {
        MainCamera::Instance()->SnapFlipHorizontal(isMirrored);
        RunFrames(2);
        Vec3 frame = Interface::GetCamera()->WorldToViewport(screen->viewWidget->GetTransform().WorldPosition());
        const Player& player = *Player::Instance();
        const Camera& camera = MainCamera::Instance()->GetCamera();
        Vec3 middle = player.GetTransform().ToWorld(player.cameraSettings.cameraOffset);
        float beside = camera.WorldToViewport(middle).x - frame.x;
        // Turned to the left, as two fingers do it.
        screen->touchInteraction->rotate.Reset(-20);
        RunFrames(2);
        Vec3 he = player.LookAtPos();
        EXPECT_LT(camera.WorldToViewport(he + Vec3(0, 1, 0)).x, camera.WorldToViewport(he).x) << isMirrored;
        screen->touchInteraction->rotate.Reset();
        return beside;
    };
    // Each photo begins at an angle of its own, so he may stand a little beside the middle.
    float place = besideTheMiddle(false);
    EXPECT_NEAR(place, 0, 0.1f);
    EXPECT_NEAR(besideTheMiddle(true), place, 0.01f);
}

TEST_F(PhotoScreensTest, TheReindeerThatPullsHimIsInTheFrameToo)
{
    Ride();
    Player& hero = *Player::Instance();
    ASSERT_TRUE(hero.TryFollow(Content::Load<Player>("player/ReindeerTeam"), hero.GetTransform()));
    RunFrames(60);
    OpenFromPause();
    const Player& reindeer = *Player::Instance();
    const Camera& camera = MainCamera::Instance()->GetCamera();
    float frame = Interface::GetCamera()->WorldToViewport(screen->viewWidget->GetTransform().WorldPosition()).x;
    for (Vec3 place : {reindeer.LookAtPos(), reindeer.GetTransform().WorldPosition()})
        EXPECT_LT(std::fabs(camera.WorldToViewport(place).x - frame) * camera.Aspect(), 0.45f);
}

TEST_F(PhotoScreensTest, TheFrameFitsTheWindowAlsoOnceThatHasChanged)
{
    Ride();
    OpenFromPause();
    RunFrames(60);
    int side = screen->viewWidget->Width();
    // An upright window shows this much more of the canvas.
    Interface::GetCamera()->size *= 1.5f;
    RunFrames(60);
    EXPECT_NEAR(screen->viewWidget->Width(), side * 1.5, 1);
    EXPECT_EQ(screen->viewWidget->Height(), screen->viewWidget->Width());
}

TEST_F(PhotoScreensTest, WhatAnEventAsksForStandsInNoPhoto)
{
    MissionManager& missions = *MissionManager::Instance();
    auto* timer = GUIPiece::Get<GUIPiece_GameTimer>();
    auto* goals = GUIPiece::Get<GUIPiece_GameChallengeAttack>();
    auto* scoreToBeat = GUIPiece::Get<GUIPiece_GameNotification>();
    for (const char* name : {"EventMinute", "EventNightList"}) {
        SCOPED_TRACE(name);
        missions.StartTemporaryMission(*ListUtils::FindByName(missions.eventMissions, name));
        auto isAsked = [&] { return timer->IsShowing() || goals->challengeTransition->IsShowing(); };
        ASSERT_TRUE(RunUntil([&] { return IsIdle() && isAsked(); }));
        Press(PhotoKey);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePhoto>, 2));
        EXPECT_FALSE(isAsked());
        EXPECT_FALSE(scoreToBeat->IsShowing());
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil([&] { return IsIdle(); }, 4));
        EXPECT_TRUE(isAsked());
        EXPECT_TRUE(scoreToBeat->IsShowing());
        Mission::Instance()->Abort();
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    }
}

TEST_F(PhotoScreensTest, AGoalThatIsDoneIsHeardOnce)
{
    MissionManager& missions = *MissionManager::Instance();
    auto* goals = GUIPiece::Get<GUIPiece_GameChallengeAttack>();
    missions.StartTemporaryMission(*ListUtils::FindByName(missions.eventMissions, "EventToDo"));
    ASSERT_TRUE(RunUntil([&] { return IsIdle() && goals->challengeTransition->IsShown(); }));
    auto isHeard = [&] {
        const auto* sound = goals->scoreLabel->GetComponentInChildren<AudioSource>();
        return sound && sound->IsPlaying();
    };
    goals->challengeElement->GetChallenge()->Complete();
    ASSERT_TRUE(RunUntil(isHeard, 1));
    Press(PhotoKey);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePhoto>, 2));
    Press(Key::Escape);
    EXPECT_FALSE(RunUntil(isHeard, 2));
    EXPECT_TRUE(RunUntil([&] { return goals->challengeTransition->IsShowing(); }, 4)) << "the next one";
}

TEST_F(PhotoScreensTest, NothingOfTheRideStaysWhenHeGoesHomeAfterAPhoto)
{
    auto shown = [] {
        std::set<std::string> names;
        for (GUIPiece* piece : GUIScreenManager::Instance()->GetObject().GetComponentsInChildren<GUIPiece>())
            if (piece->IsShowing())
                names.insert(piece->Name());
        return names;
    };
    auto before = shown();
    Ride();
    OpenFromPause();
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>, 4));
    RunFrames(30);
    Tap(GUIScreen::Get<GUIScreen_GamePause>()->homeButton);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RunFrames(60);
    EXPECT_EQ(shown(), before);
}

TEST_F(PhotoScreensTest, ByKeys)
{
    Ride();
    Press(PhotoKey);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePhoto>, 2));
    RunFrames(60);
    EXPECT_EQ(screen->CurrentTool(), GUIScreen_GamePhoto::Tool::None);
    EXPECT_EQ(Interface::Selected(), &screen->takePhotoButton->GetObject());
    // The frame that marks the shutter for keys is as wide as its ring.
    Transform& shutter = screen->takePhotoButton->GetTransform();
    EXPECT_GE(Interface::AreaOf(shutter.GetObject())->width,
              Interface::AreaOf(shutter.Find("Content/Ring")->GetObject())->width);
    // Escape lays down the tool in his hand before it leaves.
    Interface::Select(&screen->zoomButton->GetObject());
    Press(Key::Return);
    ASSERT_TRUE(screen->cameraToolTransition->IsShowing());
    float zoom = screen->touchInteraction->zoom;
    Press(Key::Up, 20);
    EXPECT_GT(float(screen->touchInteraction->zoom), zoom + 0.1f);
    Press(Key::Escape);
    EXPECT_FALSE(screen->cameraToolTransition->IsShowing());
    EXPECT_TRUE(screen->IsOpen());
    RunFrames(60);
    // The key that has taken a tool lays it down, too: some players have no other.
    for (Key key : {Key::Return, Key::Space}) {
        Interface::Select(&screen->zoomButton->GetObject());
        Press(key);
        ASSERT_TRUE(screen->cameraToolTransition->IsShowing());
        RunFrames(60);
        Press(key);
        EXPECT_FALSE(screen->cameraToolTransition->IsShowing());
        RunFrames(60);
        EXPECT_EQ(screen->CurrentState(), GUIScreen_GamePhoto::State::WaitingForUser);
    }
    Interface::Select(&screen->takePhotoButton->GetObject());
    // Once the photo is taken Escape goes on with the ride, as the button does.
    for (auto [release, goOn] : {std::pair(Key::Space, Key::Space), {PhotoKey, Key::Escape}}) {
        Press(release);
        ASSERT_TRUE(RunUntil([&] { return screen->CurrentState() == GUIScreen_GamePhoto::State::WaitingForShare; }, 2));
        RunFrames(60);
        Press(goOn);
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil([&] { return IsIdle(); }, 4));
        EXPECT_EQ(Take(), "own ");
        Press(PhotoKey);
        RunFrames(90);
    }

    Press(Key::Escape);
    ASSERT_TRUE(RunUntil([&] { return IsIdle(); }, 4));
    EXPECT_EQ(Take(), "cancelled ");
    EXPECT_EQ(Run().ScreenshotIds().size(), 2u);
}

TEST_F(PhotoScreensTest, HaveTheGhostBehindHim)
{
    const auto& ghost = *Content::Load<GhostBehaviour>("creatures/Ghost");
    Ride();
    OpenFromPause();
    Vec3 hero = Player::Instance()->GetTransform().WorldPosition();
    auto width = float(GUIUtils::UIWidth());
    float middle = 0.5f + screen->viewWidget->GetTransform().Position().x / width;
    int seen = 0;
    for (int i = 0; i < 100; i++) {
        Vec3 place =
            MainCamera::Instance()->GetCamera().WorldToViewport(hero + ghost.hoverTargetRange.GetRandomValue());
        seen += std::fabs(place.x - middle) < float(GUIUtils::UIHeight()) / width / 2 && place.y > 0 && place.y < 1;
    }
    EXPECT_GT(seen, 80);
}

TEST_F(PhotoScreensTest, WhileAFilmIsTakenTheRideGoesOn)
{
    auto& recorder = Object::Create("recorder").AddComponent<Quenlow::ReplayManager_Test>();
    using State = GUIScreen_GamePhoto::State;
    auto isIn = [&](State state) { return [this, state] { return screen->CurrentState() == state; }; };
    screen->videoDurations = {2, 2};
    // This recorder never says that the film has been seen.
    recorder.previewRecordingDelay = 100;
    Ride();
    for (const char* error : {"", "no room"}) {
        SCOPED_TRACE(error);
        recorder.startRecordingError = error;
        Press(PhotoKey);
        RunFrames(90);
        Tap(screen->takeVideoButton);
        if (recorder.startRecordingError.empty()) {
            ASSERT_TRUE(RunUntil(isIn(State::Recording), 3));
            EXPECT_EQ(Time::Scale(), 1);
            int distance = Run().CurrentDistance();
            ASSERT_TRUE(RunUntil(isIn(State::PreviewingRecording), 3));
            EXPECT_EQ(Time::Scale(), 0);
            EXPECT_GT(Run().CurrentDistance(), distance + 10);
        }
        ASSERT_TRUE(RunUntil([&] { return IsIdle(); }, 7));
        EXPECT_EQ(Take(), "cancelled ");
    }
}

TEST_F(PhotoScreensTest, TheGallery)
{
    for (int i = 0; i < 12; i++) {
        photos->TakeScreenshot({}, 0);
        RunFrames(6);
    }
    GUIScreenManager::PushScreen(gallery);
    auto isIdle = [&] { return gallery->CurrentState() == GUIScreen_HubPhotos::State::IdlePhoto; };
    auto* strip = gallery->photoList.Get();
    using Print = GUIElement_HubPhotoThumbnail;
    ASSERT_TRUE(RunUntil(isIdle, 4));
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_EQ(gallery->indexLabel->GetText(), "12");
    EXPECT_TRUE(gallery->photo->GetTexture());
    Instantiate(Content::Load<Comment>("scoring/talk/TalkGoat"))->ShowMessagesAndComplete();
    RunFrames(60);
    auto areaOf = [](const Component& one) { return *Interface::AreaOf(one.GetObject()); };
    Rect bubble = areaOf(*GUIPiece::Get<GUIPiece_Commentator>()->bubbleBackground);
    EXPECT_GT(bubble.width, 100);
    EXPECT_LT(bubble.Top(), areaOf(*gallery->shareButton).y) << "what is said lies on the button";
    EXPECT_TRUE(strip->GetElementAt<Print>(0)->IsImageLoaded());
    EXPECT_FALSE(strip->GetElementAt<Print>(0)->IsNew());
    EXPECT_TRUE(strip->GetElementAt<Print>(1)->IsNew());
    EXPECT_FALSE(strip->GetElementAt<Print>(11)->GetObject().IsActive());
    // In another window the strip of photos still begins at its edge.
    float& canvas = Interface::GetCamera()->size;
    for (float before = canvas; float size : {1.5f, 0.7f, 1.0f}) {
        canvas = before * size;
        RunFrames(2);
        EXPECT_NEAR(Interface::AreaOf(strip->GetElementAt<Print>(0)->GetObject())->x, 0, 20) << size;
    }

    Tap(strip->GetElementAt<Print>(3)->button);
    ASSERT_TRUE(RunUntil([&] { return isIdle() && gallery->indexLabel->GetText() == "9"; }, 3));
    // When a photo is thrown away the next older one takes its place, and that of the oldest the newer one.
    int thrown = photos->Screenshots()[8].screenshotId;
    auto throwAway = [&] {
        RunFrames(30);
        Tap(gallery->deleteButton);
        RunFrames(40);
        Tap(gallery->deleteConfirmButton);
        RunFrames(5);
        ASSERT_TRUE(RunUntil(isIdle, 3));
    };
    throwAway();
    EXPECT_FALSE(photos->IsScreenshotReady(thrown));
    EXPECT_EQ(gallery->indexLabel->GetText(), "8");
    gallery->SelectPhoto(10, *gallery->photoRightNode);
    ASSERT_TRUE(RunUntil([&] { return isIdle() && gallery->indexLabel->GetText() == "1"; }, 3));
    throwAway();
    EXPECT_EQ(gallery->indexLabel->GetText(), "1");
    EXPECT_EQ(photos->ScreenshotCount(), 10);
    // With keys the answer lies where the question was asked: a quick second press must not say yes.
    RunFrames(60);
    Interface::Select(&gallery->deleteButton->GetObject());
    Press(Key::Return, 5);
    Press(Key::Return, 5);
    RunFrames(40);
    EXPECT_EQ(photos->ScreenshotCount(), 10);
    EXPECT_TRUE(gallery->deletePopup->IsShown());
    Press(Key::Escape);

    // Nobody leaves while a photo is being sent.
    RunFrames(60);
    Tap(gallery->shareButton);
    Press(Key::Escape);
    RunFrames(30);
    EXPECT_TRUE(gallery->IsOpen());
    ASSERT_TRUE(RunUntil(isIdle, 4));

    // Escape says no to the question, and leaves only then.
    RunFrames(60);
    Tap(gallery->deleteButton);
    RunFrames(40);
    Press(Key::Escape);
    RunFrames(30);
    EXPECT_TRUE(gallery->IsOpen());
    EXPECT_FALSE(gallery->deletePopup->IsShowing());
    Press(Key::Space);
    EXPECT_FALSE(gallery->deletePopup->IsShowing());
    Press(Key::Escape);

    // Nor does a yes count that comes after the question has gone: another photo is there already.
    RunFrames(60);
    Tap(gallery->deleteButton);
    RunFrames(40);
    gallery->SelectPhoto(3, *gallery->photoRightNode);
    Press(Key::Return);
    EXPECT_EQ(photos->ScreenshotCount(), 10);
    ASSERT_TRUE(RunUntil(isIdle, 3));

    // A photo that was swiped too short to change lies in its place again, also when he goes on by keys at once.
    RunFrames(60);
    Vec2 place = GUIButton::GetCenter(gallery->photoButton->GetObject());
    Input::BeginTouch(Touch::Mouse, place);
    RunFrames(2);
    Input::MoveTouch(Touch::Mouse, place + Vec2{40, 0});
    RunFrames(20);
    Input::EndTouch(Touch::Mouse);
    RunFrames(2);
    EXPECT_GT(gallery->photoPivot->Position().x, gallery->photoShowNode->Position().x + 20);
    Press(Key::Up);
    RunFrames(60);
    EXPECT_EQ(gallery->photoPivot->Position(), gallery->photoShowNode->Position());

    // By the wheel: three notches bring it close, three more push it back.
    RunFrames(60);
    Tap(gallery->photo);
    for (float notch : {1.0f, -1.0f}) {
        for (int i = 0; i < 3; i++) {
            Input::TurnWheel(notch);
            RunFrames(20);
        }
        EXPECT_EQ(gallery->IsMaximised(), notch > 0);
    }

    // By keys: large and back.
    RunFrames(60);
    Interface::Select(&gallery->photoButton->GetObject());
    Controls::SetScheme(ControlScheme::Controller);
    Press(Key::Return);
    EXPECT_TRUE(gallery->IsMaximised());
    Press(Key::Escape);
    EXPECT_FALSE(gallery->IsMaximised());
    RunFrames(60);
    EXPECT_EQ(gallery->photoPivot->Position(), gallery->photoShowNode->Position());
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>, 3));
    EXPECT_EQ(Time::Scale(), 1);

    // After a visit all photos count as seen, also those that the player hasn't looked at: no sticker is there, and
    // none is on its way out.
    GUIScreenManager::PushScreen(gallery);
    ASSERT_TRUE(RunUntil([&] { return strip->ElementCount() > 0; }, 3));
    strip->ForEachElement<Print>([](Print& one) { EXPECT_FALSE(one.newObject->pivot->GetObject().IsActive()); });
    ASSERT_TRUE(RunUntil(isIdle, 4));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>, 3));

    photos->DeleteAllImages();
    GUIScreenManager::PushScreen(gallery);
    RunFrames(90);
    EXPECT_TRUE(gallery->noPhotos->IsShowing());
    EXPECT_FALSE(gallery->shareButtonTransition->IsShowing());
}
