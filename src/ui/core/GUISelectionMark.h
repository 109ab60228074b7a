// Shows what keys and pads have selected: a frame on a sprite of its own that glides from one button to the next.
#pragma once

#include "core/Common.h"
#include "engine/gui/Pictures.h"

namespace vantrel {

class GUISelectionMark : public Component {
    COMPONENT(GUISelectionMark, Component)
public:
    static constexpr int FrameOrder = Widget::FrameOrder + 1;

    // Around the button. It breathes a little.
    float margin = 12;
    float breath = 7;
    float glideDuration = 0.16f;

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void Surround(Rect place);

    Ref<Sprite> m_sprite;
    Ref<Object> m_selected;
    // The one before, while the frame fades.
    Ref<Object> m_lastSelected;
    Rect m_from;
    Rect m_place;
    float m_time = 0;
};

} // namespace vantrel
