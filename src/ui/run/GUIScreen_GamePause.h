// Lies over the run while it stands still.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_GamePause : public GUIScreen {
    COMPONENT(GUIScreen_GamePause, GUIScreen)
public:
    Needed<GUIButton> homeButton, restartButton, resumeButton, musicButton, sfxButton;

    bool UseCameraShake() const override { return false; }
    bool GetCameraRotation(Quat&) override { return false; }
    bool OnBack() override;

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;
    void OnClosed() override;

private:
    void OnButtonClick(GUIButton& button);
    std::array<GUIButton*, 5> Buttons() const;
};

} // namespace vantrel
