// The panels of the title: what opens them, what they show, what can be done on them.
#include "core/AnalyticsManager.h"
#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/picture/Screen.h"
#include "engine/system/Log.h"
#include "missions/Equipment.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "net/NetClient.h"
#include "net/NetServer.h"
#include "platform/Device.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/LocManager.h"
#include "ui/core/NotificationManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIElement_HubSettingsAccount.h"
#include "ui/front/GUILeaderboard.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/front/GUIScreen_Tutorials.h"
#include "ui/hub/DifficultyWidgets.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubOffer.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"
#include "ui/hub/ObjectiveRows.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/run/GUIMaxCombo.h"
#include "ui/run/TrickShotManager.h"

namespace vantrel {

using SubScreen = GUIScreen_Title::SubScreen;
FIELDS(SubScreen, button, transition)
FIELDS(GUIScreen_Title::Info, button, transition, creditsButton, tutorialsButton, supportButton, facebookButton,
       webButtonsGroup, supportAddress, pageAddress)
FIELDS(GUIScreen_Title::Account, button, transition, sprite, settings)
FIELDS(GUIScreen_Title::LanguageButtonData, languageName, languageButton)
FIELDS(GUIScreen_Title::Languages, button, transition, languageButtons)
FIELDS(GUIScreen_Title::GeneralSettings, button, transition, showChallengesButton, notificationsButton, musicButton,
       sfxButton, automaticPhotosButton, highQualityPhotosButton, fullScreenButton, difficultyButton, difficultyWidget)
FIELDS(GUIScreen_Title::Progress, button, transition, coinCountLabel, rankLabel, rankNameLabel, starCountLabel,
       goldMedalsLabel, silverMedalsLabel, bronzeMedalsLabel, maxCombo, difficultyButton, difficultyWidget,
       resetProgressButton)
FIELDS(GUIScreen_Title::Leaderboard, button, transition, missionIconSprite, missionNameLabel, missionButton, leftButton,
       rightButton, accountButton, accountSprite, leaderboardRef)
FIELDS(GUIScreen_Title::Challenges, button, transition, challengeList, itemList, noChallengesObject,
       toggleMirrorModeObject, allChallengesCompleteObject, mirrorModeSprite, worldMapButton, worldMapMissionIconSprite,
       itemListBackground, itemListBackgroundBaseHeight, starCountLabel)
FIELDS(GUIScreen_Title::Versus, button, transition, chooseGameButton, joinGameButton, hostGameButton, playerName)

static std::string StarCount()
{
    ChallengeManager* goals = ChallengeManager::Instance();
    return goals ? Concat(goals->TotalCurrentStars(), "/", goals->TotalMaxStars()) : "";
}

void GUIScreen_Title::WirePanels()
{
    const std::pair<GUIButton*, Action> actions[] = {
        {info.button, &GUIScreen_Title::OpenInfo},
        {account.button, &GUIScreen_Title::OpenAccount},
        {languages.button, &GUIScreen_Title::OpenLanguages},
        {generalSettings.button, &GUIScreen_Title::OpenGeneralSettings},
        {progress.button, &GUIScreen_Title::OpenProgress},
        {leaderboard.button, &GUIScreen_Title::OpenLeaderboard},
        {challenges.button, &GUIScreen_Title::OpenChallenges},
        {versus.button, &GUIScreen_Title::OpenVersus},
        {info.creditsButton, &GUIScreen_Title::ShowCredits},
        {info.tutorialsButton, &GUIScreen_Title::ShowTutorials},
        {generalSettings.difficultyButton, &GUIScreen_Title::ChooseDifficulty},
        {progress.difficultyButton, &GUIScreen_Title::ChooseDifficulty},
        {challenges.worldMapButton, &GUIScreen_Title::OpenMapForGoals},
        {progress.resetProgressButton, &GUIScreen_Title::AskToResetProgress},
        {resetProgressConfirmOkayButton, &GUIScreen_Title::ResetProgress},
    };
    for (auto [button, action] : actions)
        OnClick(*button, action);
    for (const SubScreen* panel : AllPanels())
        // This one stands in the row itself.
        if (panel != &versus)
            panel->button->CustomNavigate = {this, &GUIScreen_Title::OnNavigate};
    ListenForLife(GUICustomInput::BackButtonsNeeded, [this] {
        if (IsOpen() && OpenedPanel())
            backButtonTransition->Show();
    });
    ListenForLife(resetProgressConfirmCancelButton->Clicked,
                  [this](GUIButton&) { Answer(*resetProgressConfirmTransition); });

    using Mode = GUIScreen_HubVersus::DiscoverMode;
    const std::pair<GUIButton*, Mode> ways[] = {{versus.hostGameButton, Mode::Host},
                                                {versus.joinGameButton, Mode::AutoJoin},
                                                {versus.chooseGameButton, Mode::Choose}};
    for (auto [button, mode] : ways)
        ListenForLife(button->Clicked, [this, mode](GUIButton&) {
            auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>();
            if (!versus.transition->IsShown() || !lobby)
                return;
            lobby->SetInitialMode(mode);
            if (GUIScreen_HubScreenTransition::TransitionTo<GUIScreen_HubVersus>("versus"))
                backButtonTransition->Hide();
        });

    auto link = [this](GUIButton& button, const std::string& address) {
        ListenForLife(button.Clicked, [this, address](GUIButton&) {
            ClosePanel(info);
            platform::Device::OpenWebAddress(address);
        });
        button.GetObject().SetActive(!address.empty());
    };
    link(*info.supportButton, GUIScreen_HubSupport::LetterTo(info.supportAddress));
    link(*info.facebookButton, info.pageAddress);
    info.webButtonsGroup->SetActive(!info.supportAddress.empty() || !info.pageAddress.empty());

    for (const LanguageButtonData& language : languages.languageButtons)
        ListenForLife(language.languageButton->Clicked, [this, &language](GUIButton&) { ChooseLanguage(language); });
    ListenForLife(leaderboard.leftButton->Clicked, [this](GUIButton&) { ShowNextLeaderboard(-1); });
    ListenForLife(leaderboard.rightButton->Clicked, [this](GUIButton&) { ShowNextLeaderboard(1); });
    leaderboard.missionButton->CustomNavigate = {this, &GUIScreen_Title::OnNavigateBoards};
    // Its arrows light up with it.
    ListenForLife(leaderboard.missionButton->Focused, [this](GUIButton&, bool isFocused) {
        leaderboard.leftButton->SetFocused(isFocused);
        leaderboard.rightButton->SetFocused(isFocused);
    });
    ListenForLife(leaderboard.accountButton->Clicked, [this](GUIButton&) {
        if (Ref<OnlineAccount> online = OnlineAccount::Instance())
            online->ShowLeaderboard(m_leaderboardMissionId);
    });

    // Switches have turned by the time that they tell.
    auto onSwitch = [this](GUIButton& button, void (*set)(bool)) {
        ListenForLife(button.Clicked, [this, set](GUIButton& clicked) {
            ResetIdleTime();
            set(clicked.IsSelected());
        });
    };
    onSwitch(*generalSettings.showChallengesButton, ChallengeManager::SetAutoShowChallenges);
    onSwitch(*generalSettings.musicButton, [](bool on) { SoundManager::Instance()->SetMusicEnabled(on); });
    onSwitch(*generalSettings.sfxButton, [](bool on) { SoundManager::Instance()->SetSFXEnabled(on); });
    onSwitch(*generalSettings.automaticPhotosButton, [](bool on) { TrickShotManager::SetDisableAutomaticPhotos(!on); });
    onSwitch(*generalSettings.fullScreenButton, Screen::SetFullScreen);
    ListenForLife(Screen::FullScreenChanged,
                  [this](bool isFull) { generalSettings.fullScreenButton->SetSelected(isFull); });
    onSwitch(*generalSettings.notificationsButton, [](bool) { NotificationManager::ToggleEnableNotifications(); });
    ListenForLife(NotificationManager::Refreshed, [this] {
        generalSettings.notificationsButton->SetSelected(NotificationManager::AreNotificationsEnabled());
    });
}

std::array<const SubScreen*, 8> GUIScreen_Title::AllPanels() const
{
    return {&info, &account, &languages, &generalSettings, &progress, &leaderboard, &challenges, &versus};
}

const SubScreen* GUIScreen_Title::OpenedPanel() const
{
    for (const SubScreen* panel : AllPanels())
        if (panel->transition->IsShowing())
            return panel;
    return nullptr;
}

void GUIScreen_Title::OpenPanel(const SubScreen& panel, const Component* selected)
{
    panel.transition->Show();
    if (GUICustomInput::NeedsBackButtons())
        backButtonTransition->Show();
    HideMainMenu();
    Interface::Select(selected ? &selected->GetObject() : nullptr);
    m_autoSelectButton = panel.button;
}

void GUIScreen_Title::ClosePanel(const SubScreen& panel)
{
    panel.transition->Hide();
    ShowMainMenu();
}

void GUIScreen_Title::OpenVersus() { OpenPanel(versus, versus.hostGameButton); }

// The last match may still be closing.
void GUIScreen_Title::EnableVersusButtons() const
{
    bool canJoin = NetClient::Instance() && NetClient::Instance()->IsReadyToConnect();
    bool canHost = canJoin && NetServer::Instance() && NetServer::Instance()->State() == NetServer::NetState::None;
    versus.joinGameButton->SetDisabled(!canJoin);
    versus.hostGameButton->SetDisabled(!canHost);
}

void GUIScreen_Title::OpenInfo() { OpenPanel(info, info.creditsButton); }

void GUIScreen_Title::ShowCredits()
{
    MissionManager* missions = MissionManager::Instance();
    if (!info.transition->IsShown() || !missions || !missions->creditsMission)
        return;
    backButtonTransition->Hide();
    ClearAutoSelectButton();
    missions->StartTemporaryMission(*missions->creditsMission);
}

void GUIScreen_Title::ShowTutorials()
{
    if (info.transition->IsShown() && GUIScreenManager::PushScreen<GUIScreen_Tutorials>())
        backButtonTransition->Hide();
}

void GUIScreen_Title::SetUpAccount()
{
    Ref<OnlineAccount> online = OnlineAccount::Instance();
    account.button->SetDisabled(!online);
    if (!online)
        return;
    account.sprite->SetSpriteName(online->iconName);
    account.settings->SetAccount(online);
}

void GUIScreen_Title::OpenAccount() { OpenPanel(account, account.settings->toggleButton); }

void GUIScreen_Title::OpenLanguages()
{
    const GUIButton* current = nullptr;
    for (const LanguageButtonData& language : languages.languageButtons) {
        bool isCurrent = LocManager::IsCurrentLanguage(language.languageName);
        language.languageButton->SetSelected(isCurrent);
        if (isCurrent)
            current = language.languageButton;
    }
    OpenPanel(languages, current);
}

void GUIScreen_Title::ChooseLanguage(const LanguageButtonData& language)
{
    if (!languages.transition->IsShown())
        return;
    if (!LocManager::IsCurrentLanguage(language.languageName)) {
        AnalyticsManager::SendEvent("language_change", "language", language.languageName);
        LocManager::Instance()->SetLanguage(language.languageName);
    }
    ClosePanel(languages);
}

void GUIScreen_Title::OpenGeneralSettings()
{
    generalSettings.showChallengesButton->SetSelected(ChallengeManager::AutoShowChallenges());
    generalSettings.automaticPhotosButton->SetSelected(!TrickShotManager::DisableAutomaticPhotos());
    generalSettings.highQualityPhotosButton->SetSelected(ScreenshotManager::HighQualityPhotosEnabled());
    generalSettings.notificationsButton->SetSelected(NotificationManager::AreNotificationsEnabled());
    generalSettings.fullScreenButton->SetSelected(Screen::IsFullScreen());
    generalSettings.notificationsButton->SetDisabled(!NotificationManager::CanEnableNotifications());
    if (SoundManager* sounds = SoundManager::Instance()) {
        generalSettings.musicButton->SetSelected(sounds->MusicEnabled());
        generalSettings.sfxButton->SetSelected(sounds->SFXEnabled());
    }
    generalSettings.difficultyWidget->Refresh();
    OpenPanel(generalSettings, generalSettings.difficultyButton);
}

// Back leads to the panel from which he came.
void GUIScreen_Title::ChooseDifficulty()
{
    auto* difficulty = GUIPiece::Get<GUIPiece_HubChooseDifficulty>();
    const SubScreen* panel = OpenedPanel();
    if (!difficulty || !panel)
        return;
    m_difficultyOrigin = panel == &progress ? &GUIScreen_Title::OpenProgress : &GUIScreen_Title::OpenGeneralSettings;
    panel->transition->Hide();
    difficulty->Show();
}

void GUIScreen_Title::OpenProgress()
{
    const RankManager* rank = RankManager::Instance();
    progress.coinCountLabel->SetText(Language::Number(SaveGameManager::Coins()));
    progress.rankLabel->SetText(Language::Number(RankManager::Rank()));
    if (rank && rank->CurrentRankDescriptor())
        progress.rankNameLabel->SetTerm(rank->CurrentRankDescriptor()->name);
    progress.starCountLabel->SetText(StarCount());
    const MissionManager& missions = *MissionManager::Instance();
    auto count = [&](Label& label, const char* medal) {
        label.SetText(Concat(missions.GetMedalCount(medal), "/", missions.mainMissions.size()));
    };
    count(*progress.goldMedalsLabel, "Medal_Gold");
    count(*progress.silverMedalsLabel, "Medal_Silver");
    count(*progress.bronzeMedalsLabel, "Medal_Bronze");
    progress.maxCombo->Refresh();
    progress.difficultyWidget->Refresh();
    OpenPanel(progress, progress.difficultyButton);
}

void GUIScreen_Title::AskToResetProgress()
{
    if (!progress.transition->IsShowing())
        return;
    progress.transition->Hide();
    Ask(*resetProgressConfirmTransition);
}

void GUIScreen_Title::ResetProgress()
{
    if (!resetProgressConfirmTransition->IsShowing() || std::exchange(m_isResettingProgress, true))
        return;
    ScreenTransitionManager::FadeOut({this,
                                      [this] {
                                          SaveGameManager::ResetProgress();
                                          GUIScreenManager::ForceSetScreen<GUIScreen_TitleLoad>();
                                          m_isResettingProgress = false;
                                      }},
                                     "");
}

void GUIScreen_Title::OpenLeaderboard()
{
    const auto& missions = MissionManager::Instance()->mainMissions;
    auto last = ListUtils::FindByName(missions, m_leaderboardMissionId);
    // First: what can't be seen can't be scrolled to.
    OpenPanel(leaderboard, leaderboard.missionButton);
    ShowLeaderboardOf(last ? *last : *Mission::Instance());
}

void GUIScreen_Title::ShowLeaderboardOf(const Mission& mission)
{
    m_leaderboardMissionId = mission.MissionId();
    leaderboard.missionIconSprite->SetSpriteName(mission.iconName);
    leaderboard.missionNameLabel->SetTerm(mission.displayName);
    LeaderboardManager* boards = LeaderboardManager::Instance();
    leaderboard.leaderboardRef->Setup(boards ? boards->GetLeaderboardGroup(m_leaderboardMissionId) : nullptr,
                                      leaderboard.leaderboardRef->Scope());
    Ref<OnlineAccount> online = OnlineAccount::Instance();
    bool canShow = online && online->CanShowLeaderboard(m_leaderboardMissionId);
    leaderboard.accountButton->GetObject().SetActive(canShow);
    if (canShow)
        leaderboard.accountSprite->SetSpriteName(online->iconName);
}

void GUIScreen_Title::ShowNextLeaderboard(int direction)
{
    const auto& missions = MissionManager::Instance()->mainMissions;
    int count = int(missions.size()), current = direction > 0 ? -1 : count;
    for (int i = 0; i < count; i++)
        if (missions[size_t(i)]->MissionId() == m_leaderboardMissionId)
            current = i;
    ShowLeaderboardOf(*missions[size_t((current + direction + count) % count)]);
}

bool GUIScreen_Title::OnNavigateBoards(GUIButton&, GUINavigationDir navigationDir, bool isRepeat)
{
    bool isSideways = navigationDir == GUINavigationDir::Left || navigationDir == GUINavigationDir::Right;
    if (isRepeat || !isSideways)
        return false;
    ShowNextLeaderboard(navigationDir == GUINavigationDir::Left ? -1 : 1);
    return true;
}

void GUIScreen_Title::OpenChallenges()
{
    ListChallenges();
    ListItems();
    bool isThere = m_lastChallengesButton && m_lastChallengesButton->GetObject().IsActiveInHierarchy();
    OpenPanel(challenges, isThere ? m_lastChallengesButton.Get() : nullptr);
}

// Whoever comes back to the panel goes on there.
void GUIScreen_Title::OnChallengesFocused(GUIButton& button, bool isFocused)
{
    if (isFocused && challenges.transition->IsShowing())
        m_lastChallengesButton = &button;
}

void GUIScreen_Title::OpenMapForGoals()
{
    if (challenges.transition->IsShowing())
        GUIScreen_HubMainMissions::OpenAt(nullptr);
}

void GUIScreen_Title::AddChallenge(IObjective& objective, Item* star)
{
    auto* row = challenges.challengeList->AddElement<GUIElement_HubChallenge>();
    row->SetObjective(&objective);
    row->ChallengeStar = star ? star->As<Item_ChallengeStar>() : nullptr;
    row->skipButton->Focused.Set({this, &GUIScreen_Title::OnChallengesFocused});
    row->skipButton->Clicked.Set({this, [this, star = Ref<Item>(star)](GUIButton&) {
                                      if (star)
                                          OpenShopAt(*star);
                                  }});
}

void GUIScreen_Title::ListChallenges()
{
    const Mission& mission = *Mission::Instance();
    challenges.challengeList->ClearElements();
    // The shop sells a star for each goal, in the same order.
    const ItemSet* stars = ItemManager::Instance()->GetItemSet("challenge_star");
    size_t next = 0;
    for (const Ref<Challenge>& challenge : mission.GenerateChallengeList()) {
        AddChallenge(*challenge, stars && next < stars->items.size() ? stars->items[next].Get() : nullptr);
        next++;
    }
    if (MissionMedal* medal = mission.GetNextTargetMedal())
        AddChallenge(*medal, nullptr);
    challenges.challengeList->UpdateElementPositions();

    bool isEmpty = challenges.challengeList->ElementCount() == 0;
    bool hasAllStars = ChallengeManager::Instance()->HasAllStars();
    bool isMirrored = mission.MirrorMode();
    bool hasOthers =
        std::any_of(mission.challenges.begin(), mission.challenges.end(), [&](const Ref<Challenge>& challenge) {
            return !challenge->IsComplete() && challenge->mirrorMode != isMirrored;
        });
    challenges.noChallengesObject->SetActive(isEmpty && !hasAllStars && !hasOthers);
    challenges.toggleMirrorModeObject->SetActive(isEmpty && !hasAllStars && hasOthers);
    challenges.allChallengesCompleteObject->SetActive(isEmpty && hasAllStars);
    challenges.mirrorModeSprite->SetSpriteName(mission.iconName);
    challenges.mirrorModeSprite->SetMirrored(!isMirrored);
    challenges.worldMapButton->GetObject().SetActive(isEmpty && !hasAllStars);
    challenges.worldMapMissionIconSprite->SetSpriteName(mission.iconName);
}

// Where stars are to be had: worlds, then what one can wear and ride.
void GUIScreen_Title::ListItems()
{
    GUIElementList& list = *challenges.itemList;
    auto add = [&](Item& item) {
        if (!item.IsAvailable() || item.MaxStars() == 0)
            return;
        auto* row = list.FindElement<GUIElement_HubItemProgress>(
            [&](GUIElement_HubItemProgress& one) { return one.GetItem() == &item; });
        if (!row)
            row = list.AddElement<GUIElement_HubItemProgress>();
        row->SetItem(&item);
        row->button->Focused.Set({this, &GUIScreen_Title::OnChallengesFocused});
        row->button->Clicked.Set({this, [this, &item](GUIButton&) { OpenShopAt(item); }});
    };
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
        add(*mission);
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        for (const Ref<Item>& item : set.items)
            add(*item);
    list.UpdateElementPositions();
    challenges.itemListBackground->SetHeight(challenges.itemListBackgroundBaseHeight -
                                             int(list.AccumulatedSizeOffset().y));
    challenges.starCountLabel->SetText(StarCount());
}

// Worlds are sold on the map.
void GUIScreen_Title::OpenShopAt(Item& item)
{
    if (GUIScreenManager::CurrentScreen() != this)
        return;
    if (auto* mission = item.As<Mission>())
        GUIScreen_HubMainMissions::OpenAt(mission);
    else
        GUIScreen_HubShop::OpenAt(item);
}

} // namespace vantrel
