// What the player's hands do: keys, mouse, fingers, pads. Positions are in pixels from the lower left of the window.
#pragma once

#include "engine/object/Event.h"
#include "engine/system/Maths.h"

#include <string>
#include <vector>

namespace engine {

// By their place on the keyboard. The numbers are SDL's, so any other key can be cast to this too.
enum class Key : int {
    Return = 40,
    Escape = 41,
    Backspace = 42,
    Tab = 43,
    Space = 44,
    F11 = 68,
    Home = 74,
    Delete = 76,
    End = 77,
    Right = 79,
    Left = 80,
    Down = 81,
    Up = 82,
    LeftAlt = 226,
    RightAlt = 230,
};

// A finger on the screen, or the mouse while its button is held. One that ends is still listed in that frame.
struct Touch {
    static constexpr int Mouse = 0;

    int id;
    Vec2 position;
    Vec2 start;
    Vec2 delta;
    bool hasBegun = true;
    bool hasEnded = false;
    // It began on a widget and belongs to that until it ends.
    bool isTaken = false;
};

class Input {
public:
    static const std::vector<Touch>& Touches();
    // The interface takes a touch that began on one of its widgets.
    static void Take(int touchId);
    // A text field takes a key that was typed into it: no action sees it.
    static void Take(Key key);
    // Where the mouse is, pressed or not.
    static Vec2 PointerPosition();
    // A mouse pointer that hides is only seen for a moment after it was moved.
    static void SetPointerHiding(bool hiding);
    static bool IsPointerShown();
    // Notches since the last frame; away from the player is positive.
    static float Wheel();
    static bool IsHeld(Key key);
    static bool WentDown(Key key);

    // For text fields: what was typed, and keys that edit, repeated as the system does.
    static inline StaticEvent<const std::string&> TextTyped;
    static inline StaticEvent<Key> KeyTyped;
    // Where it is written, in pixels from the lower left: that place stays free when the system brings a keyboard of
    // its own.
    static void BeginText(const Rect& area);
    static void EndText();

    // What hands do is told by these, for the window's events as for tests and scripted players. It takes effect at
    // once; a press and its release in one frame still count as a press.
    static void PressKey(Key key, bool down, bool repeated = false);
    static void TypeText(const std::string& text);
    static void MovePointer(Vec2 position);
    // The window has moved or changed its size. In the next moments the pointer may be elsewhere in it, though no hand
    // has moved the mouse.
    static void NoteWindowChange();
    static void BeginTouch(int id, Vec2 position);
    static void MoveTouch(int id, Vec2 position);
    static void EndTouch(int id);
    static void TurnWheel(float notches);
    // By SDL's numbers of game controllers.
    static void PressPadButton(int button, bool down);
    // Whether the pad that is pressed next has signs on its buttons.
    static void SetSignPad(bool isSignPad);
    static void MovePadAxis(int axis, float value);
    // Unplugged, or its battery is empty.
    static void LosePad();
    static inline StaticEvent<> PadLost;
};

} // namespace engine
