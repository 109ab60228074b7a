// The map, from the title to the world that the player rides in next.
#include "core/DataUtils.h"
#include "core/TimeUtils.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/picture/Screen.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIButton_MapEasterEgg.h"
#include "ui/hub/GUIMap.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubEventMissions.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/HubCounters.h"
#include "ui/hub/HubPieces.h"

#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class MapTest : public PlayedGame {
protected:
    using State = GUIScreen_HubMainMissions::State;

    MapTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        map = GUIScreen::Get<GUIScreen_HubMainMissions>();
    }

    static Mission* World(const char* name)
    {
        return ListUtils::FindByName(MissionManager::Instance()->mainMissions, name);
    }
    bool IsAt(const char* name) const
    {
        return IsOn<GUIScreen_HubMainMissions>() && map->CurrentState() == State::ShowingMission &&
               map->CurrentMission() == World(name);
    }
    void Open(const char* name)
    {
        SaveGameManager::SetProperty(GUIScreen_HubMainMissions::ShownIntroKey, 1);
        ASSERT_TRUE(GUIScreen_HubMainMissions::OpenAt(World(name)));
        ASSERT_TRUE(RunUntil([&] { return IsAt(name); }));
        RunFrames(90);
    }

    GUIScreen_HubMainMissions* map;
};

} // namespace

TEST_F(MapTest, TheFirstVisitShowsAllWorldsThenKeysGoFromOneToTheNextAndBack)
{
    RunFrames(90);
    Tap(*GUIScreen::Get<GUIScreen_Title>()->locationButton);
    ASSERT_TRUE(RunUntil([&] { return map->CurrentState() == State::ShowingIntro; }));
    RunFrames(60);
    EXPECT_EQ(map->introMapOverlayList->ElementCount(), std::ssize(MissionManager::Instance()->mainMissions));
    Press(Key::Return);
    ASSERT_TRUE(RunUntil([&] { return IsAt("WorldMountain"); }));
    EXPECT_TRUE(map->missionButtons.selectedContainer->IsActive());
    EXPECT_FALSE(map->missionLeftButton->GetObject().IsActive());
    RunFrames(60);

    Interface::Select(&map->missionHeader.missionButton->GetObject());
    Press(Key::Right);
    ASSERT_TRUE(RunUntil([&] { return IsAt("WorldGorge"); }));
    EXPECT_TRUE(map->missionButtons.buyContainer->IsActive() || map->missionButtons.buyDiscountedContainer->IsActive());
    EXPECT_FALSE(World("WorldGorge")->IsNew());
    RunFrames(60);
    Press(Key::Right);
    ASSERT_TRUE(RunUntil([&] { return IsAt("WorldCoast"); }));
    RunFrames(60);
    Press(Key::Left);
    ASSERT_TRUE(RunUntil([&] { return IsAt("WorldGorge"); }));
    // The button back is there for the mouse alone, and comes when that moves.
    EXPECT_FALSE(map->backButtonTransition->IsShowing());
    Input::MovePointer({300, 300});
    RunFrames(2);
    Input::MovePointer({340, 340});
    RunFrames(2);
    EXPECT_TRUE(map->backButtonTransition->IsShowing());

    Press(Key::Escape);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    // The second visit begins at the world where he was, without the view of all.
    ASSERT_TRUE(GUIScreen_HubMainMissions::OpenAt(nullptr));
    EXPECT_TRUE(RunUntil([&] { return IsAt("WorldGorge"); }, 4));
    // The ring lies around that world already, and doesn't move any more.
    const Transform& ring = *Object::FindComponent<GUIMap>()->ring;
    Vec3 place = ring.Position();
    RunFrames(60);
    EXPECT_LT((ring.Position() - place).Length(), 0.01f);
}

