// The main menu, over the mountain on which the next ride starts.
#pragma once

#include "engine/system/Range.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_Title : public GUIScreen {
    COMPONENT(GUIScreen_Title, GUIScreen)
public:
    Ref<GUIButton> settingsButton;
    // Where the camera looks, as seen from the start of the ride.
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::SineInOut;
    float cameraEaseDuration = 0.5f;
    // It sways from one of these places to the next.
    FloatRange cameraIdlePeriod{2, 4};
    Vec3 cameraIdleOffset{0.25f, 0.15f, 0};

    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;

protected:
    void OnOpening() override;
    void OnClosing() override;

private:
    void OnSettingsClicked(GUIButton& button);
    Vec3 Sway(float deltaTime);

    Vec3 m_swayFrom, m_swayTo;
    float m_swayTimer = 0;
    float m_swayPeriod = 0;
};

} // namespace vantrel
