// The menus in windows of other shapes: higher than wide, as on a phone, of 4:3 and square.
#include "core/PhysicsManager.h"
#include "engine/content/Content.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Screen.h"
#include "engine/system/Options.h"
#include "missions/GiftManager.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "platform/Device.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "ui/core/GUITransition.h"
#include "ui/core/GUIUprightPlace.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/GUIWorldHub.h"
#include "ui/hub/WorldHubThings.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/HUDPieces.h"
#include "world/Location.h"

#include "tests/net/MatchGame.h"
#include "tests/ui/Covered.h"
#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class ShapedTest : public PlayedGame {
protected:
    explicit ShapedTest(const char* size) { BeginAnew(size); }
    ~ShapedTest() override { BeginAnew("1280x720"); }

    static void BeginAnew(std::string size)
    {
        engine::Game::End();
        std::string name = "--size";
        char* arguments[] = {nullptr, name.data(), size.data()};
        Options::Read(3, arguments);
        engine::Game::Begin();
    }
};

class UprightTest : public ShapedTest {
protected:
    UprightTest() : ShapedTest("720x1280") {}

    // Buttons that reach beyond the window. Those in lists and in the room of the hut may do so.
    static std::string CutOff()
    {
        std::string names;
        for (auto* button : GUIScreenManager::Instance()->GetObject().GetComponentsInChildren<GUIButton>()) {
            auto area = Interface::AreaOf(button->GetObject());
            if (!area || area->width < 1 || button->GetComponent<TouchBox>() ||
                button->GetComponentInParents<ScrollView>(true) || button->navigation.priority < -1)
                continue;
            if (area->x < -1 || area->y < -1 || area->Right() > float(Screen::Width()) + 1 ||
                area->Top() > float(Screen::Height()) + 1)
                names += Concat(button->GetObject().Path(), " ");
        }
        return names;
    }
};

class NarrowTest : public ShapedTest {
protected:
    NarrowTest() : ShapedTest("1024x768") {}
};

class SquareTest : public ShapedTest {
protected:
    SquareTest() : ShapedTest("1000x1000") {}
};

} // namespace

TEST_F(UprightTest, WhatSlidesOrPopsInDoesSoToItsUprightPlace)
{
    Object& object = Object::Create("bar", nullptr, false);
    auto& widget = object.AddComponent<Widget>();
    widget.bottomAnchor = Anchor{};
    auto& transition = object.AddComponent<GUITransition>();
    transition.hidePos = Vec3{0, -500, 0};
    transition.hideScale = 0;
    auto& place = object.AddComponent<GUIUprightPlace>();
    place.shift = {30, 100};
    place.scale = 1.5f;
    object.SetActive(true);
    RunFrames(2);
    for (int time = 0; time < 2; time++) {
        transition.Show();
        RunFrames(60);
        EXPECT_EQ(widget.AnchorShift(), place.shift);
        EXPECT_FLOAT_EQ(object.GetTransform().Scale().x, 1.5f);
        transition.Hide();
        RunFrames(60);
    }
}

TEST_F(UprightTest, WhatSlidesOutIsSeenToLeave)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    for (float way : {-1, 1}) {
        Object& sheet = Object::Create("sheet", &GUIScreenManager::Instance()->GetObject(), false);
        sheet.AddComponent<Widget>().SetSize(1000, 800);
        auto& transition = sheet.AddComponent<GUITransition>();
        transition.hidePos = Vec3{0, way * 1500, 0};
        sheet.SetActive(true);
        transition.Show();
        RunFrames(60);
        EXPECT_EQ(sheet.GetTransform().Position(), Vec3());
        transition.Hide();
        float farthest = 0;
        for (; sheet.IsActive(); RunFrames(1))
            farthest = way * sheet.GetTransform().Position().y;
        EXPECT_NEAR(farthest - 400, Interface::CanvasHeight() / 2, 5);
    }
}