TEST_F(MapTest, LeavingAtOnceCoversTheMapFromWhereItWas)
{
    auto& backdrop = *GUIPiece::Get<GUIPiece_HubScreenBackground>();
    backdrop.ShowBackground("map", true);
    auto& backgrounds = backdrop.backgrounds;
    auto isMap = [](const auto& one) { return one.name == "map"; };
    const Widget& cover = *std::ranges::find_if(backgrounds, isMap)->screenOverlay;
    backdrop.HideCurrentScreenOverlay(1);
    RunFrames(6);
    float left = cover.Alpha();
    EXPECT_GT(left, 0.1f);
    EXPECT_LT(left, 0.9f);
    backdrop.ShowCurrentScreenOverlay(1);
    EXPECT_EQ(cover.Alpha(), left);
}

TEST_F(MapTest, QuickPressesGoFromWorldToWorldAndBuyNone)
{
    Open("WorldMountain");
    SaveGameManager::AddCoins(10000, "found");
    Interface::Select(&map->missionHeader.missionButton->GetObject());
    for (int i = 0; i < 3; i++) {
        Press(Key::Right);
        RunFrames(10);
    }
    EXPECT_EQ(map->CurrentMission(), World("WorldTown"));
    ASSERT_TRUE(RunUntil([&] { return IsAt("WorldTown"); }, 2));
    RunFrames(60);
    for (int i = 0; i < 2; i++) {
        Tap(*map->missionLeftButton);
        RunFrames(20);
    }
    EXPECT_EQ(map->CurrentMission(), World("WorldGorge"));
    // Enter on an arrow leaves the selection there, and at the last world takes it to the opposite arrow.
    Interface::Select(&map->missionRightButton->GetObject());
    for (int i = 0; i < 8; i++) {
        Press(Key::Return);
        RunFrames(60);
    }
    EXPECT_EQ(SaveGameManager::Coins(), 10000);
    EXPECT_EQ(Interface::Selected(), &map->missionLeftButton->GetObject());
}

TEST_F(MapTest, AWorldIsPaidOnceAndIsTheNextThatHeRidesIn)
{
    Open("WorldGorge");
    Mission& gorge = *World("WorldGorge");
    int cost = gorge.CurrentCost();
    const GUIButton& buy =
        gorge.IsDiscounted() ? *map->missionButtons.buyDiscountedButton : *map->missionButtons.buyButton;
    SaveGameManager::AddCoins(cost - 1, "almost");
    Tap(buy);
    EXPECT_EQ(map->CurrentState(), State::GetCoins);
    RunFrames(60);
    Press(Key::Escape);
    EXPECT_TRUE(RunUntil([&] { return IsAt("WorldGorge"); }, 2));
    EXPECT_FALSE(gorge.Unlocked());

    SaveGameManager::AddCoins(1 + cost, "more");
    RunFrames(60);
    Tap(buy);
    Tap(buy);
    EXPECT_EQ(SaveGameManager::Coins(), cost);
    EXPECT_EQ(gorge.Count(), 1);
    // It is the next one also if the player closes the window now.
    EXPECT_EQ(SaveGameManager::GetProfileString(MissionManager::CurrentMainMissionKey), "WorldGorge");
    ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Title>() && Mission::Instance()->Name() == "WorldGorge"; }, 40));
    Mission::Instance()->Begin();
    EXPECT_TRUE(RunUntil([] { return Mission::Instance()->IsRunning(); }, 40));
}

TEST_F(MapTest, TheHeadingLeadsThereAndHomeButSpendsNothing)
{
    Open("WorldGorge");
    SaveGameManager::AddCoins(World("WorldGorge")->CurrentCost(), "enough");
    Interface::Select(&map->missionHeader.missionButton->GetObject());
    Press(Key::Return);
    EXPECT_TRUE(IsAt("WorldGorge"));
    // A double press on the heading buys nothing either.
    Press(Key::Return);
    EXPECT_FALSE(World("WorldGorge")->Unlocked());
    // The heading has led to the price. A press there buys.
    RunFrames(45);
    Press(Key::Return);
    EXPECT_TRUE(World("WorldGorge")->Unlocked());
    ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Title>() && Mission::Instance()->Name() == "WorldGorge"; }, 40));
    RunFrames(90);

    Open("WorldGorge");
    Tap(*map->missionHeader.missionButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Hub>, 4));
    Open("WorldMountain");
    Tap(*map->missionHeader.missionButton);
    EXPECT_TRUE(RunUntil([] { return IsOn<GUIScreen_Title>() && Mission::Instance()->Name() == "WorldMountain"; }, 40));
}

