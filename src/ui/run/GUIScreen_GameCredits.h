// After the ride past all names: thanks, and the way on.
#pragma once

#include "engine/system/Range.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"
#include "ui/run/ThreatView.h"

namespace vantrel {

class CommentMessageBag;

class GUIScreen_GameCredits : public GUIScreen {
    COMPONENT(GUIScreen_GameCredits, GUIScreen)
public:
    Needed<GUIButton> homeButton;
    Needed<GUIButton> legalButton;
    // {0} is the code of the language. Without an address the button stays away.
    std::string legalURL;
    // What the commentator says after a while, and then now and again.
    Ref<CommentMessageBag> introComments;
    Ref<CommentMessageBag> boredComments;
    // Real seconds.
    FloatRange timeBeforeIntroComment{2, 4};
    FloatRange timeBetweenBoredComments{30, 60};
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::QuintOut;
    float cameraEaseDuration = 2;
    // The camera looks this far above the ground under the threat.
    float threatCameraVerticalOffset = 5;

    bool UseCameraShake() const override { return false; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // Only the buttons lead on.
    bool OnBack() override { return false; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    void OnContinueButtonClicked(GUIButton& button);

    ThreatView m_threatView;
    HandsAtRest m_hands;
    float m_timeUntilIntroComment = 0;
    float m_timeUntilBoredComment = 0;
};

} // namespace vantrel
