// Seen while the saved games of two computers can't be merged: the one that has begun anew more often is right.
// Everything is covered meanwhile.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_SaveGameConflict : public GUIScreen {
    COMPONENT(GUIScreen_SaveGameConflict, GUIScreen)
public:
    // Seconds from its opening on, so that one can read what happens.
    float delayBeforeResolve = 2;
    std::string infoLabelTerm = "UPDATING_SAVE_GAME";
    float infoLabelShowDuration = 3;

    static bool ShouldShow();
    bool OnBack() override { return false; }

protected:
    void OnOpening() override;
    void OnUpdate() override;

private:
    bool m_hasFadedOut = false;
    bool m_hasLoadedNewSaveGame = false;
};

} // namespace vantrel
