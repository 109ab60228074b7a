// The main menu and its panels, in the whole game.
#include "core/PhysicsManager.h"
#include "engine/content/Content.h"
#include "engine/figures/Animator.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Files.h"
#include "engine/system/Lists.h"
#include "engine/system/Preferences.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "platform/AccountService.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/models/Model.h"
#include "presentation/models/ModelRenderer.h"
#include "save/LedgerRecords.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount_Test.h"
#include "save/online/OnlineRecords.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/CommentManager.h"
#include "tests/TestGame.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/GUISelectionMark.h"
#include "ui/core/GUIWidgets.h"
#include "ui/core/LocManager.h"
#include "ui/core/NotificationManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/FriendRows.h"
#include "ui/front/GUIElement_TitleAccount.h"
#include "ui/front/GUILeaderboard.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/front/GUIScreen_Notifications.h"
#include "ui/front/GUIScreen_Promo.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/front/GUIScreen_Tutorials.h"
#include "ui/front/GUITitleNotification.h"
#include "ui/hub/DifficultyWidgets.h"
#include "ui/hub/GUIScreen_HubEventMissions.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubNews.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/GUIShopItemPedestal.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/net/GUINotice.h"
#include "ui/net/GUIScreen_OnlineSignIn.h"
#include "ui/run/HUDPieces.h"
#include "world/WaitingHero.h"
#include "world/life/SleepingTrigger.h"

using namespace vantrel;

namespace {

class TitleTest : public TestGame {
protected:
    TitleTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunFrames(120);
        title = GUIScreen::Get<GUIScreen_Title>();
        EXPECT_TRUE(title->IsOpen());
    }
    static void Click(GUIButton& button)
    {
        button.OnPress(true);
        button.OnPress(false);
        RunFrames(45);
    }
    // Opens the first page that has a button to what it speaks of.
    static GUIScreen_Tutorials* OpenPageWithWay()
    {
        for (const char* set : {"Tutorial-Photos", "Tutorial-Boosters"})
            SaveGameManager::SetProperty(set, 1);
        auto* pages = GUIScreen::Get<GUIScreen_Tutorials>();
        GUIScreenManager::PushScreen(pages);
        RunFrames(90);
        for (int i = 0; i < 5 && !pages->pageButtonTransitions[0]->IsShowing(); i++)
            Click(*pages->nextButton);
        RunFrames(90);
        return pages;
    }
    void Back()
    {
        title->OnBack();
        RunFrames(45);
    }

    GUIScreen_Title* title;
};

} // namespace

TEST_F(TitleTest, NoFrameLiesOnTheCover)
{
    auto& mark = *GUIScreenManager::Instance()->GetObject().GetComponentInChildren<GUISelectionMark>();
    Controls::SetScheme(ControlScheme::Controller);
    Interface::Select(&title->settingsButton->GetObject());
    RunFrames(20);
    EXPECT_EQ(mark.GetComponent<Sprite>()->Alpha(), 1);
    ScreenTransitionManager::FadeOut({}, "");
    RunFrames(12);
    EXPECT_EQ(mark.GetComponent<Sprite>()->Alpha(), 0);
}

TEST_F(TitleTest, EachPanelComesFromItsMenuAndLeadsBackThere)
{
    struct {
        GUIButton* menu;
        const GUIScreen_Title::SubScreen* panel;
    } cases[] = {
        {title->settingsButton, &title->generalSettings}, {title->settingsButton, &title->languages},
        {title->settingsButton, &title->account},         {title->settingsButton, &title->info},
        {title->profileButton, &title->challenges},       {title->profileButton, &title->leaderboard},
        {title->profileButton, &title->progress},
    };
    for (auto& [menu, panel] : cases) {
        SCOPED_TRACE(panel->button->Name());
        if (!menu->IsSelected())
            Click(*menu);
        EXPECT_TRUE(panel->button->GetObject().IsActiveInHierarchy());
        Click(*panel->button);
        EXPECT_TRUE(panel->transition->IsShown());
        EXPECT_FALSE(title->IsMainMenuShowing());
        // Buttons behind the panel don't answer.
        Click(*title->settingsButton);
        EXPECT_TRUE(panel->transition->IsShown());
        Back();
        EXPECT_TRUE(panel->transition->IsHidden());
        EXPECT_TRUE(title->IsMainMenuShowing());
        EXPECT_TRUE(menu->IsSelected());
    }
    title->OnPress(true);
    title->OnPress(false);
    EXPECT_FALSE(title->profileButton->IsSelected());

    // The choice of difficulty leads back to where it was opened.
    auto* difficulty = GUIPiece::Get<GUIPiece_HubChooseDifficulty>();
    Click(*title->progress.button);
    Click(*title->progress.difficultyButton);
    EXPECT_TRUE(difficulty->IsShowing());
    Back();
    EXPECT_TRUE(title->progress.transition->IsShown());
    EXPECT_FALSE(difficulty->IsShowing());
}

