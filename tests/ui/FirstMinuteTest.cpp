// From the first start of all to the first ride, and what comes next whenever the world has loaded.
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/input/Input.h"
#include "engine/picture/Camera.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/ModelRenderer.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/sync/FileHandle.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/tutorials/TutorialManager.h"
#include "tests/TestGame.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/NotificationManager.h"
#include "ui/front/GUIScreen_Launcher.h"
#include "ui/front/GUIScreen_Notifications.h"
#include "ui/front/GUIScreen_Rating.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/front/GUIScreen_Tutorials.h"
#include "ui/front/LauncherScene.h"
#include "ui/hub/GUIPiece_Gift.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/HubPieces.h"
#include "ui/hub/ShopRows.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_Rank.h"

#include <filesystem>

using namespace vantrel;

namespace {

class FirstMinuteTest : public TestGame {
protected:
    using State = GUIScreen_Tutorials::State;

    FirstMinuteTest() { GUIScreen_Launcher::SetBeginsAtTitle(false); }
    ~FirstMinuteTest() override { GUIScreen_Launcher::SetBeginsAtTitle(true); }

    static void Start() { Instantiate(Content::Load<Object>("scenes/Start")); }
    // Seconds that it took.
    static double RunUntil(const std::function<bool()>& condition, double seconds = 10)
    {
        int frames = 0;
        while (!condition() && frames < seconds * 60) {
            RunFrames();
            frames++;
        }
        EXPECT_TRUE(condition()) << "not within " << seconds << " s; " << Top() << " is open";
        return frames / 60.0;
    }
    static std::string Top()
    {
        return GUIScreenManager::CurrentScreen() ? GUIScreenManager::CurrentScreen()->Name() : "nothing";
    }
    static bool IsTitleOpen()
    {
        auto* title = GUIScreen::Get<GUIScreen_Title>();
        return title && title->IsOpen() && !title->IsTransitioning();
    }
    static GUIScreen_Tutorials& Questions() { return *GUIScreen::Get<GUIScreen_Tutorials>(); }
    static bool Is(State state) { return GUIScreenManager::IsInitialised() && Questions().CurrentState() == state; }
    static void Tap(const Component& where)
    {
        Input::BeginTouch(Touch::Mouse, GUIButton::GetCenter(where.GetObject()));
        RunFrames();
        Input::EndTouch(Touch::Mouse);
        RunFrames();
    }
    static void FinaliseChallenges(const Item& item)
    {
        for (const Ref<Challenge>& challenge : item.challenges)
            challenge->SetIsFinalised(true);
    }
    static void StartWithNothingLeftToDo()
    {
        Preferences::SetInt(GUIScreen_Tutorials::HasShownIntroKey, 1);
        Start();
        RunUntil(IsTitleOpen);
        for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions) {
            for (const Ref<MissionMedal>& medal : mission->medals)
                medal->SetIsFinalised(true);
            FinaliseChallenges(*mission);
        }
        for (const ItemSet& set : ItemManager::Instance()->itemSets)
            for (const Ref<Item>& item : set.items)
                FinaliseChallenges(*item);
        for (IObjective* objective : ChallengeManager::Instance()->GetAllUnfinalisedObjectives())
            objective->SetIsFinalised(true);
        for (const auto& pages : TutorialManager::Instance()->pageSets)
            TutorialManager::MarkPageSetViewed(pages);
        RankManager::Instance()->Load();
        *Mission::RunsSinceLaunch = GUIScreen_Rating::MinRunsSinceLaunch;
        *Mission::RunDurationSinceLaunch = GUIScreen_Rating::MinRunDurationSinceLaunch;
        Preferences::SetInt(NotificationManager::EnableKey, 0);
        SaveGameManager::SetProperty(GUIScreen_Notifications::HasShownKey, 1);
        SaveGameManager::SetProperty(GUIScreen_Notifications::HasGivenGiftKey, 1);
    }
    static void Press(Key key)
    {
        Input::PressKey(key, true);
        RunFrames();
        Input::PressKey(key, false);
        RunFrames();
    }
};

} // namespace

