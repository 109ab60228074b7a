// Where the game returns to whenever the world has loaded. It shows nothing itself and decides what comes next.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_TitleLoad : public GUIScreen {
    COMPONENT(GUIScreen_TitleLoad, GUIScreen)
public:
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnOpening() override;
    void OnUpdate() override;
};

} // namespace vantrel
