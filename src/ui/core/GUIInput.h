// From the player's hands to the interface.
#pragma once

#include "core/MomentumScalar.h"
#include "engine/gui/Interface.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIButton;

// What keys and pads do, by the numbers of the actions in content/input/Controls.asset.
struct Actions {
    static constexpr int Submit = 0;
    static constexpr int Back = 1;
    static constexpr int Pause = 2;
    static constexpr int Left = 3;
    static constexpr int Down = 4;
    static constexpr int Up = 5;
    static constexpr int Right = 6;
    // Takes a photo, or uses a powerup in versus matches.
    static constexpr int Special = 7;
    static constexpr int HorizontalAxis = 8;
    static constexpr int VerticalAxis = 9;
    static constexpr int Jump = 10;
    // The key that jumps, on screens that take it for Submit.
    static constexpr int JumpKey = 11;
};

class GUICustomInput : public Component {
    COMPONENT(GUICustomInput, Component)
public:
    static Vec2 Direction() { return *m_direction; }
    static bool IsJumpPressed();
    // Whether the player has just pressed something to go on, where the game waits for that. A press that answers a
    // selected button doesn't count.
    static bool IsPressingOn();
    // Real seconds without any press before the present or last one. A player who hammers still means the screen on
    // which he began, not one that has come up since.
    static double RestBeforePress();
    static double RestSincePress();
    // What keys and pads have selected, or null. The mouse can also select what can only be dragged, from which no
    // arrow would lead away: that doesn't count.
    static Object* Selected();
    // What a frame shows the player as selected: by keys and pads all of it, by mouse and touch nothing.
    static Object* Framed();
    // Holds down and lets go what is selected, as this action goes down and up.
    static void PressSelected(int action);
    // Whether screens show buttons that lead back: for mouse and touch, and for a player who has one key only. Others
    // have a key for that.
    static bool NeedsBackButtons();
    static inline StaticEvent<> BackButtonsNeeded;

protected:
    void OnCreated() override;

private:
    void OnCustomInput();
    static void CheckButtonNavigationDirection(IGUINavigatable& target, int action, GUINavigationDir navigationDir);

    static inline PerGame<Vec2> m_direction;
};

// Marks the button that answers a screen. The first key after mouse or touch presses it. On screens without one that
// key only shows which button is selected.
class GUIMainAnswer : public Component {
    COMPONENT(GUIMainAnswer, Component)
};

// An area on which fingers drag, pinch and twist, with all the momentum that they leave behind.
class GUITouchInteraction : public Component, public TouchReceiver {
    COMPONENT(GUITouchInteraction, Component)
public:
    struct DragSettings {
        RECORD(DragSettings)
        std::string name;
        MomentumScalar dragX, dragY;
        float dragSensitivityX = 1;
        float dragSensitivityY = 1;
        bool allowMultipleTouches = false;
    };

    // Touches count only while the area itself is pressed.
    bool requireOnPress = true;
    std::vector<DragSettings> dragSettings;
    bool allowMultiDrag = true;
    MomentumScalar multiDragX, multiDragY;
    float multiDragSensitivityX = 1;
    float multiDragSensitivityY = 1;
    bool allowZoom = true;
    MomentumScalar zoom;
    float zoomSensitivity = 1;
    bool allowRotate = false;
    MomentumScalar rotate;

    Event<bool> Pressed;

    DragSettings& CurrentDragSettings() { return dragSettings[m_currentDragSettings]; }
    MomentumScalar& DragX() { return CurrentDragSettings().dragX; }
    MomentumScalar& DragY() { return CurrentDragSettings().dragY; }
    bool IsPressed() const { return m_isPressed; }
    void SetPressed(bool pressed);
    bool IsHeld() const { return m_isPressed && m_isTouchDataStable; }
    Vec2 LastTouchCenter() const { return m_lastTouchCenter; }

    void Reset();
    void ApplyDragSettings(std::string_view name);
    void ResetDrag(float xVal, float yVal);
    void ResetMultiTouchState();

    void OnPress(bool pressed) override;
    void OnWheel(float notches) override;

    std::string FindFault() const override;

protected:
    void OnCreated() override { Reset(); }
    void OnFrame() override;
    // What is switched off while pressed misses the release.
    void OnDisabled() override { SetPressed(false); }

private:
    void GatherTouches();
    void FollowTouches(Vec2 center);
    void FollowZoom(Vec2 center);
    void FollowRotation(Vec2 center);
    void UpdateScalars();

    bool m_isPressed = false;
    // False while fingers land and lift, as their middle jumps then: nothing is dragged in these frames.
    bool m_isTouchDataStable = false;
    std::vector<Vec2> m_touches;
    Vec2 m_lastTouchCenter;
    float m_lastTouchCenterDist = 0;
    // From their middle to each of them, while there are several.
    std::vector<Vec2> m_lastArms;
    size_t m_currentDragSettings = 0;
};

// Presses end here, and keys choose nothing that lies behind.
class GUICatcher : public Component, public TouchReceiver {
    COMPONENT(GUICatcher, Component)
public:
    bool AcceptsSelection() override { return false; }
    // Whether any catcher lies over the object. Catchers are taken to be as large as the canvas.
    static bool IsOver(const Object& object);

protected:
    void OnEnabled() override { s_instances->push_back(this); }
    void OnDisabled() override { std::erase(*s_instances, this); }

private:
    static inline PerGame<std::vector<GUICatcher*>> s_instances;
};

// The name beside a button, or whatever else belongs to it: a press here is one of the button.
class GUIButtonArea : public Component, public TouchReceiver {
    COMPONENT(GUIButtonArea, Component)
public:
    Needed<GUIButton> button;

    void OnPress(bool pressed) override;
    void OnDragOut() override;
    void OnHover(bool isOver) override;
    bool AcceptsSelection() override { return false; }
};

// Hands presses and drags on as events.
class GUIDragProxy : public Component, public TouchReceiver {
    COMPONENT(GUIDragProxy, Component)
public:
    Event<bool> Pressed;
    Event<Vec2> Dragged;

    void OnPress(bool pressed) override { Pressed.Raise(pressed); }
    void OnDrag(Vec2 delta) override { Dragged.Raise(delta); }
};

} // namespace vantrel