TEST_F(UprightTest, NoButtonOfTheTitleAndTheHutIsCutOff)
{
    for (const char* size : {"720x1280", "960x1280"}) {
        SCOPED_TRACE(size);
        BeginAnew(size);
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        // Otherwise the map introduces itself first.
        SaveGameManager::SetProperty(GUIScreen_HubMainMissions::ShownIntroKey, 1);
        RunFrames(60);
        EXPECT_EQ(CutOff(), "");
        auto* title = GUIScreen::Get<GUIScreen_Title>();
        for (GUIButton* menu :
             {title->info.button.Get(), title->account.button.Get(), title->languages.button.Get(),
              title->generalSettings.button.Get(), title->progress.button.Get(), title->leaderboard.button.Get(),
              title->challenges.button.Get(), title->versus.button.Get()}) {
            SCOPED_TRACE(menu->Name());
            menu->OnPress(true);
            menu->OnPress(false);
            RunFrames(60);
            EXPECT_EQ(CutOff(), "");
            Press(Key::Escape);
            RunFrames(60);
        }
        GUIWorldHub& hub = *GUIWorldHub::Instance();
        Tap(*hub.hubButton->GetComponent<GUIButton>());
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
        for (auto* thing : hub.GetObject().GetComponentsInChildren<GUIButton_WorldHubObject>()) {
            SCOPED_TRACE(thing->Name());
            RunFrames(120);
            Tap(thing);
            ASSERT_TRUE(RunUntil([&] {
                GUIScreen* top = GUIScreenManager::CurrentScreen();
                return !GUIScreenManager::IsBlocked() && top->Name() == thing->screen->Name();
            }));
            RunFrames(90);
            EXPECT_EQ(CutOff(), "");
            for (int step = 0; step < 3 && !IsOn<GUIScreen_Hub>(); step++) {
                Press(Key::Escape);
                RunUntil(IsOn<GUIScreen_Hub>, 3);
            }
        }
    }
}

TEST_F(UprightTest, NothingOfTheLobbyLooksInBeforeItSlidesIn)
{
    platform::Device::UseNetworkAddress(MatchDevice::OwnAddress());
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(120);
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    Tap(*title->versus.button);
    RunFrames(45);
    Tap(*title->versus.hostGameButton);
    auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>();
    ASSERT_TRUE(RunUntil([&] { return lobby->CurrentState() == GUIScreen_HubVersus::State::Lobby; }));
    auto highest = [](const Component& part) {
        float top = -1e9f;
        for (Widget* widget : part.GetObject().GetComponentsInChildren<Widget>())
            top = std::max(top, Interface::AreaOf(widget->GetObject())->Top());
        return top;
    };
    // The missions wait for 0.1 s, and the button twice as long.
    for (int frame = 0; frame < 10; frame++, RunFrames()) {
        EXPECT_LE(highest(*lobby->goButtonMessageTransition), 0) << frame;
        EXPECT_TRUE(frame > 4 || highest(*lobby->missionList) <= 0) << frame;
    }
}

TEST_F(UprightTest, ItSnowsBehindTheWindowOnly)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RunFrames(60);
    GUIWorldHub& hub = *GUIWorldHub::Instance();
    Tap(*hub.hubButton->GetComponent<GUIButton>());
    ASSERT_TRUE(RunUntil([&] { return hub.IsInside(); }));
    RunFrames(2);
    const Transform& yard = GUIWorldHubAnchor::Instance()->yard->GetTransform();
    constexpr float wall = 4.42f;
    EXPECT_GT(hub.room->GetTransform().Find("Shell")->FromWorld(yard.WorldPosition()).z, wall);
}

