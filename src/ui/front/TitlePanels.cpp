// The panels of the title: what opens them, what they show, what can be done on them.
#include "core/AnalyticsManager.h"
#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/picture/Screen.h"
#include "engine/system/Log.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "net/NetClient.h"
#include "net/NetServer.h"
#include "platform/Device.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "scoring/RankManager.h"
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
FIELDS(GUIScreen_Title::Versus, button, transition, chooseGameButton, joinGameButton, hostGameButton, playerName)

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
        {quitButton, &GUIScreen_Title::AskToQuit},
    };
    for (auto [button, action] : actions)
        OnClick(*button, action);
    for (const SubScreen* panel : AllPanels())
        // The button of this one stands in the main row, not in a menu that arrows have to fold up.
        if (panel != &versus)
            panel->button->CustomNavigate = {this, &GUIScreen_Title::OnNavigate};
    ListenForLife(GUICustomInput::BackButtonsNeeded, [this] {
        if (IsOpen() && OpenedPanel())
            backButtonTransition->Show();
    });
    ListenForLife(resetProgressConfirmCancelButton->Clicked,
                  [this](GUIButton&) { CloseSheet(*resetProgressConfirmTransition); });
    for (const LanguageButtonData& language : languages.languageButtons)
        ListenForLife(language.languageButton->Clicked, [this, &language](GUIButton&) { ChooseLanguage(language); });
    WireLinks();
    WireBoards();
    WireSwitches();
    WireVersus();
}

void GUIScreen_Title::WireLinks()
{
    auto link = [this](GUIButton& button, const std::string& address) {
        ListenForLife(button.Clicked, [this, address](GUIButton&) {
            CloseSheet(*info.transition);
            platform::Device::OpenWebAddress(address);
        });
        button.GetObject().SetActive(!address.empty());
    };
    link(*info.supportButton, GUIScreen_HubSupport::LetterTo(info.supportAddress));
    link(*info.facebookButton, info.pageAddress);
    info.webButtonsGroup->SetActive(!info.supportAddress.empty() || !info.pageAddress.empty());
}

void GUIScreen_Title::WireBoards()
{
    ListenForLife(leaderboard.leftButton->Clicked, [this](GUIButton&) { leaderboard.ShowNext(-1); });
    ListenForLife(leaderboard.rightButton->Clicked, [this](GUIButton&) { leaderboard.ShowNext(1); });
    ListenForLife(leaderboard.accountButton->Clicked, [this](GUIButton&) { leaderboard.ShowInAccount(); });
    // Keys select the world's name between the arrows, never the arrows: left and right on it turn the boards. So does
    // a press, for a player who has one key only.
    ListenForLife(leaderboard.missionButton->Clicked, [this](GUIButton&) { leaderboard.ShowNext(1); });
    leaderboard.missionButton->CustomNavigate = [this](GUIButton&, GUINavigationDir direction, bool isRepeat) {
        bool isSideways = direction == GUINavigationDir::Left || direction == GUINavigationDir::Right;
        if (isRepeat || !isSideways)
            return false;
        leaderboard.ShowNext(direction == GUINavigationDir::Left ? -1 : 1);
        return true;
    };
    // The arrows beside the name light up with it.
    ListenForLife(leaderboard.missionButton->Focused, [this](GUIButton&, bool isFocused) {
        leaderboard.leftButton->SetFocused(isFocused);
        leaderboard.rightButton->SetFocused(isFocused);
    });
}

// A toggle has already turned when it raises Clicked: IsSelected is what the player wants.
void GUIScreen_Title::WireSwitches()
{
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
    onSwitch(*generalSettings.notificationsButton, [](bool) { NotificationManager::ToggleEnableNotifications(); });
    ListenForLife(Screen::FullScreenChanged,
                  [this](bool isFull) { generalSettings.fullScreenButton->SetSelected(isFull); });
    ListenForLife(NotificationManager::Refreshed, [this] {
        generalSettings.notificationsButton->SetSelected(NotificationManager::AreNotificationsEnabled());
    });
}

