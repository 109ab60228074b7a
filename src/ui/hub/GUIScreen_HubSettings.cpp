#include "ui/hub/GUIScreen_HubSettings.h"

#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "platform/AccountService.h"
#include "presentation/audio/SoundManager.h"
#include "save/online/OnlineAccount.h"
#include "ui/core/GUIElementList.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/LocManager.h"
#include "ui/front/GUIElement_HubSettingsAccount.h"
#include "ui/front/GUIScreen_AccountLinkConflict.h"
#include "ui/front/GUIScreen_SaveGameConflict.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_Tutorials.h"
#include "ui/hub/GUIScreen_HubMainMissions.h"
#include "ui/hub/GUIScreen_HubNews.h"
#include "ui/hub/GUIScreen_HubOffer.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/run/TrickShotManager.h"

namespace vantrel {

using InfoTab = GUIScreen_HubSettings::InfoTab;
using GeneralSettingsTab = GUIScreen_HubSettings::GeneralSettingsTab;
using OnlineSettingsTab = GUIScreen_HubSettings::OnlineSettingsTab;
using LanguageButtonData = GUIScreen_HubSettings::LanguageButtonData;
using LanguageSettingsTab = GUIScreen_HubSettings::LanguageSettingsTab;
FIELDS(InfoTab, title, tabButton, transition, creditsButton, newsButton, tutorialsButton, supportButton)
FIELDS(GeneralSettingsTab, title, tabButton, transition, musicButton, sfxButton, automaticPhotosButton,
       musicTrackHintTransition, musicTrackHintWorldMapButton)
FIELDS(OnlineSettingsTab, title, tabButton, transition, accountList, noAccountObject, accountIntroTransition,
       hideAccountIntroButton, accountIntroSprite, serverErrorTransition, serverErrorReasonLabel, hideServerErrorButton,
       authFailedString, showAccountFinePrintButton, accountFinePrintTransition, hideAccountFinePrintButton)
FIELDS(LanguageButtonData, languageName, languageButton)
FIELDS(LanguageSettingsTab, title, tabButton, transition, languageButtons)
FIELDS(GUIScreen_HubSettings, infoTab, generalSettingsTab, onlineSettingsTab, languageSettingsTab)

void GUIScreen_HubSettings::OnCreated()
{
    Super::OnCreated();
    WireInfo();
    WireGeneralSettings();
    WireAccounts();
    languageSettingsTab.Selected = {this, &GUIScreen_HubSettings::UpdateLanguageButtons};
    for (const LanguageButtonData& data : languageSettingsTab.languageButtons)
        ListenForLife(data.languageButton->Clicked, &GUIScreen_HubSettings::OnLanguageButtonClicked);
    for (HubTab* tab :
         std::initializer_list<HubTab*>{&infoTab, &generalSettingsTab, &onlineSettingsTab, &languageSettingsTab})
        m_tabs.Add(*this, *tab);
}

void GUIScreen_HubSettings::WireInfo()
{
    ListenForLife(infoTab.creditsButton->Clicked, [](GUIButton&) {
        MissionManager* missions = MissionManager::Instance();
        if (missions && missions->creditsMission)
            missions->StartTemporaryMission(*missions->creditsMission);
    });
    ListenForLife(infoTab.newsButton->Clicked, [](GUIButton&) {
        GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Get<GUIScreen_HubNews>(), "news");
    });
    ListenForLife(infoTab.supportButton->Clicked, [](GUIButton&) {
        GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Get<GUIScreen_HubSupport>(), "news");
    });
    ListenForLife(infoTab.tutorialsButton->Clicked, [](GUIButton&) {
        // They are shown over the title.
        if (!GUIScreenManager::SetScreens({GUIScreen::Get<GUIScreen_Tutorials>(), GUIScreen::Get<GUIScreen_Title>()}))
            return;
        if (auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>())
            backdrop->EnableWorldRenderingAndHide();
    });
}

// Switches have turned by the time that they tell.
void GUIScreen_HubSettings::WireGeneralSettings()
{
    ListenForLife(generalSettingsTab.musicButton->Clicked, [this](GUIButton& button) {
        SoundManager::Instance()->SetMusicEnabled(button.IsSelected());
        UpdateMusicTrackHint();
    });
    ListenForLife(generalSettingsTab.sfxButton->Clicked,
                  [](GUIButton& button) { SoundManager::Instance()->SetSFXEnabled(button.IsSelected()); });
    ListenForLife(generalSettingsTab.automaticPhotosButton->Clicked,
                  [](GUIButton& button) { TrickShotManager::SetDisableAutomaticPhotos(!button.IsSelected()); });
    ListenForLife(generalSettingsTab.musicTrackHintWorldMapButton->Clicked, [](GUIButton&) {
        GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Get<GUIScreen_HubMainMissions>(), "map");
    });
}