// An upright picture shows little of what lies below the slope and behind the hero, so that the player sees things
// coming for as long as in a wide one.
TEST_F(UprightTest, TheRideIsSeenFromNear)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    Location::Instance()->spawnSettings.threatPrefab = nullptr;
    Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
    ASSERT_TRUE(RunUntil([] { return Player::Instance() && Mission::Instance()->CurrentDistance() > 60; }));
    EXPECT_NE(TakeErrors().find("doesn't have a threat"), std::string::npos);
    const MainCamera& camera = *MainCamera::Instance();
    Vec3 hero = Player::Instance()->LookAtPos();
    EXPECT_LT(camera.GetCamera().WorldToViewport(hero).y, 0.54f);
    EXPECT_LT(camera.GetCameraRightPosX(0) - camera.GetCameraLeftPosX(0), 58);
    float ahead = float(camera.GetCameraRightPosX(0)) - hero.x;
    EXPECT_GT(ahead, std::min(46.0f, Player::Instance()->GetActor().Velocity().x * 1.4f));
    // When he is slow the camera comes nearer, and he moves away from the edge.
    RunUntil(
        [] {
            Player::Instance()->GetActor().SetVelocity({15, -4});
            return false;
        },
        3);
    EXPECT_LT(camera.GetCameraRightPosX(0) - camera.GetCameraLeftPosX(0), 45);
    EXPECT_GT(camera.GetCamera().WorldToViewport(Player::Instance()->LookAtPos()).x, 0.2f);
}

// However high the hero flies, and however suddenly. He stays below the counters.
TEST_F(UprightTest, WhereHeLandsIsSeenBefore)
{
    struct {
        const char* size;
        bool isMirrored;
    } const cases[] = {{"720x1280", false}, {"1280x720", false}, {"1280x720", true}};
    for (auto [size, isMirrored] : cases) {
        SCOPED_TRACE(Concat(size, isMirrored));
        BeginAnew(size);
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        Mission::Instance()->Loadout().SetMirrorMode(isMirrored);
        Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
        ASSERT_TRUE(RunUntil([] { return Player::Instance() && Mission::Instance()->CurrentDistance() > 60; }));
        auto offset = [] { return Vec3(Location::Instance()->AccumulatedOriginOffset()); };
        const Camera& camera = MainCamera::Instance()->GetCamera();
        auto bounce = [] { Player::Instance()->GetActor().SetVelocity({40, 55}); };
        bounce();
        // Lower left and upper right corners of what is seen, counted from where the run began.
        std::vector<std::pair<Vec3, Vec3>> views;
        RunFrames(10);
        while (!Player::Instance()->GetActor().OnGround() && views.size() < 600) {
            Vec3 hero = Player::Instance()->LookAtPos(), seen = camera.WorldToViewport(hero);
            EXPECT_GT(std::min(seen.x, 1 - seen.x), 0.05f);
            EXPECT_LT(seen.y, 0.81f);
            Vec3 one = camera.ViewportToWorld({0, 0, seen.z}), other = camera.ViewportToWorld({1, 1, seen.z});
            EXPECT_GT(PhysicsManager::Instance()->GetGroundHeight(hero.x).value(), one.y + 8) << views.size();
            views.emplace_back(one - offset(), other - offset());
            // He bounces off a roof when he is high in the picture already.
            if (views.size() == 30)
                bounce();
            RunFrames();
        }
        ASSERT_GT(views.size(), 90u);
        Vec3 landing = Player::Instance()->GetTransform().WorldPosition() - Vec3(0, 1, 0) - offset();
        for (size_t i = views.size() - 50; i < views.size(); i++) {
            auto [one, other] = views[i];
            EXPECT_TRUE(std::min(one.x, other.x) < landing.x && landing.x < std::max(one.x, other.x) &&
                        one.y < landing.y)
                << views.size() - i << " frames before";
        }
    }
}

// Also when the ride's camera has just seen far.
TEST_F(UprightTest, PhotosShowHimAsLargeAsInWideWindowsAndWhole)
{
    float heights[2]{};
    for (bool isWide : {false, true}) {
        if (isWide)
            BeginAnew("1280x720");
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
        ASSERT_TRUE(RunUntil([] { return Player::Instance() && Mission::Instance()->CurrentDistance() > 60; }));
        MainCamera& camera = *MainCamera::Instance();
        auto* photo = GUIScreen::Get<GUIScreen_GamePhoto>();
        constexpr int photos = 40;
        for (int i = 0; i < photos; i++) {
            camera.GetCamera().fieldOfView = 50;
            camera.SnapToTemporaryTarget(photo->GetAutomaticCameraTarget());
            Vec3 feet = Player::Instance()->GetTransform().WorldPosition() - Vec3(0, 1, 0), head = feet + Vec3(0, 4, 0);
            float side = float(std::min(Screen::Width(), Screen::Height()));
            Vec2 middle{float(Screen::Width()) / 2, float(Screen::Height()) / 2};
            for (Vec3 end : {feet, head}) {
                Vec2 place = (camera.GetCamera().WorldToScreen(end).XY() - middle) / side;
                EXPECT_LT(std::max(std::fabs(place.x), std::fabs(place.y)), 0.5f) << isWide;
            }
            heights[isWide] +=
                (camera.GetCamera().WorldToScreen(head) - camera.GetCamera().WorldToScreen(feet)).Length() / side /
                photos;
            camera.RevertFromTemporaryTarget();
        }
    }
    EXPECT_NEAR(heights[0], heights[1], heights[1] * 0.1f);
}