void GUIScreen_Title::WireVersus()
{
    using Mode = GUIScreen_HubVersus::DiscoverMode;
    const std::pair<GUIButton*, Mode> ways[] = {{versus.hostGameButton, Mode::Host},
                                                {versus.joinGameButton, Mode::AutoJoin},
                                                {versus.chooseGameButton, Mode::Choose}};
    for (auto [button, mode] : ways)
        ListenForLife(button->Clicked, [this, mode = mode](GUIButton&) {
            auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>();
            if (!versus.transition->IsShown() || !lobby)
                return;
            lobby->SetInitialMode(mode);
            if (GUIScreen_HubScreenTransition::TransitionTo<GUIScreen_HubVersus>("versus"))
                backButtonTransition->Hide();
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
    // Of two quick presses the first one counts.
    if (OpenedSheet() && OpenedSheet() != panel.transition)
        return;
    panel.transition->Show();
    if (GUICustomInput::NeedsBackButtons())
        backButtonTransition->Show();
    HideMainMenu();
    Interface::Select(selected ? &selected->GetObject() : nullptr);
    m_autoSelectButton = panel.button;
}

void GUIScreen_Title::OpenVersus() { OpenPanel(versus, versus.hostGameButton); }

// Until the last match has closed no other can be joined or opened.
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

const GUIButton* GUIScreen_Title::Languages::Refresh() const
{
    const GUIButton* current = nullptr;
    for (const LanguageButtonData& language : languageButtons) {
        bool isCurrent = LocManager::IsCurrentLanguage(language.languageName);
        language.languageButton->SetSelected(isCurrent);
        if (isCurrent)
            current = language.languageButton;
    }
    return current;
}

void GUIScreen_Title::OpenLanguages() { OpenPanel(languages, languages.Refresh()); }

void GUIScreen_Title::ChooseLanguage(const LanguageButtonData& language)
{
    bool isCurrent = LocManager::IsCurrentLanguage(language.languageName), isShown = languages.transition->IsShown();
    // A press on the language that the player already has must not switch its button off.
    language.languageButton->SetSelected(isCurrent || isShown);
    if (!isShown)
        return;
    if (!isCurrent) {
        AnalyticsManager::SendEvent("language_change", "language", language.languageName);
        LocManager::Instance()->SetLanguage(language.languageName);
    }
    CloseSheet(*languages.transition);
}

void GUIScreen_Title::GeneralSettings::Refresh() const
{
    showChallengesButton->SetSelected(ChallengeManager::AutoShowChallenges());
    automaticPhotosButton->SetSelected(!TrickShotManager::DisableAutomaticPhotos());
    highQualityPhotosButton->SetSelected(ScreenshotManager::HighQualityPhotosEnabled());
    notificationsButton->SetSelected(NotificationManager::AreNotificationsEnabled());
    fullScreenButton->SetSelected(Screen::IsFullScreen());
    notificationsButton->SetDisabled(!NotificationManager::CanEnableNotifications());
    if (SoundManager* sounds = SoundManager::Instance()) {
        musicButton->SetSelected(sounds->MusicEnabled());
        sfxButton->SetSelected(sounds->SFXEnabled());
    }
    difficultyWidget->Refresh();
}

void GUIScreen_Title::OpenGeneralSettings()
{
    generalSettings.Refresh();
    OpenPanel(generalSettings, generalSettings.difficultyButton);
}

// Back leads to the panel from which the player came.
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

void GUIScreen_Title::Progress::Refresh() const
{
    const RankManager* rank = RankManager::Instance();
    coinCountLabel->SetText(Language::Number(SaveGameManager::Coins()));
    rankLabel->SetText(Language::Number(RankManager::Rank()));
    if (rank && rank->CurrentRankDescriptor())
        rankNameLabel->SetTerm(rank->CurrentRankDescriptor()->name);
    if (const ChallengeManager* goals = ChallengeManager::Instance())
        starCountLabel->SetText(goals->StarsText());
    const MissionManager& missions = *MissionManager::Instance();
    auto count = [&](Label& label, const char* medal) {
        label.SetText(Concat(missions.GetMedalCount(medal), "/", missions.mainMissions.size()));
    };
    count(*goldMedalsLabel, "Medal_Gold");
    count(*silverMedalsLabel, "Medal_Silver");
    count(*bronzeMedalsLabel, "Medal_Bronze");
    maxCombo->Refresh();
    difficultyWidget->Refresh();
}

void GUIScreen_Title::OpenProgress()
{
    progress.Refresh();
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
    // First: what can't be seen can't be scrolled to.
    OpenPanel(leaderboard, leaderboard.missionButton);
    leaderboard.Refresh();
}

void GUIScreen_Title::Leaderboard::Refresh()
{
    auto last = ListUtils::FindByName(MissionManager::Instance()->mainMissions, m_missionId);
    Show(last ? *last : *Mission::Instance());
}

void GUIScreen_Title::Leaderboard::ShowNext(int direction)
{
    const auto& missions = MissionManager::Instance()->mainMissions;
    int count = int(missions.size()), current = direction > 0 ? -1 : count;
    for (int i = 0; i < count; i++)
        if (missions[size_t(i)]->MissionId() == m_missionId)
            current = i;
    Show(*missions[size_t((current + direction + count) % count)]);
}

void GUIScreen_Title::Leaderboard::Show(const Mission& mission)
{
    m_missionId = mission.MissionId();
    missionIconSprite->SetSpriteName(mission.iconName);
    missionNameLabel->SetTerm(mission.displayName);
    LeaderboardManager* boards = LeaderboardManager::Instance();
    leaderboardRef->Setup(boards ? boards->GetLeaderboardGroup(m_missionId) : nullptr, leaderboardRef->Scope());
    Ref<OnlineAccount> online = OnlineAccount::Instance();
    bool canShow = online && online->CanShowLeaderboard(m_missionId);
    accountButton->GetObject().SetActive(canShow);
    if (canShow)
        accountSprite->SetSpriteName(online->iconName);
}

void GUIScreen_Title::Leaderboard::ShowInAccount() const
{
    if (Ref<OnlineAccount> online = OnlineAccount::Instance())
        online->ShowLeaderboard(m_missionId);
}

void GUIScreen_Title::OpenChallenges()
{
    challenges.Refresh();
    OpenPanel(challenges, challenges.LastButton());
}

// The map opens at the world of the ride, where the player can also choose its other direction.
void GUIScreen_Title::OpenMapForGoals()
{
    if (challenges.transition->IsShowing())
        GUIScreen_HubMainMissions::OpenAt(MissionManager::Instance()->CurrentMainMission());
}

} // namespace vantrel
