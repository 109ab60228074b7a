// What lies over the run.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_Game : public GUIScreen {
    COMPONENT(GUIScreen_Game, GUIScreen)
public:
    bool OnBack() override;
};

} // namespace vantrel