TEST_F(TitleTest, KeysComeToAllThatLiesOnAPanel)
{
    using Way = GUINavigationDir;
    Controls::SetScheme(ControlScheme::Controller);
    const std::array<const GUIScreen_Title::SubScreen*, 8> panels{
        &title->info,     &title->account,     &title->languages,  &title->generalSettings,
        &title->progress, &title->leaderboard, &title->challenges, &title->versus};
    for (const GUIScreen_Title::SubScreen* panel : panels) {
        SCOPED_TRACE(panel->button->Name());
        Click(*panel->button);
        std::vector<Object*> reached{Interface::Selected()};
        ASSERT_TRUE(reached[0]);
        for (size_t i = 0; i < reached.size(); i++)
            for (Way way : {Way::Up, Way::Down, Way::Left, Way::Right}) {
                const auto* button = reached[i]->GetComponent<GUIButton>();
                Object* next = button ? button->GetNavigationTarget(way) : nullptr;
                if (next && !Contains(reached, next))
                    reached.push_back(next);
            }
        for (const GUIButton* button : panel->transition->GetObject().GetComponentsInChildren<GUIButton>()) {
            Object& place = button->GetObject();
            bool isForKeys = button->IsEnabled() && button->navigation.priority >= -1;
            bool isSeen = Interface::FindAt(GUIButton::GetCenter(place)) == &place;
            EXPECT_TRUE(!isForKeys || !isSeen || Contains(reached, &place)) << place.Path();
        }
        Back();
    }
}

TEST_F(TitleTest, KeysAmongTheFacesComeToNothingBehindThem)
{
    using Way = GUINavigationDir;
    GUIPlayerName& player = *title->versus.playerName;
    Click(*title->versus.button);
    Click(*player.avatarEditButton);
    auto faces = player.avatarGrid->GetObject().GetComponentsInChildren<GUIButton>();
    EXPECT_GT(faces.size(), 10u);
    for (const GUIButton* face : faces)
        for (Way way : {Way::Up, Way::Down, Way::Left, Way::Right}) {
            const Object* next = face->GetNavigationTarget(way);
            EXPECT_TRUE(!next || next->GetComponentInParents<GUIPlayerName>(true) == &player) << next->Path();
        }
}

TEST_F(TitleTest, APresentTakesThePlaceOfWhatHeIsChoosing)
{
    auto* difficulty = GUIPiece::Get<GUIPiece_HubChooseDifficulty>();
    Click(*title->profileButton);
    Click(*title->progress.button);
    Click(*title->progress.difficultyButton);
    EXPECT_TRUE(difficulty->IsShowing());
    SaveGameManager::AddPendingReward("present", "coins", 5, "");
    RunFrames(90);
    EXPECT_FALSE(title->IsOpen());
    EXPECT_FALSE(difficulty->IsShowing());
}

TEST_F(TitleTest, PressingHisOwnLanguageKeepsIt)
{
    Click(*title->settingsButton);
    Click(*title->languages.button);
    for (const auto& language : title->languages.languageButtons)
        if (LocManager::IsCurrentLanguage(language.languageName))
            Click(*language.languageButton);
    EXPECT_TRUE(title->languages.transition->IsHidden());
    EXPECT_TRUE(title->IsMainMenuShowing());
}

TEST_F(TitleTest, ADoublePressOpensAPanelAndDoesNothingThere)
{
    Input::PressKey(Key::Up, true);
    RunFrames(2);
    Input::PressKey(Key::Up, false);
    const std::pair<GUIButton*, const GUIScreen_Title::SubScreen*> cases[] = {
        {title->settingsButton, &title->generalSettings},
        {title->settingsButton, &title->account},
        {title->profileButton, &title->challenges},
        {title->profileButton, &title->progress},
        {nullptr, &title->versus},
    };
    for (auto& [menu, panel] : cases) {
        SCOPED_TRACE(panel->button->Name());
        if (menu && !menu->IsSelected())
            Click(*menu);
        Interface::Select(&panel->button->GetObject());
        for (int frame = 0; frame < 90; frame++) {
            Input::PressKey(Key::Return, frame < 4 || (frame >= 10 && frame < 14));
            RunFrames();
        }
        EXPECT_TRUE(title->IsOpen());
        EXPECT_TRUE(panel->transition->IsShown());
        Back();
    }
}

TEST_F(TitleTest, TwoQuickPressesOpenOnePanel)
{
    Click(*title->profileButton);
    RunFrames(30);
    Click(*title->leaderboard.button);
    Click(*title->versus.button);
    RunFrames(30);
    EXPECT_TRUE(title->leaderboard.transition->IsShown());
    EXPECT_FALSE(title->versus.transition->IsShowing());
}

TEST_F(TitleTest, TheAccountsOwnScreensLeadBackToThePanel)
{
    const std::pair<GUIButton*, const GUIScreen_Title::SubScreen*> cases[] = {
        {title->settingsButton, &title->account}, {title->profileButton, &title->leaderboard}};
    for (auto& [menu, panel] : cases) {
        Click(*menu);
        Click(*panel->button);
        OnlineAccount::Instance()->ShowLeaderboard("WorldMountain");
        RunFrames(90);
        EXPECT_FALSE(title->IsOpen());
        EXPECT_TRUE(GUIScreenManager::PopScreen());
        RunFrames(90);
        EXPECT_TRUE(panel->transition->IsShown());
        EXPECT_FALSE(title->IsMainMenuShowing());
        Back();
        EXPECT_TRUE(title->IsMainMenuShowing());
    }
}

