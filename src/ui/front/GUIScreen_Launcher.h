// The first screen: something passes by, then it reads what the player has reached and lets the missions go on from
// there.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class LauncherScene;

class GUIScreen_Launcher : public GUIScreen {
    COMPONENT(GUIScreen_Launcher, GUIScreen)
public:
    // Switched on for as long as it passes.
    Ref<LauncherScene> scene;
    // Stands over the scene, and goes this many seconds after that has begun.
    Ref<Object> logo;
    float logoDisableTime = 1.8f;

    // Whether to begin on the title, as if the player knew it all: without what passes by, first questions and pages.
    // For tests and scripted riders; --at-title says it for a whole game.
    static bool BeginsAtTitle();
    static void SetBeginsAtTitle(bool atTitle);

    bool ShouldLookAtUICamera() const override { return true; }
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnCreated() override;
    void OnOpening() override;

private:
    Routine Start();
    Routine LoadGame();
    void HideLogo();
};

} // namespace vantrel
