// What the run has brought, over the place where it ended.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_GameOver : public GUIScreen {
    COMPONENT(GUIScreen_GameOver, GUIScreen)
public:
    Needed<Label> scoreLabel;
    Needed<Label> scoreUnitsLabel;
    // One says that this is the best run, the other what it takes.
    Needed<GUITransition> bestScoreTransition;
    Needed<Label> bestScoreLabel;
    Needed<GUIButton> homeButton, restartButton;
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::QuintOut;
    float cameraEaseDuration = 2;
    // Above the ground under the threat.
    float threatCameraVerticalOffset = 5;
    // Beyond the edges of what is seen.
    float cullPlayerOffScreenThreshold = 10;

    // With the best of all runs before.
    void Setup(int score, int bestScore);
    // A term that says why there is no score.
    void SetupFail(const std::string& reason);
    bool UseCameraShake() const override { return false; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // There is no way back from here.
    bool OnBack() override { return false; }
    void OnLocationOriginChanged(Vec3 offset) override { m_filteredThreatTargetPos += offset; }

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    Vec3 ThreatTarget() const;
    void RestartByJump();
    void OnContinueButtonClicked(GUIButton& button);

    Vec3 m_filteredThreatTargetPos;
    bool m_isMusicLowpassApplied = false;
};

} // namespace vantrel