TEST_F(FirstMinuteTest, HammeringTheIntroAwayLeadsToTheFirstQuestion)
{
    Start();
    int seen = 0;
    for (int frame = 0; frame < 8 * 60 && !Is(State::ChoosingEquipment); frame++) {
        Input::PressKey(Key::Space, frame % 12 < 5);
        RunFrames();
        seen += Is(State::ChoosingCostume);
    }
    Input::PressKey(Key::Space, false);
    EXPECT_GT(seen, 60);
    EXPECT_LT(seen, 90) << "but he isn't held for long";
}

TEST_F(FirstMinuteTest, HammeringTheIntroAwayStaysOnTheTitle)
{
    StartWithNothingLeftToDo();
    SaveGameManager::SetProperty(GUIScreen_TitleLoad::CreditsShownForStarsKey, 100000);
    SaveGameManager::Save();
    Game::End();
    Game::Begin();
    Start();
    for (int frame = 0; frame < 8 * 60 && !IsTitleOpen(); frame++) {
        Input::PressKey(Key::Space, frame % 12 < 5);
        RunFrames();
    }
    // One press more, before he sees that the intro is over.
    RunFrames(3);
    Press(Key::Space);
    RunFrames(60);
    EXPECT_TRUE(IsTitleOpen());
}

TEST_F(FirstMinuteTest, PressingOnLeadsToTheRideInFiveSeconds)
{
    Start();
    RunFrames(20);
    Press(Key::Space);
    double seconds = 22 / 60.0 + RunUntil([] { return Is(State::ChoosingCostume); });
    // The first question has no way back, and only the first answer counts.
    Press(Key::Escape);
    RunFrames(20);
    Tap(*Questions().femaleButton);
    Tap(*Questions().maleButton);
    seconds += RunUntil([] { return Is(State::ChoosingEquipment); });
    RunFrames(20);
    // Space, with which he will jump, answers as well.
    Press(Key::Space);
    seconds += RunUntil([] { return Is(State::ChoosingDifficulty); });
    RunFrames(20);
    Tap(*Questions().easyButton);
    seconds += RunUntil([] { return Mission::Instance()->IsRunning(); });
    double stepsOn = RunUntil([] { return Player::Instance(); });
    EXPECT_GT(stepsOn, 0.45) << "he has no time to step onto his skis";
    EXPECT_LT(seconds + stepsOn + 1, 5);

    EXPECT_EQ(ItemManager::Instance()->GetItemSet("costume")->EquippedItem()->Name(), "CostumeMira");
    EXPECT_EQ(ItemManager::Instance()->GetItemSet("equipment")->EquippedItem()->Name(), "SkisFirst");
    EXPECT_EQ(SaveGameManager::LocalPlayerName(), "Mira");
    EXPECT_EQ(SaveGameManager::LocalPlayerAvatarName(), "AvatarMira");
    EXPECT_EQ(RankManager::CurrentDifficulty(), Difficulty::Easy);
    std::string story = Files::Read(Files::InData("analytics.log")).value_or("");
    size_t told = story.find("intro_choices: costume CostumeMira, equipment SkisFirst, difficulty Easy");
    EXPECT_NE(told, story.npos) << story;
    EXPECT_EQ(story.find("intro_choices", told + 1), story.npos);

    // The second start leads to the title, and from there one press to the ride.
    for (Key key : {Key::Return, Key::Space}) {
        Game::End();
        Game::Begin();
        Start();
        RunUntil(IsTitleOpen);
        Press(key);
        EXPECT_LT(RunUntil([] { return Player::Instance(); }), 3);
        // The hero takes over at the size in which he waited on the title, and has his own once the camera is away.
        auto size = [] { return Player::Instance()->model->Mesh()->GetTransform().WorldScale().y; };
        EXPECT_NEAR(size(), 1, 0.01f);
        RunFrames(60);
        EXPECT_NEAR(size(), Player::Instance()->model->scale, 0.01f);
    }
    Mission::Instance()->Loadout().SetMirrorMode(true);
    SaveGameManager::ResetProgress();
    EXPECT_FALSE(GUIScreen_Tutorials::HasShownIntro());
    EXPECT_EQ(Mission::Instance()->GenerateChallengeList()[0]->Name(), "GoalJumpAround");

    // A player who has a second world already isn't told how to come by one, but is asked the first question at once.
    SaveGameManager::AddCoins(1000, "found");
    SaveGameManager::BuyForGood(400, "WorldGorge");
    SaveGameManager::Save();
    Game::End();
    Game::Begin();
    Start();
    RunUntil([] { return Is(State::ShowingPage) || Is(State::ChoosingCostume); });
    EXPECT_EQ(SaveGameManager::GetProperty("Tutorial-Worlds"), 1);
    EXPECT_TRUE(Is(State::ChoosingCostume));
}

