// The first screen of every run: the camera glides from the menu to the start, the player may take a booster along, and
// once all is there the run begins.
#pragma once

#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class GUIButton;
class GUIElementList;

class GUIScreen_GameLoad : public GUIScreen {
    COMPONENT(GUIScreen_GameLoad, GUIScreen)
public:
    CameraTargetSettings cameraTargetSettings;
    Ease cameraEaseType = Ease::SineInOut;
    float cameraEaseDuration = 0.5f;
    // The camera's way on to the start itself, while the hero's mount is brought.
    Ease threatCameraEaseType = Ease::SineIn;
    int loadFrameWaitCount = 5;
    Needed<GUITransition> boosterListTransition;
    Needed<GUIElementList> boosterList;
    // How long the player has to choose, and as long again after each step by keys. Any other press ends it.
    float boosterChoiceDuration = 2;
    // Enough for a player who has taken none in the last two rides.
    float shortBoosterChoiceDuration = 1;

    Event<> GameLoaded;

    bool AllowFlipCommentatorHorizontal() const override { return true; }
    // No booster is chosen at first: a player who only presses on takes none.
    bool AutoSelectButtons() const override { return false; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;
    void OnClosing() override;

private:
    void OfferBoosters();
    void OnBoosterButtonClicked(GUIButton& button);
    void ChooseByOneKey();
    float ChoiceDuration() const;
    Routine RunGameLoadedCallback();

    // There is something to choose.
    bool m_isChoosing = false;
    // Rides in a row for which the player took none.
    int m_passedCount = 0;
    // The player has pressed on before all was there.
    bool m_hasPressedOn = false;
    HandsAtRest m_hands;
    // Since when a player with a single key has held it, if he pressed it here.
    std::optional<double> m_heldSince;
    // Until then no booster could be seen or pressed.
    double m_coveredTime = 0;
    bool m_hasLoaded = false;
    float m_lastCameraElapsedTime = 0;
    float m_loadedCameraElapsedTime = 0;
    RoutineHandle m_loading;
};

} // namespace vantrel
