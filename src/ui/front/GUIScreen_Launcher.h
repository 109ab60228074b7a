// The first screen: reads what the player has reached, and lets the missions go on from there.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_Launcher : public GUIScreen {
    COMPONENT(GUIScreen_Launcher, GUIScreen)
public:
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnOpened() override;

private:
    Routine LoadGame();
};

} // namespace vantrel