void GUIScreen_HubSettings::WireAccounts()
{
    OnlineSettingsTab& tab = onlineSettingsTab;
    tab.Selected = {this, &GUIScreen_HubSettings::OnOnlineSettingsTabSelected};
    tab.Deselected = {this, &GUIScreen_HubSettings::OnOnlineSettingsTabDeselected};
    ListenForLife(tab.showAccountFinePrintButton->Clicked, [this](GUIButton&) {
        if (onlineSettingsTab.transition->IsShowing())
            ShowInsteadOfAccounts(*onlineSettingsTab.accountFinePrintTransition,
                                  *onlineSettingsTab.hideAccountFinePrintButton);
    });
    auto leadBack = [this](GUIButton& button, GUITransition& sheet) {
        ListenForLife(button.Clicked, [this, &sheet](GUIButton&) {
            if (!sheet.IsShowing())
                return;
            sheet.Hide();
            onlineSettingsTab.transition->Show();
            Interface::Select(&onlineSettingsTab.showAccountFinePrintButton->GetObject());
        });
    };
    leadBack(*tab.hideAccountIntroButton, *tab.accountIntroTransition);
    leadBack(*tab.hideServerErrorButton, *tab.serverErrorTransition);
    leadBack(*tab.hideAccountFinePrintButton, *tab.accountFinePrintTransition);
}

void GUIScreen_HubSettings::OnOpening()
{
    Super::OnOpening();
    if (SoundManager* sounds = SoundManager::Instance()) {
        generalSettingsTab.musicButton->SetSelected(sounds->MusicEnabled());
        generalSettingsTab.sfxButton->SetSelected(sounds->SFXEnabled());
    }
    generalSettingsTab.automaticPhotosButton->SetSelected(!TrickShotManager::DisableAutomaticPhotos());
    infoTab.supportButton->GetObject().SetActive(!GUIScreen_HubSupport::Letter().empty());
    UpdateMusicTrackHint();
    m_tabs.Open();
}

void GUIScreen_HubSettings::OnUpdate()
{
    Super::OnUpdate();
    if (GUIScreen_AccountLinkConflict::ShouldShow())
        GUIScreenManager::PushScreen<GUIScreen_AccountLinkConflict>();
    else if (GUIScreen_SaveGameConflict::ShouldShow())
        GUIScreenManager::PushScreen<GUIScreen_SaveGameConflict>();
    Ref<OnlineAccount> account = OnlineAccount::Instance();
    if (!account || !account->HasError())
        return;
    // A player who has cancelled signing in needs no notice of it.
    if (account->LastError() == platform::AccountService::Cancelled)
        account->ClearError();
    else if (onlineSettingsTab.transition->IsShown())
        ShowAccountError(*account);
}

void GUIScreen_HubSettings::UpdateMusicTrackHint()
{
    const Mission* mission = Mission::Instance();
    bool hasOthers = mission && mission->musicTracks.size() > 1 && mission->Loadout().GetSelectedMusicTrackIndex() == 0;
    generalSettingsTab.musicTrackHintTransition->SetVisible(hasOthers && SoundManager::Instance()->MusicEnabled());
}

void GUIScreen_HubSettings::OnOnlineSettingsTabSelected()
{
    Ref<OnlineAccount> account = OnlineAccount::Instance();
    GUIElementList& list = *onlineSettingsTab.accountList;
    using Row = GUIElement_HubSettingsAccount;
    if (account && list.ElementCount() == 0) {
        list.AddElement<Row>()->SetAccount(account);
        list.UpdateElementPositions();
    }
    list.ForEachElement<Row>([](Row& row) { row.OnShowing(); });
    onlineSettingsTab.noAccountObject->SetActive(!account);
    // What an account is for is told once as long as the game runs, and only to a player who isn't signed in.
    if (account && !std::exchange(m_knowsAccount, true) && !account->IsAuthenticated())
        ShowAccountIntro(*account);
}

void GUIScreen_HubSettings::OnOnlineSettingsTabDeselected()
{
    onlineSettingsTab.accountIntroTransition->Hide();
    onlineSettingsTab.accountFinePrintTransition->Hide();
    onlineSettingsTab.serverErrorTransition->Hide();
}

void GUIScreen_HubSettings::ShowAccountIntro(const OnlineAccount& account)
{
    onlineSettingsTab.accountIntroSprite->SetSpriteName(account.iconName);
    ShowInsteadOfAccounts(*onlineSettingsTab.accountIntroTransition, *onlineSettingsTab.hideAccountIntroButton);
}

void GUIScreen_HubSettings::ShowAccountError(OnlineAccount& account)
{
    GUIUtils::SetTerm(*onlineSettingsTab.serverErrorReasonLabel, onlineSettingsTab.authFailedString,
                      account.LastError());
    account.ClearError();
    ShowInsteadOfAccounts(*onlineSettingsTab.serverErrorTransition, *onlineSettingsTab.hideServerErrorButton);
}

void GUIScreen_HubSettings::ShowInsteadOfAccounts(GUITransition& sheet, GUIButton& wayBack)
{
    onlineSettingsTab.transition->Hide();
    sheet.Show();
    Interface::Select(&wayBack.GetObject());
}

void GUIScreen_HubSettings::OnLanguageButtonClicked(GUIButton& button)
{
    for (const LanguageButtonData& data : languageSettingsTab.languageButtons)
        if (data.languageButton.Get() == &button && !LocManager::IsCurrentLanguage(data.languageName)) {
            AnalyticsManager::SendEvent("language_change", "language", data.languageName);
            LocManager::Instance()->SetLanguage(data.languageName);
        }
    UpdateLanguageButtons();
}

void GUIScreen_HubSettings::UpdateLanguageButtons()
{
    for (const LanguageButtonData& data : languageSettingsTab.languageButtons)
        data.languageButton->SetSelected(LocManager::IsCurrentLanguage(data.languageName));
}

} // namespace vantrel