TEST_F(MapTest, KeysAfterTheMouseBuyNoWorldThatWasOnlyLookedAt)
{
    Open("WorldGorge");
    SaveGameManager::AddCoins(World("WorldGorge")->CurrentCost(), "enough");
    auto readName = [this] {
        Tap(*map->missionHeader.missionButton);
        Input::MovePointer({640, 3});
        RunFrames(60);
    };
    for (const std::function<void()>& look : {std::function<void()>([] {}), std::function<void()>(readName)}) {
        Controls::SetScheme(ControlScheme::Touch);
        Interface::Select(nullptr);
        look();
        for (int i = 0; i < 2; i++) {
            Press(Key::Space);
            RunFrames(60);
        }
        EXPECT_FALSE(World("WorldGorge")->Unlocked());
    }
}

TEST_F(MapTest, AtTheLastWorldAKeyAfterTheMouseDoesNotLeadBack)
{
    const auto& worlds = MissionManager::Instance()->mainMissions;
    const char* last = worlds.back()->Name().c_str();
    Open(worlds[worlds.size() - 2]->Name().c_str());
    Tap(*map->missionRightButton);
    ASSERT_TRUE(RunUntil([&] { return IsAt(last); }));
    RunFrames(60);
    Press(Key::Space);
    RunFrames(60);
    EXPECT_TRUE(IsAt(last));
}

TEST_F(MapTest, HowHeRidesIsChosenThereForEachWorld)
{
    Open("WorldMountain");
    Mission& mountain = *World("WorldMountain");
    Tap(*map->musicTrackTab.button);
    ASSERT_EQ(map->musicTrackTab.list->ElementCount(), int(mountain.musicTracks.size()));
    RunFrames(40);
    int track = mountain.Loadout().GetSelectedMusicTrackIndex();
    Press(Key::Up);
    Press(Key::Return);
    EXPECT_NE(mountain.Loadout().GetSelectedMusicTrackIndex(), track);

    Tap(*map->directionTab.button);
    RunFrames(40);
    EXPECT_TRUE(map->musicTrackTab.transition->IsHidden());
    Press(Key::Up);
    EXPECT_EQ(Interface::Selected(), &map->directionTab.reverse.button->GetObject());
    Tap(*map->directionTab.reverse.button);
    EXPECT_TRUE(mountain.Loadout().MirrorMode());
    EXPECT_EQ(map->directionTab.buttonLabel->GetText(), Language::Translate("DIRECTION_MIRROR"));
    Tap(*map->directionTab.button);
    EXPECT_FALSE(map->directionTab.transition->IsShowing());
    RunFrames(30);
    for (int half = 0; half < 2; half++) {
        Tap(*map->directionTab.button);
        RunFrames(6);
    }
    EXPECT_TRUE(map->directionTab.transition->IsShowing()) << "a double click";
    // A player with one key holds it to look round, comes back and presses at once.
    for (int frames : {60, 2}) {
        Interface::Select(&map->directionTab.button->GetObject());
        Press(Key::Space, frames);
    }
    EXPECT_FALSE(map->directionTab.transition->IsShowing());
}