TEST_F(TitleTest, BoardsFollowEachOtherInARing)
{
    const auto& worlds = MissionManager::Instance()->mainMissions;
    auto& panel = title->leaderboard;
    auto shown = [&] { return panel.leaderboardRef->GetLeaderboardGroup()->MissionId(); };
    Click(*panel.button);
    EXPECT_EQ(shown(), worlds.front()->MissionId());
    Click(*panel.leftButton);
    EXPECT_EQ(shown(), worlds.back()->MissionId());
    Back();
    Click(*panel.button);
    EXPECT_EQ(shown(), worlds.back()->MissionId()) << "where he looked last";
    Click(*panel.rightButton);
    EXPECT_EQ(shown(), worlds.front()->MissionId());
    Click(*panel.missionButton);
    EXPECT_EQ(shown(), worlds[1]->MissionId()) << "one key comes there only";
}

TEST_F(TitleTest, BackFoldsAMenuUpBeforeItAsksToLeave)
{
    for (GUIButton* menu : {title->settingsButton.Get(), title->profileButton.Get()}) {
        Click(*menu);
        Back();
        EXPECT_FALSE(menu->IsSelected());
        EXPECT_TRUE(title->IsMainMenuShowing());
    }
    Back();
    EXPECT_TRUE(title->quitConfirmTransition->IsShown());
}

TEST_F(TitleTest, TheMenuLeadsOutOfTheGame)
{
    Click(*title->settingsButton);
    Click(*title->quitButton);
    Click(*title->quitConfirmOkayButton);
    EXPECT_TRUE(App::IsQuitting());
}

TEST_F(TitleTest, LeavingAndBeginningAnewAreAskedFor)
{
    Back();
    EXPECT_TRUE(title->quitConfirmTransition->IsShown());
    EXPECT_TRUE(CommentManager::IsShowingCommentator());
    Click(*title->quitConfirmCancelButton);
    EXPECT_TRUE(title->IsMainMenuShowing());
    EXPECT_FALSE(App::IsQuitting());

    SaveGameManager::AddCoinsToCurrentDevice(70);
    SaveGameManager::SetProperty("Tutorial-Stars", 1);
    for (GUIButton* answer :
         {title->resetProgressConfirmCancelButton.Get(), title->resetProgressConfirmOkayButton.Get()}) {
        EXPECT_EQ(SaveGameManager::GetProperty("Tutorial-Stars"), 1);
        Click(*title->progress.button);
        Click(*title->progress.resetProgressButton);
        EXPECT_TRUE(title->resetProgressConfirmTransition->IsShown());
        EXPECT_TRUE(title->progress.transition->IsHidden());
        Click(*answer);
        Click(*answer);
    }
    RunFrames(120);
    EXPECT_EQ(SaveGameManager::GetProperty("Tutorial-Stars"), 0);
    EXPECT_EQ(SaveGameManager::Coins(), 70);
    EXPECT_TRUE(title->IsMainMenuShowing());
    EXPECT_TRUE(title->resetProgressConfirmTransition->IsHidden());

    // The first press only folds up the menu that led there.
    Back();
    Back();
    Click(*title->quitConfirmOkayButton);
    EXPECT_TRUE(App::IsQuitting());
}

TEST_F(TitleTest, NobodyRidesOnWhileAllBeginsAnew)
{
    Click(*title->progress.button);
    Click(*title->progress.resetProgressButton);
    title->resetProgressConfirmOkayButton->OnPress(true);
    title->resetProgressConfirmOkayButton->OnPress(false);
    title->OnBack();
    EXPECT_FALSE(title->IsMainMenuShowing());
}

TEST_F(TitleTest, HeIsToldWhenHeCannotSignIn)
{
    Ref<OnlineAccount> account = OnlineAccount::Instance();
    account->Deauthenticate();
    Preferences::SetString("account_folder", Folder() + "/away/account");
    account->Authenticate();
    RunFrames(90);
    Click(*GUIScreen::Get<GUIScreen_OnlineSignIn>()->signInButton);
    // A notice that he is signed out comes first, and goes.
    RunFrames(360);
    EXPECT_EQ(GUINotice::Instance()->titleLabel->GetText(), Language::Translate("ONLINE_SIGN_IN_FAILED"));
    EXPECT_FALSE(account->HasError());
}

TEST_F(TitleTest, AchievementsWaitUntilNoMenuIsOpen)
{
    const GUITransition& notice = *GUINotice::Instance()->transition;
    Click(*title->settingsButton);
    Click(*title->generalSettings.button);
    platform::AccountService::AchievementUnlocked.Raise("ACH_ZOO");
    GUINotice::Notify("Cloud", "ONLINE_MERGED");
    RunFrames(60);
    EXPECT_EQ(GUINotice::Instance()->titleLabel->GetText(), Language::Translate("ONLINE_MERGED"));
    RunFrames(300);
    EXPECT_TRUE(notice.IsHidden());
    Back();
    EXPECT_TRUE(notice.IsHidden());
    MainCamera::Instance()->SnapFlipHorizontal(true);
    title->OnPress(true);
    title->OnPress(false);
    RunFrames(60);
    EXPECT_TRUE(notice.IsShowing());
    const Label& words = *GUINotice::Instance()->titleLabel;
    EXPECT_EQ(words.GetText(), Language::Translate("ACH_ZOO"));
    EXPECT_GT(words.GetTransform().WorldScale().x, 0) << "mirrored with the world";
    // A menu cuts the notice short: it comes again.
    Click(*title->settingsButton);
    RunFrames(60);
    EXPECT_TRUE(notice.IsHidden());
    title->OnPress(true);
    title->OnPress(false);
    RunFrames(60);
    EXPECT_TRUE(notice.IsShowing());
    RunFrames(300);
    EXPECT_TRUE(notice.IsHidden());
}

