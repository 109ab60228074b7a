// The hut: into it from the title, to every place that its things stand for, back, and from there into a ride.
#include "engine/content/Content.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/gui/Label.h"
#include "engine/gui/Panel.h"
#include "engine/gui/WorldText.h"
#include "engine/input/Input.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Screen.h"
#include "engine/sound/AudioSource.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "platform/Device.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/Model.h"
#include "presentation/models/ModelLookNode.h"
#include "presentation/models/ModelRenderer.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIButtonKinds.h"
#include "ui/core/GUIInput.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubProfile.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIWorldHub.h"
#include "ui/hub/WorldHubThings.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/HUDPieces.h"

#include "tests/net/MatchGame.h"
#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class CabinTest : public PlayedGame {
protected:
    CabinTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        RunFrames(60);
        hub = GUIWorldHub::Instance();
    }
    static bool IsInHut()
    {
        return IsOn<GUIScreen_Hub>() && GUIPiece::Get<GUIPiece_CommonGoButton>()->IsShown() &&
               !MainCamera::Instance()->transitionHelper->IsPlaying();
    }
    void Enter()
    {
        Tap(*hub->hubButton->GetComponent<GUIButton>());
        ASSERT_TRUE(RunUntil(IsInHut));
    }
    // All things in the room that lead somewhere.
    std::vector<GUIButton_WorldHubObject*> Things() const
    {
        std::vector<GUIButton_WorldHubObject*> things;
        for (int i = 0; i < hub->room->GetTransform().ChildCount(); i++)
            if (auto* thing = hub->room->GetTransform().Child(i)->GetObject().GetComponent<GUIButton_WorldHubObject>())
                things.push_back(thing);
        return things;
    }
    static bool IsAt(const GUIButton_WorldHubObject& thing)
    {
        GUIScreen* top = GUIScreenManager::CurrentScreen();
        return top && !GUIScreenManager::IsBlocked() && top->Name() == thing.screen->Name();
    }

    GUIWorldHub* hub;
};

} // namespace

TEST_F(CabinTest, EveryThingLeadsToItsPlaceAndBackByEachKindOfHand)
{
    auto pressPad = [](int button) {
        Input::PressPadButton(button, true);
        RunFrames(2);
        Input::PressPadButton(button, false);
        RunFrames(2);
    };
    // Presses the cross, wherever the place has it.
    auto tapBack = [] {
        for (auto* back : GUIScreenManager::Instance()->GetObject().GetComponentsInChildren<GUIButton_Back>())
            if (Interface::FindAt(GUIButton::GetCenter(back->GetObject())) == &back->GetObject())
                return Tap(back);
    };
    struct {
        const char* name;
        std::function<void(GUIButton&)> press;
        std::function<void()> goBack;
    } hands[] = {
        {"touch", [](GUIButton& thing) { Tap(thing); }, tapBack},
        {"keys", [](GUIButton&) { Press(Key::Return); }, [] { Press(Key::Escape); }},
        {"a pad", [&](GUIButton&) { pressPad(0); }, [&] { pressPad(1); }},
    };
    // Otherwise the map introduces itself first.
    SaveGameManager::SetProperty(GUIScreen_HubMainMissions::ShownIntroKey, 1);
    Enter();
    ASSERT_EQ(Things().size(), 7u);
    for (auto& hand : hands)
        for (GUIButton_WorldHubObject* thing : Things()) {
            SCOPED_TRACE(thing->Name() + " by " + hand.name);
            Interface::Select(&thing->GetObject());
            hand.press(*thing);
            ASSERT_TRUE(RunUntil([&] { return IsAt(*thing); }));
            RunFrames(150);
            EXPECT_FALSE(MainCamera::Instance()->IsDrawingEnabled()) << "nobody sees the hut";
            // Some places have further screens inside, and need more than one press to leave.
            for (int step = 0; step < 3 && !IsOn<GUIScreen_Hub>(); step++) {
                hand.goBack();
                RunUntil(IsInHut, 3);
            }
            ASSERT_TRUE(IsInHut());
        }
    tapBack();
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
}

// In the hut the arcade stands where the door was: a second click must not open it.
TEST_F(CabinTest, ADoubleClickOnTheDoorLeadsIntoTheHutOnly)
{
    Vec2 door = GUIButton::GetCenter(*hub->hubButton);
    for (int frame = 0; frame < 50; frame++) {
        if (frame % 10 == 0)
            Input::BeginTouch(Touch::Mouse, door);
        else if (frame % 10 == 4)
            Input::EndTouch(Touch::Mouse);
        RunFrames();
    }
    EXPECT_TRUE(RunUntil(IsInHut, 3));
}

TEST_F(CabinTest, TheDoorIsOnlyHeardWhenHeComesThroughIt)
{
    auto hearsDoor = [] {
        const AudioSource& door = *GUIWorldHubAnchor::Instance()->door->GetComponent<AudioSource>();
        return RunUntil([&] { return door.IsPlaying(); }, 2);
    };
    Tap(*GUIScreen::Get<GUIScreen_Title>()->shopButton);
    EXPECT_FALSE(hearsDoor());
    ASSERT_TRUE(IsOn<GUIScreen_HubShop>());
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsInHut));
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RunFrames(60);
    Tap(*hub->hubButton->GetComponent<GUIButton>());
    EXPECT_TRUE(hearsDoor());
}