TEST_F(MapTest, AnEggIsFoundOnceAndOnlyAtEaster)
{
    ItemManager& items = *ItemManager::Instance();
    auto isThere = [&] { return map->easterEgg->GetObject().IsActive(); };
    items.monthFlags.assign(12, {});
    for (bool isEaster : {false, true}) {
        for (ItemManager::MonthFlags& month : items.monthFlags)
            month.flags.assign(1, isEaster ? "easter" : "summer");
        Time::AdvanceManualClock(31 * 86400.0);
        items.CheckMonthFlags();
        Controls::SetScheme(ControlScheme::Controller);
        Open("WorldMountain");
        EXPECT_EQ(isThere(), isEaster);
        EXPECT_EQ(Interface::Selected(), &map->missionHeader.missionButton->GetObject()) << "keys begin there";
        if (isEaster)
            Tap(*map->easterEgg);
        EXPECT_FALSE(isThere());
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    }
    EXPECT_EQ(SaveGameManager::Coins(), 25);
    Open("WorldMountain");
    EXPECT_FALSE(isThere());
}

TEST_F(MapTest, AnEventCostsATokenAndIsRiddenAtOnce)
{
    using State = GUIScreen_HubEventMissions::State;
    Open("WorldMountain");
    auto* arcade = GUIScreen::Get<GUIScreen_HubEventMissions>();
    auto isAt = [arcade](State state) { return IsOn<GUIScreen_HubEventMissions>() && arcade->CurrentState() == state; };
    GUIScreen_HubScreenTransition::TransitionTo(arcade, "profile");
    ASSERT_TRUE(RunUntil([&] { return isAt(State::OutOfTokens); }));
    RunFrames(60);
    // From the notice to the event of today, from there to the map, and back with a token.
    Press(Key::Escape);
    EXPECT_TRUE(isAt(State::ShowingEvent));
    RunFrames(60);
    Tap(*arcade->ratingTab.button);
    Tap(*arcade->goButton);
    EXPECT_TRUE(isAt(State::OutOfTokens));
    Press(Key::Escape);
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil([&] { return IsAt("WorldMountain"); }));

    SaveGameManager::AddTokens(1, "found");
    GUIScreen_HubScreenTransition::TransitionTo(arcade, "profile");
    ASSERT_TRUE(RunUntil([&] { return isAt(State::ShowingEvent); }));
    std::string event = arcade->CurrentEventId();
    RunFrames(60);
    EXPECT_TRUE(arcade->infoTab.transition->IsShown()) << "what it is about comes first";
    Press(Key::Return);
    Press(Key::Return);
    EXPECT_EQ(SaveGameManager::Tokens(), 1) << "it is paid for once he rides";
    EXPECT_TRUE(RunUntil([&] { return Mission::Instance()->Name() == event && Player::Instance(); }, 40));
    EXPECT_EQ(SaveGameManager::Tokens(), 0);
    EXPECT_FALSE(SaveGameManager::IsModified());
    EXPECT_EQ(MissionManager::Instance()->CurrentMainMission(), World("WorldMountain"));
}

TEST_F(MapTest, InAGameThatStaysOpenSalesComeAndGoWithTheDay)
{
    constexpr double day = 86400;
    ItemManager& items = *ItemManager::Instance();
    Mission& gorge = *World("WorldGorge");
    const Item& board = *items.GetItem("BoardPiano");
    items.dailyFlags = {{"one", "sale_worlds", {1, 1}, {9, 9}}, {"other", "sale_boards", {1, 1}, {9, 9}}};
    items.CheckDailyFlags();
    Open("WorldGorge");
    Time::AdvanceManualClock(day);
    RunFrames(10);
    EXPECT_EQ(gorge.CurrentCost(), gorge.cost) << "he stands before it";
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    Open("WorldGorge");
    EXPECT_TRUE(map->missionButtons.buyDiscountedButton->GetObject().IsActiveInHierarchy());
    EXPECT_EQ(gorge.CurrentCost(), gorge.discount.cost);
    EXPECT_EQ(board.CurrentCost(), board.discount.cost);
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    Time::AdvanceManualClock(day);
    RunFrames(2);
    EXPECT_FALSE(board.IsDiscounted()) << "the title tells of today's sales";
}