TEST_F(TitleTest, HowItWorksBeginsWithTheButtonsAndOneKeyPressTurnsAPage)
{
    auto* pages = GUIScreen::Get<GUIScreen_Tutorials>();
    // Nothing is selected, as the mouse leaves it.
    Interface::Select(nullptr);
    GUIScreenManager::PushScreen(pages);
    RunFrames(90);
    EXPECT_EQ(pages->pageDescriptionLabel->GetText(), Language::Translate("PAGE_RIDE"));
    EXPECT_TRUE(pages->nextButtonTransition->IsShown());
    // The mouse presses the paper, where keys have nothing to choose.
    Input::BeginTouch(Touch::Mouse, GUIButton::GetCenter(pages->pageTouchInteraction->GetObject()));
    RunFrames(2);
    Input::EndTouch(Touch::Mouse);
    RunFrames(2);
    for (bool isDown : {true, false}) {
        Input::PressKey(Key::Return, isDown);
        RunFrames(2);
    }
    RunFrames(90);
    EXPECT_EQ(pages->pageDescriptionLabel->GetText(), Language::Translate("PAGE_FIRE"));
}

TEST_F(TitleTest, PressingTwiceASecondStillShowsEachPage)
{
    auto* pages = GUIScreen::Get<GUIScreen_Tutorials>();
    auto pressOn = [] {
        Input::PressKey(Key::Return, true);
        RunFrames(3);
        Input::PressKey(Key::Return, false);
        RunFrames(27);
    };
    Interface::Select(nullptr);
    GUIScreenManager::PushScreen(pages);
    RunFrames(90);
    for (const char* page : {"PAGE_FIRE", "PAGE_FIRE", "PAGE_STARS", "PAGE_STARS"}) {
        pressOn();
        EXPECT_EQ(pages->pageDescriptionLabel->GetText(), Language::Translate(page));
    }
}

TEST_F(TitleTest, OneDragTurnsOnePage)
{
    auto* pages = GUIScreen::Get<GUIScreen_Tutorials>();
    // A slow drag, and a quick one that a key stops halfway.
    for (auto [speed, key] : {std::pair(9.0f, Key{}), {30.0f, Key::Up}}) {
        SCOPED_TRACE(speed);
        GUIScreenManager::PushScreen(pages);
        RunFrames(120);
        Input::BeginTouch(Touch::Mouse, {1200, 400});
        for (float x = 1200; x > 200; x -= speed) {
            Input::MoveTouch(Touch::Mouse, {x, 400});
            RunFrames();
        }
        Input::EndTouch(Touch::Mouse);
        RunFrames();
        if (key != Key{}) {
            Input::PressKey(key, true);
            RunFrames();
            Input::PressKey(key, false);
        }
        RunFrames(120);
        EXPECT_EQ(pages->pageDescriptionLabel->GetText(), Language::Translate("PAGE_FIRE"));
        pages->OnBack();
        RunFrames(120);
    }
}

TEST_F(TitleTest, ASetWithoutPagesIsNoWayBack)
{
    TutorialManager::Instance()->pageSets[0].pages.clear();
    auto* pages = GUIScreen::Get<GUIScreen_Tutorials>();
    GUIScreenManager::PushScreen(pages);
    RunFrames(120);
    EXPECT_EQ(pages->pageDescriptionLabel->GetText(), Language::Translate("PAGE_STARS"));
    EXPECT_FALSE(pages->prevButtonTransition->IsShowing());
    Input::BeginTouch(Touch::Mouse, {200, 400});
    for (float x = 200; x < 1200; x += 20) {
        Input::MoveTouch(Touch::Mouse, {x, 400});
        RunFrames();
    }
    Input::EndTouch(Touch::Mouse);
    RunFrames(120);
    EXPECT_EQ(pages->pageDescriptionLabel->GetText(), Language::Translate("PAGE_STARS"));
}

TEST_F(TitleTest, APageLeadsToWhatItSpeaksOfAndToTheNext)
{
    GUIScreen_Tutorials* pages = OpenPageWithWay();
    EXPECT_NEAR(pages->pagePivot->Scale().x, 1, 0.01f);
    Click(*pages->pageButton);
    RunFrames(90);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_HubPhotos>());
    GUIScreenManager::OnBack();
    RunFrames(240);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), pages);

    // The next page is the last one, and doesn't wait until he comes back from the shop.
    EXPECT_TRUE(pages->continueButtonTransition->IsShown());
    Click(*pages->pageButton);
    RunFrames(90);
    EXPECT_TRUE(GUIScreen::Get<GUIScreen_HubShop>()->IsOpen());
    EXPECT_FALSE(GUIScreenManager::IsScreenInStack(pages));
}

