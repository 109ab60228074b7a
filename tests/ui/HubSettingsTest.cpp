// The options, the notice board and what hangs on it.
#include "engine/content/Content.h"
#include "engine/gui/Label.h"
#include "engine/system/Preferences.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount_Test.h"
#include "ui/core/GUITransition.h"
#include "ui/core/LocManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_Tutorials.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubNews.h"
#include "ui/hub/GUIScreen_HubOffer.h"
#include "ui/hub/GUIScreen_HubPhotos.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubSettings.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/net/GUIScreen_OnlineSignIn.h"
#include "ui/net/OnlineScreens.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/TrickShotManager.h"

#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class HubSettingsTest : public PlayedGame {
protected:
    HubSettingsTest()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
        settings = GUIScreen::Get<GUIScreen_HubSettings>();
        news = GUIScreen::Get<GUIScreen_HubNews>();
    }

    template <class T>
    static void Open()
    {
        GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Get<T>(), "news");
        ASSERT_TRUE(RunUntil(IsOn<T>));
        RunFrames(40);
    }
    template <class T>
    static void GoBackTo()
    {
        Press(Key::Escape);
        EXPECT_TRUE(RunUntil(IsOn<T>));
        RunFrames(40);
    }
    static std::string PlaceName() { return GUIPiece::Get<GUIPiece_HubScreenTitle>()->titleLabel->GetText(); }
    void OpenTab(HubTab& tab)
    {
        Tap(tab.tabButton);
        RunFrames(60);
        EXPECT_TRUE(tab.transition->IsShown());
    }

    GUIScreen_HubSettings* settings;
    GUIScreen_HubNews* news;
};

} // namespace

TEST_F(HubSettingsTest, SwitchesHoldAndTabsStay)
{
    Open<GUIScreen_HubSettings>();
    EXPECT_EQ(PlaceName(), "Good to know");
    EXPECT_FALSE(settings->infoTab.supportButton->GetObject().IsActive()) << "there is nobody to write to";

    auto& general = settings->generalSettingsTab;
    OpenTab(general);
    ASSERT_GT(Mission::Instance()->musicTracks.size(), 1u);
    EXPECT_TRUE(general.musicTrackHintTransition->IsShown());
    EXPECT_TRUE(general.automaticPhotosButton->IsSelected());
    for (GUIButton* button : {general.musicButton.Get(), general.sfxButton.Get(), general.automaticPhotosButton.Get()})
        Tap(button);
    RunFrames(60);
    EXPECT_FALSE(general.musicTrackHintTransition->IsShown()) << "without music no tune matters";
    EXPECT_FALSE(SoundManager::Instance()->MusicEnabled());
    EXPECT_FALSE(SoundManager::Instance()->SFXEnabled());
    EXPECT_EQ(Preferences::GetInt("disable_automatic_photos"), 1);

    OpenTab(settings->languageSettingsTab);
    EXPECT_EQ(PlaceName(), "Languages");
    Tap(settings->languageSettingsTab.languageButtons[1].languageButton);
    EXPECT_TRUE(LocManager::IsCurrentLanguage("German"));
    EXPECT_EQ(PlaceName(), "Sprachen");
    EXPECT_FALSE(settings->languageSettingsTab.languageButtons[0].languageButton->IsSelected());

    GoBackTo<GUIScreen_Hub>();
    Open<GUIScreen_HubSettings>();
    EXPECT_TRUE(settings->languageSettingsTab.transition->IsShown());
}

TEST_F(HubSettingsTest, ItsButtonsLeadSomewhereAndBackAgain)
{
    GUIScreen::Get<GUIScreen_Title>()->info.supportAddress = "hut@example.org";
    Open<GUIScreen_HubSettings>();
    Tap(settings->infoTab.newsButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_HubNews>));
    GoBackTo<GUIScreen_HubSettings>();
    Tap(settings->infoTab.supportButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_HubSupport>));
    EXPECT_EQ(GUIScreen_HubSupport::Letter(), "mailto:hut@example.org?subject=Vantrel%20support");
    GoBackTo<GUIScreen_HubSettings>();
    OpenTab(settings->generalSettingsTab);
    Tap(settings->generalSettingsTab.musicTrackHintWorldMapButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_HubMainMissions>));
    GoBackTo<GUIScreen_HubSettings>();
    OpenTab(settings->infoTab);
    Tap(settings->infoTab.tutorialsButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_Tutorials>));
}

TEST_F(HubSettingsTest, PressingOnLeadsToTheCreditsAllTheSame)
{
    Open<GUIScreen_HubSettings>();
    Tap(settings->infoTab.creditsButton);
    RunFrames(6);
    // He presses on before the cover has closed.
    Tap(settings->infoTab.newsButton);
    EXPECT_TRUE(RunUntil([] { return IsOn<GUIScreen_Game>() && Player::Instance(); }));
    EXPECT_EQ(Mission::Instance()->Name(), MissionManager::Instance()->creditsMission->Name());
    EXPECT_TRUE(RunUntil([] { return !ScreenTransitionManager::IsRunning() && Time::Scale() == 1; }));
}