TEST_F(UprightTest, TheMenuOfThePauseLiesBelowHim)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    Tap(GUIPiece::Get<GUIPiece_CommonGoButton>()->button);
    ASSERT_TRUE(RunUntil([] { return Player::Instance() && Mission::Instance()->CurrentDistance() > 60; }));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GamePause>));
    RunFrames(60);
    const Camera& camera = MainCamera::Instance()->GetCamera();
    Vec3 feet = Player::Instance()->GetTransform().WorldPosition(), head = feet + Vec3(0, 3, 0);
    const GUIButton& highest = *GUIScreen::Get<GUIScreen_GamePause>()->resumeButton;
    EXPECT_GT(camera.WorldToScreen(feet).y, Interface::AreaOf(highest.GetObject())->Top());
    EXPECT_LT(camera.WorldToScreen(head).y, float(Screen::Height()));
}

TEST_F(UprightTest, TheHeroStandsBelowWhatTheTitleAsks)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RunFrames(90);
    Press(Key::Escape);
    RunFrames(90);
    const auto& title = *GUIScreen::Get<GUIScreen_Title>();
    ASSERT_TRUE(title.quitConfirmTransition->IsShowing());
    const Camera& camera = MainCamera::Instance()->GetCamera();
    Vec3 feet = Mission::Instance()->StartPos(), head = feet + Vec3(0, 4, 0);
    EXPECT_GT(camera.WorldToScreen(feet).y, 0);
    EXPECT_LT(camera.WorldToScreen(head).y, Interface::AreaOf(title.quitConfirmOkayButton->GetObject())->y);
}

TEST_F(NarrowTest, WordsOnTheMapLeaveItsButtonFree)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RunFrames(90);
    Tap(*GUIScreen::Get<GUIScreen_Title>()->locationButton);
    auto* words = GUIPiece::Get<GUIPiece_Commentator>();
    auto* map = GUIScreen::Get<GUIScreen_HubMainMissions>();
    ASSERT_TRUE(RunUntil(
        [&] { return map->CurrentState() == GUIScreen_HubMainMissions::State::ShowingIntro && words->IsShowing(); }));
    RunFrames(60);
    EXPECT_GT(Interface::AreaOf(words->bubbleBackground->GetObject())->y,
              Interface::AreaOf(map->continueButton->GetObject())->Top());
}

TEST_F(UprightTest, TheFrameOfKeysHoldsAWorldsNameAndTheLineBelowIt)
{
    for (const char* size : {"720x1280", "1000x1000", "1280x720"}) {
        SCOPED_TRACE(size);
        BeginAnew(size);
        Instantiate(Content::Load<Object>("scenes/Start"));
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        SaveGameManager::SetProperty(GUIScreen_HubMainMissions::ShownIntroKey, 1);
        auto* map = GUIScreen::Get<GUIScreen_HubMainMissions>();
        ASSERT_TRUE(GUIScreen_HubMainMissions::OpenAt(nullptr));
        ASSERT_TRUE(RunUntil([&] { return map->CurrentState() == GUIScreen_HubMainMissions::State::ShowingMission; }));
        RunFrames(90);
        Rect framed = *Interface::AreaOf(map->missionHeader.missionButton->GetObject());
        Rect line = *Interface::AreaOf(map->GetTransform().Find("Header/Line/Plate")->GetObject());
        EXPECT_LE(framed.x, line.x);
        EXPECT_LE(framed.y, line.y);
        EXPECT_GE(framed.Right(), line.Right());
    }
}