TEST_F(TitleTest, PagesBeginAnewAfterARideFromOne)
{
    GUIScreen_Tutorials* pages = OpenPageWithWay();
    Click(*pages->pageButton);
    RunFrames(90);
    GUIScreenManager::SetScreen<GUIScreen_Title>();
    RunFrames(90);
    GUIScreenManager::PushScreen(pages);
    RunFrames(90);
    EXPECT_TRUE(pages->nextButtonTransition->IsShown());
    EXPECT_FALSE(pages->prevButtonTransition->IsShowing());
}

TEST_F(TitleTest, TheHerosBoardStandsBesideHimAndNotBelowHim)
{
    auto* waiting = Object::FindComponent<WaitingHero>();
    ASSERT_TRUE(waiting && waiting->model->Mesh());
    auto countBoards = [&] {
        int boards = 0;
        for (const ModelMesh* mesh : waiting->GetObject().GetComponentsInChildren<ModelMesh>())
            boards += mesh->category == "snowboard";
        return boards;
    };
    auto& board = *Content::Load<Model>("figures/boards/Model");
    Ref<ModelMesh> usual = board.mesh;
    for (const char* name : {"Red", "Tray"}) {
        board.mesh = Content::Load<ModelMesh>(Concat("figures/boards/", name, "/Mesh"));
        RunFrames(2);
        EXPECT_EQ(countBoards(), 1) << name;
    }
    board.mesh = usual;
    // For a moment there is no figure, as another costume has to load first.
    auto& hero = *Content::Load<Model>("figures/hero/Model");
    Ref<ModelMesh> usualHero = hero.mesh;
    for (Ref<ModelMesh> mesh : {Ref<ModelMesh>(), usualHero}) {
        hero.mesh = mesh;
        RunFrames(2);
    }
    EXPECT_EQ(countBoards(), 1);
}

TEST_F(TitleTest, TheHeroStandsOnTheGround)
{
    auto* waiting = Object::FindComponent<WaitingHero>();
    Mission::Instance()->startingMounts[1]->requiredStars = 0;
    for (int mount : {0, 1}) {
        Mission::Instance()->Loadout().SelectStartingMount(mount);
        RunFrames(30);
        for (const char* name : {"Board/FootFront", "Board/FootBack"}) {
            Transform* foot = waiting->model->Mesh()->GetTransform().Find(name);
            ASSERT_TRUE(foot) << name;
            Bounds bounds = foot->GetObject().GetComponentInChildren<MeshRenderer>()->GetBounds();
            float ground = PhysicsManager::Instance()->GetGroundHeight(bounds.Center().x).value_or(-100);
            EXPECT_NEAR(bounds.min.y, ground, 0.05f) << name << " with mount " << mount;
        }
    }
}

TEST_F(TitleTest, TheBirdSitsOnTopOfAnyBoardAndAnyHat)
{
    auto* waiting = Object::FindComponent<WaitingHero>();
    auto& hero = *Content::Load<Model>("figures/hero/Model");
    auto& board = *Content::Load<Model>("figures/boards/Model");
    Ref<ModelMesh> usualHero = hero.mesh, usualBoard = board.mesh;
    Mission::Instance()->startingMounts[1]->requiredStars = 0;
    hero.mesh = Content::Load<ModelMesh>("figures/costumes/Cook/Mesh");
    board.mesh = Content::Load<ModelMesh>("figures/boards/Crescent/Mesh");
    for (int mount : {0, 1}) {
        Mission::Instance()->Loadout().SelectStartingMount(mount);
        RunFrames(30);
        Transform* below =
            mount == 0 ? waiting->scene->GetTransform().Find("Board") : waiting->model->FindNode("head", false);
        auto* renderer = below->GetObject().GetComponentInChildren<MeshRenderer>();
        Vec3 bird = waiting->bird->GetTransform().WorldPosition();
        float top = -Infinity, away = Infinity;
        for (Vec3 corner : renderer->mesh->positions) {
            Vec3 place = renderer->GetTransform().ToWorld(corner);
            top = std::max(top, place.y);
            away = std::min(away, Distance(place, bird));
        }
        EXPECT_NEAR(bird.y, top, 0.1f) << "with mount " << mount;
        EXPECT_LT(away, 0.3f) << "with mount " << mount;
    }
    hero.mesh = usualHero;
    board.mesh = usualBoard;
}

TEST_F(TitleTest, TheBirdStaysOnOneEar)
{
    auto* waiting = Object::FindComponent<WaitingHero>();
    auto& hero = *Content::Load<Model>("figures/hero/Model");
    Ref<ModelMesh> usualHero = hero.mesh;
    Mission::Instance()->startingMounts[1]->requiredStars = 0;
    hero.mesh = Content::Load<ModelMesh>("figures/costumes/Fox/Mesh");
    Mission::Instance()->Loadout().SelectStartingMount(1);
    RunFrames(30);
    const Transform& bird = waiting->bird->GetTransform();
    for (int frame = 0; frame < 120; frame++) {
        Vec3 before = bird.WorldPosition();
        RunFrames();
        ASSERT_LT(Distance(bird.WorldPosition(), before), 0.1f) << "in frame " << frame;
    }
    hero.mesh = usualHero;
}