TEST_F(MapTest, TheArcadeKnowsTheHourAlsoWhenItIsLeftOpen)
{
    // The first of three events closes at midnight.
    Time::UseManualClock(*TimeUtils::Parse("2026-12-27T12:30:00"));
    Open("WorldMountain");
    SaveGameManager::AddTokens(1, "found");
    auto* arcade = GUIScreen::Get<GUIScreen_HubEventMissions>();
    GUIScreen_HubScreenTransition::TransitionTo(arcade, "profile");
    ASSERT_TRUE(RunUntil([&] { return arcade->CurrentState() == GUIScreen_HubEventMissions::State::ShowingEvent; }));
    auto isShown = [&](const char* event, const char* timeLeft) {
        RunFrames(60);
        return arcade->CurrentEventId() == event && arcade->infoTab.timeRemainingLabel->GetText() == timeLeft;
    };
    EXPECT_TRUE(isShown("EventFlipFair", "12 hours left"));
    Time::AdvanceManualClock(3600);
    EXPECT_TRUE(isShown("EventFlipFair", "11 hours left"));
    Time::AdvanceManualClock(11 * 3600);
    EXPECT_TRUE(isShown("EventThreeStones", "One day left"));
    Tap(*arcade->goButton);
    EXPECT_TRUE(RunUntil([] { return Mission::Instance()->Name() == "EventThreeStones" && Player::Instance(); }, 40));
}

TEST_F(MapTest, TheArcadesStickStepsThroughTheEvents)
{
    // At midnight the first event would close on the way.
    Time::UseManualClock(*TimeUtils::Parse("2026-12-27T12:30:00"));
    Open("WorldMountain");
    SaveGameManager::AddTokens(1, "found");
    auto* arcade = GUIScreen::Get<GUIScreen_HubEventMissions>();
    auto isShowing = [arcade] {
        return IsOn<GUIScreen_HubEventMissions>() &&
               arcade->CurrentState() == GUIScreen_HubEventMissions::State::ShowingEvent;
    };
    GUIScreen_HubScreenTransition::TransitionTo(arcade, "profile");
    ASSERT_TRUE(RunUntil(isShowing));
    RunFrames(60);
    auto push = [&](float direction) {
        Vec2 place = GUIButton::GetCenter(arcade->touchInteraction->GetObject());
        Input::BeginTouch(Touch::Mouse, place);
        for (int i = 0; i < 20; i++) {
            RunFrames();
            Input::MoveTouch(Touch::Mouse, place += {direction * float(Screen::Height()) / 60, 0});
        }
        RunFrames(2);
        Input::EndTouch(Touch::Mouse);
        RunFrames(2);
        EXPECT_TRUE(RunUntil(isShowing));
        RunFrames(60);
        return arcade->CurrentEventId();
    };
    std::string first = arcade->CurrentEventId();
    EXPECT_NE(push(1), first);
    EXPECT_EQ(push(-1), first);

    auto press = [&](const GUIButton& arrow) {
        Tap(arrow);
        EXPECT_TRUE(RunUntil(isShowing));
        RunFrames(60);
        return arcade->CurrentEventId();
    };
    EXPECT_NE(press(*arcade->rightButton), first);
    EXPECT_EQ(press(*arcade->leftButton), first);

    // Keys step through the events as well, and Enter on an arrow never pays for one.
    Press(Key::Up);
    Interface::Select(&arcade->goButton->GetObject());
    Press(Key::Right);
    EXPECT_TRUE(RunUntil(isShowing, 0.3f));
    EXPECT_NE(arcade->CurrentEventId(), first);
    Interface::Select(&arcade->leftButton->GetObject());
    for (int i = 0; i < 4; i++) {
        Press(Key::Return);
        RunFrames(30);
    }
    EXPECT_TRUE(isShowing());
}
