// Where the game returns to whenever the world has loaded. It shows nothing itself and decides what comes next.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_TitleLoad : public GUIScreen {
    COMPONENT(GUIScreen_TitleLoad, GUIScreen)
public:
    // In the save game: how many stars there were when the credits were last shown.
    static constexpr const char* CreditsShownForStarsKey = "credits_shown_for_stars";

    // Seconds of the world alone before pages or questions come.
    float tutorialShowDelay = 3;

    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // The very first ride begins from here. The hero needs as much time to step onto his board as from the title.
    float ClosingDuration(const GUIScreen* next) const override;
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;

private:
    bool CanChoose() const;
    // False when the screen that it has opened needs the cover to stay.
    bool ChooseNext();
    static bool ShouldShowCredits();
    void BeginAutomatically();

    float m_transitionTimer = 0;
    // The ride was chosen in the hut, whose picture has just gone: it begins once the world is uncovered.
    bool m_beginsAfterFadeIn = false;
};

} // namespace vantrel