TEST_F(TitleTest, TheViewSwaysAndIsTurnedByHand)
{
    auto rotation = [] { return MainCamera::Instance()->Target().rotation; };
    Vec3 before = rotation();
    RunFrames(150);
    EXPECT_NE(rotation(), before);
    Input::BeginTouch(1, {640, 500});
    for (int i = 0; i < 20; i++) {
        Input::MoveTouch(1, {640 + 15.0f * float(i), 500});
        RunFrames();
    }
    EXPECT_GT(std::fabs(rotation().y - before.y), 8);
    Input::EndTouch(1);
    RunFrames(600);
    EXPECT_LT(std::fabs(rotation().y), 2) << "it swings back";
    // When nobody presses anything the commentator speaks only now and then.
    int seconds = 0;
    while (!CommentManager::IsShowingCommentator() && seconds++ < 100)
        RunFrames(60);
    EXPECT_GT(seconds, 15);
    EXPECT_LT(seconds, 100);
}

TEST_F(TitleTest, TheHeroStandsBesideAnOpenPanelInMirroredWorldsToo)
{
    auto* waiting = Object::FindComponent<WaitingHero>();
    auto place = [&] {
        return MainCamera::Instance()->GetCamera().WorldToViewport(waiting->model->GetTransform().WorldPosition()).x;
    };
    MissionLoadout& loadout = Mission::Instance()->Loadout();
    // With a mount beside him the hero waits elsewhere.
    Mission::Instance()->startingMounts[1]->requiredStars = 0;
    for (int mount : {0, 1})
        for (bool isMirrored : {false, true}) {
            SCOPED_TRACE(Concat(mount, isMirrored ? " mirrored" : ""));
            loadout.SelectStartingMount(mount);
            ASSERT_EQ(loadout.GetSelectedStartingMountIndex(), mount);
            loadout.SetMirrorMode(isMirrored);
            RunFrames(60);
            float before = place();
            for (GUIButton* menu : {title->info.button.Get(), title->generalSettings.button.Get()}) {
                Click(*menu);
                RunFrames(30);
                // The hero stands at the left edge, as on the right others speak.
                EXPECT_LT(place(), 0.15f);
                EXPECT_GT(place(), 0.03f);
                Back();
                RunFrames(30);
                EXPECT_NEAR(place(), before, 0.05f);
            }
        }
}

TEST_F(TitleTest, ARideBeginsAsHeAndHisMountHaveWaited)
{
    struct Pose {
        Vec3 hero;
        Vec3 head;
    };
    auto look = [] {
        Pose pose{};
        for (Object* root : Object::Roots())
            for (const ModelMesh* mesh : root->GetComponentsInChildren<ModelMesh>()) {
                if (mesh->category == "hero")
                    pose.hero = mesh->FindNode("harness", false)->WorldPosition();
                else if (mesh->category == "yeti")
                    pose.head = mesh->GetTransform().Find("Hips/Body/Head")->EulerAngles();
            }
        return pose;
    };
    const auto& mounts = Mission::Instance()->startingMounts;
    auto yeti = std::ranges::find_if(mounts, [](const auto& one) { return one->Name() == "StartYeti"; });
    ASSERT_NE(yeti, mounts.end());
    (*yeti)->requiredStars = 0;
    Mission::Instance()->Loadout().SelectStartingMount(**yeti);
    // Long enough for the yeti to wave at somebody.
    RunFrames(170);
    Mission::Instance()->Begin();
    Pose before, after = look();
    for (int frame = 0; frame < 300 && !Player::Instance(); frame++) {
        before = after;
        RunFrames();
        after = look();
    }
    ASSERT_TRUE(Player::Instance());
    EXPECT_LT(Distance(after.hero, before.hero), 0.1f);
    EXPECT_LT((after.head - before.head).Length(), 15);
}

TEST_F(TitleTest, TheGoatWakesUpAndTheBirdFliesOffWhenHeRides)
{
    auto* waiting = Object::FindComponent<WaitingHero>();
    auto* sleeper = Object::FindComponent<SleepingTrigger>();
    ASSERT_TRUE(waiting && waiting->bird && sleeper);
    Ref<ModelRenderer> goat = sleeper->model;
    EXPECT_EQ(waiting->bird->CurrentState(), "Sit");
    Mission::Instance()->Begin();
    bool hasFlown = false;
    for (int frame = 0; frame < 300 && !Player::Instance(); frame++) {
        RunFrames();
        hasFlown |= waiting->bird->CurrentState() == "Fly";
    }
    ASSERT_TRUE(Player::Instance() && goat);
    EXPECT_TRUE(hasFlown);
    EXPECT_TRUE(goat->GetBool("sleep_stir"));
}

TEST_F(TitleTest, TheShopHoldsOutWhatHeLacksAndIsEntered)
{
    std::set<std::string> pictures;
    for (int i = 0; i < 60; i++) {
        RunFrames(20);
        pictures.insert(title->shopItemCycler.iconSprite->SpriteName());
    }
    EXPECT_GE(pictures.size(), 4u);
    Click(*title->shopButton);
    RunFrames(90);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_HubShop>());
}

