// What lies over the run.
#pragma once

#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_Game : public GUIScreen {
    COMPONENT(GUIScreen_Game, GUIScreen)
public:
    bool OnBack() override;
    // A new body stands elsewhere than the one before: the view eases over.
    void AddPlayerChangeOffset(Vec3 offset) { m_playerChangeOffset -= offset; }

private:
    Vec3 m_playerChangeOffset;
};

} // namespace vantrel
