// Small parts that do one thing each to the widget that they are put on.
#pragma once

#include "core/Common.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Pictures.h"
#include "engine/tween/Tween.h"

#include <climits>

namespace engine {
class Label;
}

namespace vantrel {

// Mirrored while the picture of the world is. On the root of a piece it brings all of it to the other side; what must
// stay readable there has one of its own, and so is mirrored twice.
class GUIMirrorFlip : public Component {
    COMPONENT(GUIMirrorFlip, Component)
public:
    // The x about which it is mirrored. A block of several widgets, which has no widget of its own, so stays in its
    // place.
    float middle = 0;

    void UpdateFlip(bool isFlipped);

protected:
    void OnEnabled() override;

private:
    Ref<Widget> m_widget;
    bool m_isFlipped = false;
};

// The widget's opacity for the "_Alpha" of the material on the same object, and of all who share it.
class GUICopyWidgetAlpha : public Component {
    COMPONENT(GUICopyWidgetAlpha, Component)
public:
    static constexpr int FrameOrder = Widget::FrameOrder + 1;

    Ref<Widget> widget;

protected:
    void OnCreated() override;
    void OnEnabled() override { m_lastAlpha = -1; }
    void OnLateFrame() override;

private:
    Ref<Material> m_material;
    float m_lastAlpha = -1;
};

// Scales its object to be as much wider than high as the widget is.
class GUICopyWidgetAspect : public Component {
    COMPONENT(GUICopyWidgetAspect, Component)
public:
    static constexpr int FrameOrder = Widget::FrameOrder + 1;

    Ref<Widget> widget;

protected:
    void OnEnabled() override { m_lastAspect = -1; }
    void OnLateFrame() override;

private:
    float m_lastAspect = -1;
};

// The camera on the same object draws into this rectangle.
class GUIViewport : public Widget {
    COMPONENT(GUIViewport, Widget)
protected:
    void OnLateFrame() override;
};

// Lets the texture run through its widget.
class GUIUVScroller : public Component {
    COMPONENT(GUIUVScroller, Component)
public:
    // Whole textures a second.
    Vec2 speed{1, 0};
    bool useRealTime = true;
    bool wrap = true;

protected:
    void OnEnabled() override { m_texture = GetComponent<TextureWidget>(); }
    void OnFrame() override;

private:
    Ref<TextureWidget> m_texture;
};

// "New", until it has been seen.
class GUINewSticker : public Component {
    COMPONENT(GUINewSticker, Component)
public:
    Ref<Transform> pivot;

    bool IsShowing() const { return m_isShowing; }
    void SetShowing(bool showing);
    void Hide();

private:
    void FinishHiding();

    bool m_isShowing = false;
    Tween m_tween;
};

// How many there are. It is only there when there are any.
class GUINotificationIndicator : public Component {
    COMPONENT(GUINotificationIndicator, Component)
public:
    Ref<Label> label;

    int Count() const { return m_count; }
    void SetCount(int count);

private:
    // No real count, so that even a first 0 is a change, and hides it.
    int m_count = INT_MIN;
};

class GUIVersionLabel : public Component {
    COMPONENT(GUIVersionLabel, Component)
public:
    Ref<Label> label;
    std::string text = "VERSION";

protected:
    void OnEnabled() override;
};

class GUIFPSLabel : public Component {
    COMPONENT(GUIFPSLabel, Component)
public:
    Ref<Label> label;

protected:
    void OnLateFrame() override;
};

// An address for each language: {0} is its code.
class GUILinkLabel : public Component {
    COMPONENT(GUILinkLabel, Component)
public:
    Ref<Label> label;
    std::string url;

protected:
    void OnEnabled() override;
};

// A shadow: shows the same picture as the sprite that throws it.
class GUIIconShadow : public Component {
    COMPONENT(GUIIconShadow, Component)
public:
    Ref<Sprite> parentSprite;

protected:
    void OnCreated() override { m_sprite = GetComponent<Sprite>(); }
    void OnFrame() override;

private:
    Ref<Sprite> m_sprite;
};

// Lies behind a text, and is as wide as that turns out in each language.
class GUITextPlate : public Component {
    COMPONENT(GUITextPlate, Component)
public:
    static constexpr int FrameOrder = Widget::FrameOrder - 1;

    Needed<Label> label;
    int padding = 80;

    std::string FindFault() const override { return GetComponent<Widget>() ? "" : "expected a widget beside it"; }

protected:
    void OnLateFrame() override;
};

// Shows how it is done with what the player holds.
class GUIDeviceHint : public Component {
    COMPONENT(GUIDeviceHint, Component)
public:
    Ref<Object> touch, keys, pad;
    // For pads with signs on their buttons. Without it they get what other pads get.
    Ref<Object> signPad;

protected:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;
};

// One thing while keys and pads have chosen the widget, another one otherwise.
class GUISelectedToggle : public Component, public TouchReceiver {
    COMPONENT(GUISelectedToggle, Component)
public:
    Ref<Object> defaultObject;
    Ref<Object> selectedObject;

    void OnSelect(bool isSelected) override;

protected:
    void OnCreated() override { OnSelect(false); }
};

} // namespace vantrel
