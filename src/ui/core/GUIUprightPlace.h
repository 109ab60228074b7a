// In windows that are higher than wide the canvas keeps much of its width, and what is made for 16:9 gets small. There
// its object is this much larger, with all that hangs below it, and this far from where it or its anchors stand.
#pragma once

#include "core/Common.h"
#include "engine/gui/Widget.h"

namespace vantrel {

class GUIUprightPlace : public Component {
    COMPONENT(GUIUprightPlace, Component)
public:
    Vec2 shift;
    // For a widget that is held at an edge of the canvas: in upright windows wider than 9:16 it stays as near to the
    // middle as at 9:16, rather than going out with the edge.
    bool staysNearMiddle = false;
    // The shift in wide windows that are as narrow as 4:3.
    Vec2 narrowShift;
    float scale = 1;
    // The size of its widget, or of its panel's view. What stands on it isn't made larger by that. 0 0 leaves it as it
    // is.
    Vec2 size;

protected:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;

private:
    Vec2 UprightShift() const;
    void SetShift(Vec2 wanted);
    void SetScale(float wanted);

    Vec2 m_shift;
    Vec2 m_ownSize;
};

} // namespace vantrel
