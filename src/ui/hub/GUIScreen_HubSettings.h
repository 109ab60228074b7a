// The options: what there is to know, sound and photos, the account, the language.
#pragma once

#include "ui/hub/HubPieces.h"
#include "ui/hub/HubTabs.h"

namespace vantrel {

class GUIElementList;
class OnlineAccount;

class GUIScreen_HubSettings : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubSettings, GUIScreen_HubPlace)
public:
    struct InfoTab : HubTab {
        RECORD(InfoTab)
        Needed<GUIButton> creditsButton, newsButton, tutorialsButton;
        // Stays away as long as there is nobody to write to.
        Needed<GUIButton> supportButton;
    };
    struct GeneralSettingsTab : HubTab {
        RECORD(GeneralSettingsTab)
        Needed<GUIButton> musicButton, sfxButton, automaticPhotosButton;
        // Points to the world's other tunes as long as the player rides to the first one.
        Needed<GUITransition> musicTrackHintTransition;
        Needed<GUIButton> musicTrackHintWorldMapButton;
    };
    // The sheets with the introduction, the fine print and errors each take the place of the accounts.
    struct OnlineSettingsTab : HubTab {
        RECORD(OnlineSettingsTab)
        Needed<GUIElementList> accountList;
        Needed<Object> noAccountObject;
        Needed<GUITransition> accountIntroTransition;
        Needed<GUIButton> hideAccountIntroButton;
        Needed<Sprite> accountIntroSprite;
        Needed<GUITransition> serverErrorTransition;
        Needed<Label> serverErrorReasonLabel;
        Needed<GUIButton> hideServerErrorButton;
        // A term with a place for the reason.
        std::string authFailedString = "ACCOUNT_AUTH_FAILED_REASON";
        Needed<GUIButton> showAccountFinePrintButton;
        Needed<GUITransition> accountFinePrintTransition;
        Needed<GUIButton> hideAccountFinePrintButton;
    };
    struct LanguageButtonData {
        RECORD(LanguageButtonData)
        std::string languageName;
        Needed<GUIButton> languageButton;
    };
    struct LanguageSettingsTab : HubTab {
        RECORD(LanguageSettingsTab)
        std::vector<LanguageButtonData> languageButtons;
    };

    InfoTab infoTab;
    GeneralSettingsTab generalSettingsTab;
    OnlineSettingsTab onlineSettingsTab;
    LanguageSettingsTab languageSettingsTab;

    // For the next opening.
    void SetCurrentTab(HubTab& tab) { m_tabs.SetCurrent(tab); }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;

private:
    void WireInfo();
    void WireGeneralSettings();
    void WireAccounts();

    void UpdateMusicTrackHint();
    void OnOnlineSettingsTabSelected();
    void OnOnlineSettingsTabDeselected();
    void ShowAccountIntro(const OnlineAccount& account);
    void ShowAccountError(OnlineAccount& account);
    void ShowInsteadOfAccounts(GUITransition& sheet, GUIButton& wayBack);
    void OnLanguageButtonClicked(GUIButton& button);
    void UpdateLanguageButtons();

    HubTabs m_tabs;
    bool m_knowsAccount = false;
};

} // namespace vantrel