TEST_F(FirstMinuteTest, AllHandsFindTheWay)
{
    struct {
        const char* what;
        std::function<void(const GUIButton&, bool)> press;
    } const hands[] = {
        {"keys", [](auto&, bool down) { Input::PressKey(Key::Return, down); }},
        {"a pad", [](auto&, bool down) { Input::PressPadButton(0, down); }},
        {"a finger",
         [](const GUIButton& button, bool down) {
             if (down)
                 Input::BeginTouch(1, GUIButton::GetCenter(button.GetObject()));
             else
                 Input::EndTouch(1);
         }},
    };
    for (auto& one : hands) {
        SCOPED_TRACE(one.what);
        Game::End();
        // The account's copy goes, too, as it would bring all progress back.
        for (const char* kept : {"saves", "account"})
            std::filesystem::remove_all(Files::InData(kept));
        Game::Begin();
        Start();
        auto answer = [&](State question, Needed<GUIButton> GUIScreen_Tutorials::*button) {
            RunUntil([&] { return Is(question); });
            RunFrames(45);
            one.press(*(Questions().*button), true);
            RunFrames(2);
            one.press(*(Questions().*button), false);
            RunFrames(2);
            EXPECT_FALSE(Is(question)) << "one press is enough";
        };
        answer(State::ChoosingCostume, &GUIScreen_Tutorials::maleButton);
        answer(State::ChoosingEquipment, &GUIScreen_Tutorials::skisButton);
        answer(State::ChoosingDifficulty, &GUIScreen_Tutorials::easyButton);
        RunUntil([] { return Player::Instance(); });
    }
}

