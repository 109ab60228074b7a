#include "ui/hub/GUIScreen_HubSettings.h"

#include "core/AnalyticsManager.h"
#include "engine/content/Fields.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/LocManager.h"

namespace vantrel {

using LanguageButtonData = GUIScreen_HubSettings::LanguageButtonData;
FIELDS(LanguageButtonData, languageName, languageButton)
FIELDS(GUIScreen_HubSettings, musicButton, sfxButton, languageButtons)

void GUIScreen_HubSettings::OnOpening()
{
    Super::OnOpening();
    if (SoundManager* sounds = SoundManager::Instance()) {
        musicButton->SetSelected(sounds->MusicEnabled());
        sfxButton->SetSelected(sounds->SFXEnabled());
    }
    Listen(musicButton->Clicked, &GUIScreen_HubSettings::OnMusicButtonClicked);
    Listen(sfxButton->Clicked, &GUIScreen_HubSettings::OnSFXButtonClicked);
    for (LanguageButtonData& data : languageButtons)
        Listen(data.languageButton->Clicked, &GUIScreen_HubSettings::OnLanguageButtonClicked);
    UpdateLanguageButtons();
}

void GUIScreen_HubSettings::OnClosing()
{
    Super::OnClosing();
    Unlisten(musicButton->Clicked, &GUIScreen_HubSettings::OnMusicButtonClicked);
    Unlisten(sfxButton->Clicked, &GUIScreen_HubSettings::OnSFXButtonClicked);
    for (LanguageButtonData& data : languageButtons)
        Unlisten(data.languageButton->Clicked, &GUIScreen_HubSettings::OnLanguageButtonClicked);
}

void GUIScreen_HubSettings::OnMusicButtonClicked(GUIButton& button)
{
    SoundManager::Instance()->SetMusicEnabled(button.IsSelected());
}

void GUIScreen_HubSettings::OnSFXButtonClicked(GUIButton& button)
{
    SoundManager::Instance()->SetSFXEnabled(button.IsSelected());
}

void GUIScreen_HubSettings::OnLanguageButtonClicked(GUIButton& button)
{
    for (const LanguageButtonData& data : languageButtons)
        if (data.languageButton.Get() == &button && !LocManager::IsCurrentLanguage(data.languageName)) {
            LocManager::Instance()->SetLanguage(data.languageName);
            AnalyticsManager::SendEvent("language_change", "language", data.languageName);
        }
    UpdateLanguageButtons();
}

void GUIScreen_HubSettings::UpdateLanguageButtons()
{
    for (const LanguageButtonData& data : languageButtons)
        data.languageButton->SetSelected(LocManager::IsCurrentLanguage(data.languageName));
}

} // namespace vantrel