TEST_F(TitleTest, TheMapTellsOfASaleAsLongAsAWorldIsLeftToBuy)
{
    const auto& worlds = MissionManager::Instance()->mainMissions;
    ItemManager::Instance()->dailyFlags = {{"one", "sale_worlds", {0, 0}, {9, 9}}};
    ItemManager::Instance()->CheckDailyFlags();
    for (size_t i = 1; i + 1 < worlds.size(); i++)
        SaveGameManager::BuyForGood(0, worlds[i]->Name());
    // The player rides in a world that is his, and cheaper today for others.
    auto isTold = [this](Mission& world) {
        MissionManager::Instance()->SelectMainMission(world, false);
        RunFrames(300);
        EXPECT_TRUE(title->IsOpen());
        EXPECT_TRUE(world.IsDiscounted());
        bool isTold = false;
        for (int i = 0; i < 20; i++, RunFrames(30))
            isTold |= title->locationItemCycler.saleTransition->IsShowing();
        return isTold;
    };
    EXPECT_TRUE(isTold(*worlds[1]));
    SaveGameManager::BuyForGood(0, worlds.back()->Name());
    EXPECT_FALSE(isTold(*worlds[2]));
}

// Two computers that share an account only later may each have given another one.
TEST_F(TitleTest, TheFirstPresentIsGivenUnderTheNameOfWhatItHolds)
{
    GUIScreen_Notifications::Show();
    ASSERT_EQ(SaveGameManager::GetPendingRewards().size(), 1u);
    const SaveGamePendingReward& present = SaveGameManager::GetPendingRewards()[0];
    EXPECT_EQ(present.transactionId, "notif_gift-" + present.itemName);
}

TEST_F(TitleTest, ALinkShowsTheSetThatIsOnSale)
{
    ItemManager& items = *ItemManager::Instance();
    for (ItemManager::MonthFlags& month : items.monthFlags)
        month.flags = {"set_kitchen"};
    Time::AdvanceManualClock(40 * 24 * 60 * 60);
    items.CheckMonthFlags();
    auto* promo = GUIScreen::Get<GUIScreen_Promo>();
    auto follow = [&](const char* link) {
        NotificationManager::Instance()->ProcessLink(link);
        RunFrames(150);
        return GUIScreenManager::CurrentScreen() == promo;
    };
    EXPECT_FALSE(follow("promo://Item_Collection_Kitchen")) << "he has just begun";
    RankManager::Instance()->Load(20);
    EXPECT_FALSE(follow("promo://Nothing"));
    ASSERT_TRUE(follow("promo://Item_Collection_Kitchen"));
    const Item& kitchen = *items.GetItem("collection", "Item_Collection_Kitchen");
    EXPECT_LT(kitchen.discount.cost, kitchen.cost);
    EXPECT_EQ(promo->costLabel->GetText(), Language::Number(kitchen.discount.cost));
    Click(*promo->lookButton);
    RunFrames(120);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_HubShop>());
    for (int screen = 0; screen < 3; screen++) {
        GUIScreenManager::OnBack();
        RunFrames(150);
    }
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), title);
    EXPECT_FALSE(follow("promo://Item_Collection_Harbour")) << "not this month, and the other one he has seen";
}

TEST_F(TitleTest, ANoticeLeadsToAnEventBeforeAnybodyKnowsTheEvents)
{
    ASSERT_FALSE(MissionManager::Instance()->Events().empty());
    std::string id = MissionManager::Instance()->Events().back().Id();
    NotificationManager::ScheduleNotification("event", Time::WallClock() - 10, "", "notification/FREE_GIFT_1", "", "",
                                              "event://" + id);
    Game::End();
    Game::Begin();
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(300);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_HubEventMissions>());
}

TEST_F(TitleTest, KeysLeadAlongTheRowAndBack)
{
    const GUIButton* row[] = {
        title->settingsButton, title->profileButton,  GUIPiece::Get<GUIPiece_CommonGoButton>()->button,
        title->versus.button,  title->locationButton, title->shopButton};
    Interface::Select(&row[0]->GetObject());
    auto go = [&](GUINavigationDir direction, const GUIButton* expected) {
        Interface::Selected()->GetComponent<GUIButton>()->Navigate(direction, false);
        EXPECT_EQ(Interface::Selected(), &expected->GetObject()) << expected->Name();
    };
    for (size_t i = 1; i < std::size(row); i++)
        go(GUINavigationDir::Right, row[i]);
    for (size_t i = std::size(row) - 1; i-- > 0;)
        go(GUINavigationDir::Left, row[i]);
}

TEST_F(TitleTest, NewsAreCountedUntilTheyAreRead)
{
    int count = GUIScreen_HubNews::NewNewsCount();
    EXPECT_GT(count, 0);
    EXPECT_EQ(title->settingsNotificationIndicator->Count(), count);
    Click(*title->settingsButton);
    EXPECT_EQ(title->settingsNotificationIndicator->Count(), 0);
    ASSERT_TRUE(title->newsNotification->transition->IsShown());
    Click(*title->newsNotification->button);
    RunFrames(180);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), GUIScreen::Get<GUIScreen_HubNews>());
    // The way back leads through the hut.
    for (int screen = 0; screen < 2; screen++) {
        GUIScreenManager::OnBack();
        RunFrames(180);
    }
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), title);
    EXPECT_LT(title->settingsNotificationIndicator->Count(), count);
}