TEST_F(CabinTest, KeysChooseAmongThingsAndButtonsAlike)
{
    // Keys begin at the button that rides. Above it lies the door of the hut.
    Press(Key::Up);
    ASSERT_EQ(Interface::Selected(), hub->hubButton.Get());
    Press(Key::Return);
    ASSERT_TRUE(RunUntil(IsInHut));

    // All that the arrows reach from there.
    std::set<std::string> reached;
    std::vector<Ref<Object>> toTry{Interface::Selected()};
    while (!toTry.empty()) {
        Ref<Object> from = toTry.back();
        toTry.pop_back();
        if (!from || !reached.insert(from->Name()).second)
            continue;
        for (auto direction :
             {GUINavigationDir::Up, GUINavigationDir::Down, GUINavigationDir::Left, GUINavigationDir::Right})
            toTry.emplace_back(from->GetComponent<GUIButton>()->GetNavigationTarget(direction));
    }
    for (GUIButton_WorldHubObject* thing : Things())
        EXPECT_TRUE(reached.contains(thing->Name())) << thing->Name();
    EXPECT_TRUE(reached.contains("Mount"));
    EXPECT_TRUE(reached.contains("Go"));

    // After a visit the thing is selected that led there.
    GUIButton_WorldHubObject& thing = *Things()[1];
    Interface::Select(&thing.GetObject());
    Press(Key::Return);
    ASSERT_TRUE(RunUntil([&] { return IsAt(thing); }));
    RunFrames(60);
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsInHut));
    EXPECT_EQ(Interface::Selected(), &thing.GetObject());

    // One press from the hut into the ride, by the key that jumps.
    Interface::Select(&GUIPiece::Get<GUIPiece_CommonGoButton>()->button->GetObject());
    Press(Key::Space);
    EXPECT_TRUE(RunUntil([] { return Mission::Instance() && Mission::Instance()->IsRunning(); }));
    EXPECT_TRUE(RunUntil([&] { return !hub->room->IsActiveInHierarchy(); })) << "the camera has left it";
}

TEST_F(CabinTest, BackFromARideKeysBeginAtTheNext)
{
    Tap(*GUIScreen::Get<GUIScreen_Title>()->shopButton);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubShop>));
    RunFrames(60);
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsInHut));
    Press(Key::Return);
    ASSERT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Mission::Instance()->IsRunning(); }));
    Mission::Instance()->Abort();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    EXPECT_EQ(Interface::Selected(), &GUIPiece::Get<GUIPiece_CommonGoButton>()->button->GetObject());
}

TEST_F(CabinTest, AFlightCanLeadOnAndIsNotLeftMeanwhile)
{
    auto* shop = GUIScreen::Get<GUIScreen_HubShop>();
    ASSERT_TRUE(GUIScreen_Hub::TransitionFromTitle(shop, "shop"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    EXPECT_TRUE(GUIScreen_Hub::IsTransitioningFromTitleToScreen());
    GUIScreenManager::OnBack();
    EXPECT_TRUE(IsOn<GUIScreen_Hub>());
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_HubShop>));
    EXPECT_FALSE(GUIPiece::Get<GUIPiece_CommonGoButton>()->IsShowing());
    // The hut can also be loaded without the camera's flight.
    GUIScreenManager::SetScreen<GUIScreen_HubLoad>();
    EXPECT_TRUE(RunUntil(IsInHut));
    // On a slow computer the whole flight may be one long frame.
    GUIScreenManager::OnBack();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    ASSERT_TRUE(GUIScreen_Hub::TransitionFromTitle(shop, "shop"));
    RunFrames(1, 3);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_HubShop>));
}

TEST_F(CabinTest, TheRoomTellsOfItsPlayer)
{
    Enter();
    EXPECT_EQ(hub->coinCountLabel->GetText(), "0");
    EXPECT_EQ(hub->profileSprite->SpriteName(), "IconCostumeTorvik");
    // A press on the rank meets the portrait that it hangs from.
    Vec3 rank = MainCamera::Instance()->GetCamera().WorldToScreen(hub->rankLabel->GetTransform().WorldPosition());
    EXPECT_EQ(Interface::FindAt(rank.XY()), hub->rankLabel->GetObject().Parent()->Parent());
    Press(Key::Escape);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RunFrames(60);

    SaveGameManager::AddCoins(3480, "test");
    ItemManager::Instance()->EquipItem(ItemManager::Instance()->GetItem("CostumeMira"));
    int photoId = 0;
    ScreenshotManager::Instance()->TakeScreenshot([&](int id) { photoId = id; }, 0);
    ASSERT_TRUE(RunUntil([&] { return photoId != 0; }));
    Enter();
    EXPECT_EQ(hub->coinCountLabel->GetText(), "3,480");
    EXPECT_EQ(hub->profileSprite->SpriteName(), "IconCostumeMira");
    EXPECT_TRUE(RunUntil([&] { return hub->photos[0].picture->GetObject().IsActive(); }));
    EXPECT_FALSE(hub->photos[1].picture->GetObject().IsActive()) << "a postcard still hangs there";
}