TEST_F(UprightTest, TheShopHidesNothingOfWhatItSaysOnAnItem)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    const auto* pedestal = GUIScreen::Get<GUIScreen_HubShop>()->itemPedestal.Get();
    // One comes as a present, the other one costs coins.
    for (const char* name : {"CostumeCook", "CostumeSailor"}) {
        SCOPED_TRACE(name);
        GUIScreen_HubShop::OpenAt(*ItemManager::Instance()->GetItem(name));
        ASSERT_TRUE(RunUntil([&] { return IsOn<GUIScreen_HubShop>() && pedestal->IsItemVisible(); }));
        RunFrames(60);
        EXPECT_EQ(FindCovered(), "");
    }
}

TEST_F(UprightTest, WhatAPresentIsGoodForStaysInTheWindowWhileItSpringsIn)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    auto* gift = GUIPiece::Get<GUIPiece_Gift>();
    gift->ShowGift(*GiftManager::Instance()->FindReward("BoosterRockets", 1), "", "");
    RunFrames(90);
    Tap(*gift->giftButton);
    float widest = 0;
    for (int frame = 0; frame < 60; ++frame) {
        RunFrames(1);
        if (auto area = Interface::AreaOf(gift->rewardDescriptionLabel->GetObject()))
            widest = std::max(widest, area->width);
    }
    EXPECT_GT(widest, 0.5f * float(Screen::Width()));
    EXPECT_LT(widest, float(Screen::Width()));
}

TEST_F(NarrowTest, KeysGoThroughAMenuAndNotToTheHutBehindIt)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    Press(Key::Left);
    Press(Key::Return);
    RunFrames(45);
    for (const auto& entry : title->profileExpandedTransitions) {
        Press(Key::Up);
        EXPECT_EQ(Interface::Selected(), &entry->GetObject());
    }
}

// The player's hand is there after a ride.
TEST_F(NarrowTest, APresentOpensFromWhereTheLargeButtonStands)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    GUIPiece::Get<GUIPiece_Gift>()->ShowGift(*GiftManager::Instance()->FindReward("coins", 5), "", "");
    RunFrames(90);
    EXPECT_EQ(SaveGameManager::Coins(), 0);
    Tap(*GUIScreen::Get<GUIScreen_Rank>()->restartButton);
    EXPECT_EQ(SaveGameManager::Coins(), 5);
}

TEST_F(NarrowTest, TheLastWordLeavesTheWayToTheNextRideFree)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    auto* result = GUIScreen::Get<GUIScreen_GameOver>();
    result->SetupFail("GAME_OVER");
    GUIScreenManager::SetScreen<GUIScreen_GameOver>();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    auto* words = GUIPiece::Get<GUIPiece_Commentator>();
    CommentMessage message;
    Term::FromText("TALK_LINE_3", message.text);
    words->ShowMessage(message);
    RunFrames(60);
    ASSERT_TRUE(words->IsShowing());
    EXPECT_FALSE(Interface::AreaOf(words->bubbleBackground->GetObject())
                     ->Overlaps(*Interface::AreaOf(result->restartButton->GetObject())));
}

TEST_F(SquareTest, TheScoreHasRoomBesideTheBoard)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    GUIScreenManager::SetScreen<GUIScreen_GameOver>();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_GameOver>));
    auto* result = GUIScreen::Get<GUIScreen_GameOver>();
    result->bestScoreTransition->Show();
    RunFrames(60);
    const Transform& board = *result->leaderboardTransition->GetTransform().Parent();
    Rect score = *Interface::AreaOf(result->scoreLabel->GetObject());
    EXPECT_LE(score.Right(), Interface::AreaOf(board.GetObject())->x);
    // A new record is shouted between the same edges.
    Rect record = *Interface::AreaOf(result->bestScoreTransition->GetObject());
    EXPECT_GE(record.x, score.x);
    EXPECT_LE(record.Right(), score.Right());
}