TEST_F(HubSettingsTest, AnAccountIntroducesItselfOnceAndTellsWhatWentWrong)
{
    auto& tab = settings->onlineSettingsTab;
    DestroyNow(OnlineAccount::Instance().Get());
    Open<GUIScreen_HubSettings>();
    OpenTab(tab);
    EXPECT_TRUE(tab.noAccountObject->IsActive());
    OpenTab(settings->infoTab);
    Object::Create("Account").AddComponent<OnlineAccount_Test>().testAuthorisationFailed = true;
    RunFrames(5);
    ASSERT_TRUE(OnlineAccount::Instance());

    Tap(tab.tabButton);
    RunFrames(60);
    EXPECT_TRUE(tab.accountIntroTransition->IsShown());
    EXPECT_TRUE(tab.transition->IsHidden());
    Tap(tab.hideAccountIntroButton);
    RunFrames(60);
    EXPECT_TRUE(tab.transition->IsShown());

    OnlineAccount::Instance()->Authenticate();
    EXPECT_TRUE(RunUntil([&] { return tab.serverErrorTransition->IsShown(); }));
    EXPECT_FALSE(OnlineAccount::Instance()->HasError());
    EXPECT_NE(tab.serverErrorReasonLabel->GetText().find("That didn’t work: "), std::string::npos);
    Tap(tab.hideServerErrorButton);
    RunFrames(60);
    OpenTab(settings->infoTab);
    OpenTab(tab);
}

TEST_F(HubSettingsTest, TurningBackFromSigningInTellsHimNothing)
{
    auto& tab = settings->onlineSettingsTab;
    Ref<OnlineAccount> account = OnlineAccount::Instance();
    ASSERT_TRUE(account->IsAuthenticated());
    Open<GUIScreen_HubSettings>();
    OpenTab(tab);
    account->Deauthenticate();
    account->Authenticate();
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_OnlineSignIn>));
    RunFrames(40);
    GoBackTo<GUIScreen_HubSettings>();
    EXPECT_FALSE(account->IsProcessing());
    EXPECT_TRUE(tab.transition->IsShown()) << "neither what an account is for nor that it didn't work";
}

TEST_F(HubSettingsTest, OneKeyIsEnoughAlsoWhereNothingButTheWayBackIsLeft)
{
    Open<GUIScreen_HubSettings>();
    // Holding Space in a menu says that he has no other key.
    Press(Key::Space);
    Input::PressKey(Key::Space, true);
    RunFrames(60);
    Input::PressKey(Key::Space, false);
    RunFrames(2);
    ASSERT_TRUE(GUIScreenManager::PushScreen<GUIScreen_OnlineSaveGames>());
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_OnlineSaveGames>));
    RunFrames(40);
    Press(Key::Space);
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_HubSettings>));
    RunFrames(40);
    Open<GUIScreen_HubPhotos>();
    EXPECT_TRUE(GUIScreen::Get<GUIScreen_HubPhotos>()->noPhotos->IsShown());
    Press(Key::Space);
    EXPECT_TRUE(RunUntil([] { return !GUIScreen::IsOpen<GUIScreen_HubPhotos>(); }));
}

TEST_F(HubSettingsTest, WhatHangsOnTheBoardIsReadOneByOne)
{
    using State = GUIScreen_HubNews::State;
    int count = int(news->newsItems.size());
    ASSERT_GE(count, 2);
    news->newsItems[0].MarkViewed();
    EXPECT_EQ(GUIScreen_HubNews::NewNewsCount(), count - 1);
    Open<GUIScreen_HubNews>();
    EXPECT_EQ(news->CurrentState(), State::NewsItemVisible);
    EXPECT_EQ(news->CurrentIndex(), 1) << "what he hasn't read";
    EXPECT_EQ(GUIScreen_HubNews::NewNewsCount(), count - 2);

    // With keys, left and right turn to the other notices.
    Press(Key::Left);
    EXPECT_TRUE(RunUntil([&] { return news->CurrentState() == State::NewsItemVisible; }));
    EXPECT_EQ(news->CurrentIndex(), 0);
    EXPECT_TRUE(news->previousButtonTransition->IsHidden());
    Press(Key::Left);
    EXPECT_EQ(news->CurrentState(), State::NewsItemVisible) << "there is none before the first";
    RunFrames(40);
    auto* second = news->pageDots->GetElementAt<GUIElement_HubTutorialsPageDot>(1);
    EXPECT_FALSE(second->selectedObject->IsActive());
    Tap(second->button);
    EXPECT_TRUE(RunUntil([&] { return news->CurrentState() == State::NewsItemVisible; }));
    EXPECT_EQ(news->CurrentIndex(), 1);
    EXPECT_GT(Interface::AreaOf(news->nextButton->GetObject())->y,
              Interface::AreaOf(news->newsItem->background->GetObject())->y)
        << "the arrows stand beside a short notice, too";

    Tap(news->newsItem->linkButton);
    EXPECT_TRUE(RunUntil(IsOn<GUIScreen_HubShop>));
    GoBackTo<GUIScreen_HubNews>();
    GoBackTo<GUIScreen_Hub>();
    GUIScreen_HubScreenTransition::TransitionTo(news, "news");
    ASSERT_TRUE(RunUntil([&] { return news->CurrentState() == State::ShowingNewsItem; }));
    Vec2 rest = news->scrollView->ClipOffset();
    RunFrames(4);
    news->scrollView->OnPress(true);
    RunFrames(4);
    news->scrollView->OnPress(false);
    RunFrames(90);
    EXPECT_NEAR(news->scrollView->ClipOffset().y, rest.y, 1) << "pressed on its way, the notice still comes to rest";
    GoBackTo<GUIScreen_Hub>();
    news->newsItems.clear();
    Open<GUIScreen_HubNews>();
    EXPECT_TRUE(news->noNewsTransition->IsShown());
    GoBackTo<GUIScreen_Hub>();
}
