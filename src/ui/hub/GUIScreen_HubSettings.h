// The options.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_HubSettings : public GUIScreen {
    COMPONENT(GUIScreen_HubSettings, GUIScreen)
public:
    struct LanguageButtonData {
        RECORD(LanguageButtonData)
        std::string languageName;
        Ref<GUIButton> languageButton;
    };

    Needed<GUIButton> musicButton;
    Needed<GUIButton> sfxButton;
    std::vector<LanguageButtonData> languageButtons;

protected:
    void OnOpening() override;
    void OnClosing() override;

private:
    void OnMusicButtonClicked(GUIButton& button);
    void OnSFXButtonClicked(GUIButton& button);
    void OnLanguageButtonClicked(GUIButton& button);
    void UpdateLanguageButtons();
};

} // namespace vantrel