TEST_F(CabinTest, AWorldThatCostsLessTodayHasATagAndIsNotCalledNew)
{
    ItemManager::Instance()->dailyFlags = {{"one", "sale_worlds", {0, 0}, {9, 9}}};
    ItemManager::Instance()->CheckDailyFlags();
    Enter();
    RunFrames(60);
    EXPECT_TRUE(hub->worldMapDiscountedTransition->IsShown());
    EXPECT_TRUE(hub->labelPanel->GetObject().GetComponentsInChildren<Label>().empty());
}

TEST_F(CabinTest, TheBoardsLeadToInvitingOthers)
{
    platform::Device::UseNetworkAddress(MatchDevice::OwnAddress());
    auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>();
    // What he wanted on the title.
    lobby->SetInitialMode(GUIScreen_HubVersus::DiscoverMode::Host);
    Enter();
    Tap(*hub->room->GetTransform().Find("Boards")->GetObject().GetComponent<GUIButton>());
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubVersus>));
    RunFrames(60);
    EXPECT_TRUE(lobby->chooseGameTransition->IsShown());
    Tap(*lobby->hostGameButton);
    EXPECT_TRUE(RunUntil([&] { return lobby->CurrentState() == GUIScreen_HubVersus::State::Lobby; }));
    RunFrames(60);
    Press(Key::Escape);
    EXPECT_TRUE(RunUntil(IsInHut));
}

TEST_F(CabinTest, TheHeroTurnsHisHeadToTheFinger)
{
    auto* profile = GUIScreen::Get<GUIScreen_HubProfile>();
    GUIScreen_HubScreenTransition::TransitionTo(profile, "profile");
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
    RunFrames(60);
    auto* neck = profile->playerModel->GetObject().GetComponentsInChildren<ModelLookNode>().front();
    const Transform& head = *neck->segments[0].transform;
    Vec2 middle = GUIButton::GetCenter(profile->touchInteraction->GetObject());
    auto turnTo = [&](float side) {
        Input::BeginTouch(Touch::Mouse, middle + Vec2{side * float(Screen::Height()) / 6, 0});
        RunFrames(60);
        Quat rotation = head.WorldRotation();
        Input::EndTouch(Touch::Mouse);
        RunFrames(60);
        return rotation;
    };
    EXPECT_GT(Angle(turnTo(-1), turnTo(1)), 45);
}

TEST_F(CabinTest, TheHeroStandsOnHisSkisAsOnTheSlope)
{
    auto* profile = GUIScreen::Get<GUIScreen_HubProfile>();
    for (const char* name : {"SkisRacing", "BoardTray", "SkisRacing"}) {
        ItemManager::Instance()->EquipItem(ItemManager::Instance()->GetItem(name));
        GUIScreen_HubScreenTransition::TransitionTo(profile, "profile");
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubProfile>));
        EXPECT_EQ(profile->playerModel->GetBool("ski"), std::string_view(name).starts_with("Skis")) << name;
        Press(Key::Escape);
        ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Hub>));
    }
}

TEST_F(CabinTest, TheSignTakesTheNextMountThatHeHasWon)
{
    const auto& mounts = Mission::Instance()->startingMounts;
    ASSERT_GT(mounts.size(), 2u);
    mounts.back()->SetIsFinalised(true);
    Enter();
    auto* sign =
        hub->room->GetTransform().Find("Sign/Mount")->GetObject().GetComponent<GUIButton_WorldHubStartingMount>();
    for (const MissionStartingMount* mount : {mounts.back().Get(), mounts.front().Get()}) {
        Tap(sign);
        RunFrames(60);
        EXPECT_EQ(Mission::Instance()->Loadout().GetCurrentStartingMountConfig(), mount);
        EXPECT_EQ(sign->signModel->model, mount->signModel);
        EXPECT_TRUE(sign->signModel->GetObject().IsActive());
    }
}

// The camera looks into the room from a place that is the same for all worlds, counted from the start of the ride.
TEST_F(CabinTest, TheHutStandsAtTheSamePlaceInEveryWorld)
{
    auto place = [] {
        return GUIWorldHubAnchor::Instance()->GetTransform().WorldPosition() - Mission::Instance()->StartPos();
    };
    Vec3 first = place();
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions) {
        if (Mission::Instance()->Name() == mission->Name())
            continue;
        MissionManager::Instance()->SelectMainMission(*mission, false);
        ASSERT_TRUE(
            RunUntil([&] { return Mission::Instance()->Name() == mission->Name() && IsOn<GUIScreen_Title>(); }));
        ASSERT_TRUE(RunUntil([] { return GUIWorldHubAnchor::Instance(); }, 1)) << mission->Name();
        EXPECT_LT(Distance(place(), first), 0.05f)
            << mission->Name() << place().x << " " << place().y << " " << place().z;
    }
}