TEST_F(TitleTest, NewsThatHeReadsOnAnotherComputerCountNoMore)
{
    int count = title->settingsNotificationIndicator->Count();
    SaveGame elsewhere;
    auto read = [&](size_t item) {
        elsewhere.MarkNewsItemViewed(GUIScreen::Get<GUIScreen_HubNews>()->newsItems[item].id);
        Files::Write(platform::AccountService::Folder() + "/snapshots/default", elsewhere.ToBytes());
        RunFrames(120);
    };
    read(0);
    EXPECT_EQ(title->settingsNotificationIndicator->Count(), count - 1);
    Click(*title->settingsButton);
    read(1);
    EXPECT_EQ(title->newsNotification->As<GUITitleNotification_News>()->newsCountLabel->GetText(), Concat(count - 2));
}

TEST_F(TitleTest, KeysBeginAtTheFirstGoalEachTime)
{
    Controls::SetScheme(ControlScheme::Controller);
    for (int time = 1; time <= 2; time++) {
        Click(*title->challenges.button);
        EXPECT_EQ(Interface::Selected(),
                  &title->challenges.challengeList->GetElementAt<GUIElement_HubChallenge>(0)->skipButton->GetObject());
        Back();
    }
}

TEST_F(TitleTest, WhatHasGoalsLeadsToWhereItIsSold)
{
    Click(*title->challenges.button);
    using Row = GUIElement_HubItemProgress;
    auto* row = title->challenges.itemList->FindElement<Row>([](Row& one) { return !one.GetItem()->As<Mission>(); });
    const Item* item = row->GetItem();
    Click(*row->button);
    RunFrames(120);
    auto* shop = GUIScreen::Get<GUIScreen_HubShop>();
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), shop);
    EXPECT_EQ(shop->itemPedestal->CurrentItem(), item);
}

TEST_F(TitleTest, TheCreditsAreRiddenFromTheirPanel)
{
    Click(*title->info.button);
    Click(*title->info.creditsButton);
    EXPECT_EQ(Mission::Instance()->Name(), MissionManager::Instance()->creditsMission->Name());
}

TEST_F(TitleTest, WithoutGoalsTheMapIsNear)
{
    for (const Ref<Challenge>& challenge : Mission::Instance()->challenges)
        challenge->Complete();
    for (const Ref<MissionMedal>& medal : Mission::Instance()->medals)
        medal->SetIsFinalised(true);
    Click(*title->profileButton);
    Click(*title->challenges.button);
    ASSERT_TRUE(title->challenges.worldMapButton->GetObject().IsActiveInHierarchy());
    // The map opens at the world where the player rides, whichever he looked at there before.
    auto* map = GUIScreen::Get<GUIScreen_HubMainMissions>();
    map->SelectMission(MissionManager::Instance()->mainMissions[2]);
    SaveGameManager::SetProperty(GUIScreen_HubMainMissions::ShownIntroKey, 1);
    Click(*title->challenges.worldMapButton);
    RunFrames(120);
    EXPECT_EQ(GUIScreenManager::CurrentScreen(), map);
    EXPECT_EQ(map->CurrentMission(), MissionManager::Instance()->CurrentMainMission());
}

TEST_F(TitleTest, AnAccountAsksToBeOpenedOnceAndSaysWhatWentWrong)
{
    auto& account = Object::Create("Other").AddComponent<OnlineAccount_Test>();
    account.autoReauthenticate = false;
    auto& badge = *Instantiate(Content::Load<Object>("interface/rows/TitleAccount"), &title->GetObject())
                       ->GetComponent<GUIElement_TitleAccount>();
    badge.SetAccount(&account);
    RunFrames(5);
    EXPECT_FALSE(badge.alert->IsPlaying()) << "he has just begun";
    badge.minRankToNag = 1;
    badge.SetAccount(&account);
    RunFrames(5);
    EXPECT_TRUE(badge.alert->IsPlaying());
    Click(*badge.expandButton);
    EXPECT_TRUE(badge.expandTransition->IsShown());
    Click(*badge.expandButton);
    EXPECT_FALSE(badge.alert->IsPlaying());

    // Nobody has told this account who he is, so it can't be opened.
    account.Authenticate();
    RunFrames(5);
    EXPECT_TRUE(badge.alert->IsPlaying());
    Click(*badge.expandButton);
    EXPECT_TRUE(badge.errorTransition->IsShown());
    EXPECT_NE(badge.errorLabel->GetText().find(account.LastError()), std::string::npos);
    Click(*badge.expandButton);
    EXPECT_FALSE(account.HasError());

    OnlinePlayer player;
    player.coins = 12000;
    player.accounts = {{&account, "1", "Ida"},
                       {&Object::Create("Third").AddComponent<OnlineAccount_Test>(), "2", "Ida"}};
    auto& card = *Instantiate(Content::Load<Object>("interface/rows/LinkConflictPlayer"), &title->GetObject())
                      ->GetComponent<GUILinkConflictPlayer>();
    card.Setup(player, &account);
    EXPECT_EQ(card.nameLabel->GetText(), SaveGameManager::DefaultPlayerName);
    EXPECT_EQ(card.coinCountLabel->GetText(), "12,000");
    std::vector<bool> struck;
    card.accountList->ForEachElement<GUIElement_AccountLinkConflictAccount>(
        [&](auto& row) { struck.push_back(row.strikeoutSprite->GetObject().IsActive()); });
    EXPECT_EQ(struck, (std::vector{true, false}));
}
