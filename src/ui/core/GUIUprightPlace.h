// In windows that are higher than wide the canvas is wide for its height, and what is made for 16:9 small in it: there
// its object is so much larger, with all that hangs below it, and so far from where it or its anchors stand.
#pragma once

#include "core/Common.h"
#include "engine/gui/Widget.h"

namespace vantrel {

class GUIUprightPlace : public Component {
    COMPONENT(GUIUprightPlace, Component)
public:
    Vec2 shift;
    // Held at an edge of the canvas, it stays as near to the middle as in a window of 9:16 where the canvas is wider.
    bool staysNearMiddle = false;
    // In wide windows that are as narrow as 4:3.
    Vec2 narrowShift;
    float scale = 1;
    // Of its widget, without making larger what stands on it; 0 0 leaves it as it is.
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
