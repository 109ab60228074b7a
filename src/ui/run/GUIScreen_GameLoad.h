// The first screen of every run: the camera glides from the menu to the start, and once all is there the run may begin.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_GameLoad : public GUIScreen {
    COMPONENT(GUIScreen_GameLoad, GUIScreen)
public:
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::SineInOut;
    float cameraEaseDuration = 0.5f;
    int loadFrameWaitCount = 5;

    Event<> GameLoaded;

    bool AllowFlipCommentatorHorizontal() const override { return true; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    Routine RunGameLoadedCallback();

    bool m_hasLoaded = false;
    RoutineHandle m_loading;
};

} // namespace vantrel