TEST_F(FirstMinuteTest, EachHandAloneComesToTheFirstThingThatHeBuys)
{
    enum class Hand { OneKey, Pad, Finger };
    for (Hand hand : {Hand::OneKey, Hand::Pad, Hand::Finger}) {
        SCOPED_TRACE(int(hand));
        Game::End();
        for (const char* kept : {"saves", "account"})
            std::filesystem::remove_all(Files::InData(kept));
        Game::Begin();
        Start();
        auto hold = [&](bool down, int padButton, Vec2 place) {
            if (hand == Hand::OneKey)
                Input::PressKey(Key::Space, down);
            else if (hand == Hand::Pad)
                Input::PressPadButton(padButton, down);
            else
                down ? Input::BeginTouch(1, place) : Input::EndTouch(1);
            RunFrames(2);
        };
        // The pad's buttons, as SDL counts them.
        constexpr int A = 0, Up = 11, Down = 12, Left = 13, Right = 14;
        // With one key only, the player holds it to go on to the next button.
        auto goTo = [&](const GUIButton& button) {
            for (int step = 0; hand != Hand::Finger && Interface::Selected() != &button.GetObject(); step++) {
                if (step == 60 || !Interface::Selected())
                    break;
                Vec2 way = GUIButton::GetCenter(button.GetObject()) - GUIButton::GetCenter(*Interface::Selected());
                bool isAcross = (std::fabs(way.x) > std::fabs(way.y)) != (step % 7 == 6);
                hold(true, isAcross ? way.x < 0 ? Left : Right : way.y < 0 ? Down : Up, {});
                if (hand == Hand::OneKey)
                    RunFrames(56);
                hold(false, isAcross ? way.x < 0 ? Left : Right : way.y < 0 ? Down : Up, {});
            }
            EXPECT_TRUE(hand == Hand::Finger || Interface::Selected() == &button.GetObject()) << button.Name();
        };
        auto press = [&](const GUIButton& button) {
            RunFrames(45);
            goTo(button);
            hold(true, A, GUIButton::GetCenter(button.GetObject()));
            // Slow hands need a while for a press.
            if (hand == Hand::OneKey)
                RunFrames(45);
            hold(false, A, {});
        };
        RunUntil([] { return Is(State::ChoosingCostume); });
        press(*Questions().femaleButton);
        RunUntil([] { return Is(State::ChoosingEquipment); });
        press(*Questions().snowboardButton);
        RunUntil([] { return Is(State::ChoosingDifficulty); });
        press(*Questions().hardButton);
        RunUntil([] { return Player::Instance() && GUIScreen::IsOpen<GUIScreen_Game>(); });
        Mission::Instance()->challenges[0]->Complete();
        SaveGameManager::AddCoins(150, "found");
        RunFrames(60);
        Mission::Instance()->Finish();

        // The way home leads over the result, the stars and whatever else waits.
        auto* result = GUIScreen::Get<GUIScreen_GameOver>();
        auto* rank = GUIScreen::Get<GUIScreen_Rank>();
        for (int presses = 0; presses < 60 && !IsTitleOpen(); presses++) {
            RunFrames(45);
            if (GUIScreen::IsOpen<GUIScreen_Title>())
                break;
            if (rank->IsOpen() && rank->homeButtonTransition->IsShowing()) {
                press(*rank->homeButton);
                continue;
            }
            for (const GUIButton* button : {result->submitButton.Get(), result->nextButton.Get()})
                if (result->IsOpen() && button->GetObject().IsActiveInHierarchy())
                    Interface::Select(&button->GetObject());
            if (!Interface::Selected())
                GUIButton::SelectDefault();
            const Object* selected = Interface::Selected();
            hold(true, A, selected ? GUIButton::GetCenter(*selected) : Vec2(640, 360));
            hold(false, A, {});
        }
        RunUntil([] { return IsTitleOpen(); });
        RunFrames(60);
        press(*GUIScreen::Get<GUIScreen_Title>()->shopButton);
        auto* shop = GUIScreen::Get<GUIScreen_HubShop>();
        RunUntil([&] { return shop->IsOpen() && shop->itemPedestal->IsItemVisible(); });
        const Item& sailor = *ItemManager::Instance()->GetItem("CostumeSailor");
        for (const auto* card : shop->GetObject().GetComponentsInChildren<GUIElement_ShopItem>())
            if (card->GetItem() == &sailor)
                press(*card->button);
        // Most look at the costume no longer than this before they buy it.
        RunFrames(10);
        const Object* buy = shop->itemPedestal->GetActiveButton();
        ASSERT_TRUE(buy);
        press(*buy->GetComponent<GUIButton>());
        RunUntil([&] { return sailor.Unlocked(); }, 3);
        // A pad has a button of its own for the way out.
        if (hand == Hand::Pad)
            continue;
        auto* title = GUIPiece::Get<GUIPiece_HubScreenTitle>();
        ASSERT_TRUE(title->closeButtonObject->IsActiveInHierarchy());
        RunFrames(120);
        press(*title->closeButtonObject->GetComponent<GUIButton>());
        RunUntil([&] { return !shop->IsOpen(); }, 3);
    }
}

TEST_F(FirstMinuteTest, ATitleComesWhateverIsBroken)
{
    struct {
        const char* what;
        std::function<void()> breakIt;
        const char* complaint;
    } cases[] = {
        {"a damaged save",
         [] {
             Files::MakeFolder(Files::InData("saves"));
             Files::Write(Files::InData("saves/default"), "no save at all");
         },
         "was damaged"},
        // A file stands where the folder should be: nothing can be written into it.
        {"a full disk", [] { Files::Write(Files::InData("saves"), ""); }, "saves"},
        // The name of the account's object is taken, so none is made.
        {"no account", [] { Object::Create("Account"); }, ""},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.what);
        Game::End();
        std::filesystem::remove_all(Files::InData("saves"));
        Game::Begin();
        Preferences::SetInt(GUIScreen_Tutorials::HasShownIntroKey, 1);
        one.breakIt();
        Start();
        RunUntil([] {
            return GUIScreen::Get<GUIScreen_Launcher>() && GUIScreen::Get<GUIScreen_Launcher>()->scene->IsDone();
        });
        EXPECT_LT(RunUntil(IsTitleOpen), 3);
        EXPECT_TRUE(MainCamera::Instance()->IsDrawingEnabled());
        EXPECT_NE(TakeErrors().find(one.complaint), std::string::npos);
    }
}

