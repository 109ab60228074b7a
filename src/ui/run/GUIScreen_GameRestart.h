// Between two runs: everything stands still and is covered, and the world begins anew behind the cover.
#pragma once

#include "core/TimeScaleManager.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_GameRestart : public GUIScreen {
    COMPONENT(GUIScreen_GameRestart, GUIScreen)
public:
    Event<> ReadyToRestart;

    bool UseCameraShake() const override { return false; }
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosed() override;

private:
    void OnFadedOut();

    bool m_hasStartedScreenCapture = false;
    TimeStop m_timeStop{"game_restart"};
};

} // namespace vantrel
