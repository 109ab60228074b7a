// Lies over the run while it stands still.
#pragma once

#include "core/TimeScaleManager.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class ClientBlackboard;
class SpeechBag;

class GUIScreen_GamePause : public GUIScreen {
    COMPONENT(GUIScreen_GamePause, GUIScreen)
public:
    Needed<GUIButton> homeButton, restartButton, tokenRestartButton, resumeButton, photoButton, musicButton, sfxButton;
    Needed<Label> tokenRestartCostLabel;
    Needed<Object> tokenRestartFreeObject;
    Ref<Sound> tokenRestartClickedSound;
    // For rides that are about getting far.
    Needed<GUITransition> distanceTransition;
    Needed<Label> distanceLabel, distanceUnitsLabel;
    // In a match: who holds it up.
    Needed<Label> pausedByLabel;
    // Terms: 1 metre, 2 metres.
    std::string metreText = "METRE";
    std::string metresText = "METRES";
    // Real seconds until the ride goes on: the way ahead comes into view again, and the player has to see it before it
    // moves.
    float resumeDuration = 0.6f;
    // Said to the others of a match while one of them holds it up.
    Ref<SpeechBag> speechOnBored;

    bool UseCameraShake() const override { return false; }
    bool GetCameraRotation(Quat&) override { return false; }
    // Close to the hero, as photos begin.
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    float ClosingDuration(const GUIScreen* next) const override;
    bool OnBack() override;
    bool HeedsKeys() const override { return m_hands.HaveRested(); }

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;
    void OnClosed() override;

private:
    void OnButtonClick(GUIButton& button);
    void OnClientBlackboardUpdated(ClientBlackboard& match);
    std::array<GUIButton*, 7> Buttons() const;
    void ShowRestart();
    void ShowWhoPaused();
    void ShowDistance(int distance);

    TimeStop m_timeStop{"game_pause"};
    HandsAtRest m_hands;
};

} // namespace vantrel