TEST_F(FirstMinuteTest, AnIntroEndsThatLacksASound)
{
    Start();
    RunUntil([] { return GUIScreen::Get<GUIScreen_Launcher>(); });
    LauncherScene& intro = *GUIScreen::Get<GUIScreen_Launcher>()->scene;
    intro.loopingSoundEffects.front() = nullptr;
    RunUntil([&] { return intro.IsDone(); });
}

TEST_F(FirstMinuteTest, AllStarsBringTheCreditsOnce)
{
    StartWithNothingLeftToDo();
    int stars = ChallengeManager::Instance()->TotalMaxStars();
    GUIScreenManager::ForceSetScreen<GUIScreen_TitleLoad>();
    RunUntil([] { return Mission::Instance() && Mission::Instance()->Name() == "WorldCredits"; });
    EXPECT_EQ(SaveGameManager::GetProperty(GUIScreen_TitleLoad::CreditsShownForStarsKey), stars);
    RunUntil([] { return Player::Instance(); });
    Mission::Instance()->Abort();
    RunUntil(IsTitleOpen);
}

TEST_F(FirstMinuteTest, APresentHasMusicAlsoWhenTheCreditsAreDue)
{
    StartWithNothingLeftToDo();
    SoundManager::Instance()->StopMusic();
    const MusicLayer& music = *SoundManager::Instance()->GetCurrentMusicLayer();
    RunUntil([&] { return !music.IsFadingInOrPlaying(); });
    SaveGameManager::AddPendingReward("present", "coins", 5, "");
    GUIScreenManager::ForceSetScreen<GUIScreen_TitleLoad>();
    RunUntil([] { return Top() == "HubGift"; });
    EXPECT_TRUE(SoundManager::Instance()->GetCurrentMusicLayer()->IsFadingInOrPlaying());
}

// Where several screens wait, each of these comes before all that stand above it in the list.
TEST_F(FirstMinuteTest, WhateverWaitsHasItsTurnBeforeTheTitle)
{
    StartWithNothingLeftToDo();
    SaveGameManager::SetProperty(GUIScreen_TitleLoad::CreditsShownForStarsKey, 100000);
    auto& missions = MissionManager::Instance()->mainMissions;

    struct {
        const char* screen;
        std::function<void()> arrange;
    } cases[] = {
        {"Title", [] {}},
        {"Rating", [] { GUIScreen::Get<GUIScreen_Rating>()->storePageAddress = "https://example.org"; }},
        {"Notifications", [] { SaveGameManager::SetProperty(GUIScreen_Notifications::HasShownKey, 0); }},
        {"Rank",
         [&] {
             missions[0]->medals[0]->SetIsFinalised(false);
             SaveGameManager::AddLeaderboardEntry(
                 missions[0]->MissionId(),
                 SaveGameManager::GenerateLeaderboardEntry("", "Ann", 9999999, Difficulty::Easy, ""));
         }},
        {"Tutorials", [] { SaveGameManager::DeleteProperty("Tutorial-Tricks"); }},
        {"SaveGameConflict", [] { SaveGameManager::Handle().Conflicts.push_back(std::make_unique<SaveGame>()); }},
        {"HubGift", [] { SaveGameManager::AddPendingReward("present", "coins", 5, ""); }},
        {"HubNews", [] { NotificationManager::Instance()->ProcessLink("news://"); }},
        {"GameLoad", [] { Mission::Instance()->Begin(); }},
    };
    for (size_t i = 0; i < std::size(cases); i++) {
        SCOPED_TRACE(cases[i].screen);
        GUIPiece::Get<GUIPiece_Gift>()->SnapHide();
        for (size_t j = 0; j <= i; j++)
            cases[j].arrange();
        GUIScreenManager::ForceSetScreen<GUIScreen_TitleLoad>();
        RunFrames();
        RunUntil([&] { return Top() == cases[i].screen && !GUIScreenManager::IsBlocked(); });
    }
}
