// What the player wants, by the number of the action, whatever he does it with. content/input/Controls.asset tells
// which keys, buttons and touches do what.
#pragma once

#include "engine/object/Asset.h"
#include "engine/object/Event.h"
#include "engine/system/Maths.h"

#include <string>
#include <vector>

namespace engine {

// Touch is also the mouse. Controller is also the arrow keys.
enum class ControlScheme { Touch, Controller };

class Controls {
public:
    static bool IsHeld(int action);
    static bool WentDown(int action);
    static bool WentUp(int action);
    // When it went down, and then again and again while it is held.
    static bool IsRepeating(int action);
    // -1..1
    static float Axis(int axis);

    static ControlScheme Scheme();
    static void SetScheme(ControlScheme scheme);
    static inline StaticEvent<ControlScheme> SchemeChanged;
};

struct ActionSources {
    RECORD(ActionSources)

    int action = 0;
    // As the system calls them: Return, Left, A.
    std::vector<std::string> keys;
    // a, b, x, y, start, back, leftshoulder, dpup...
    std::vector<std::string> buttons;
    // -leftx is the left stick pushed to the left, +lefty the same one pushed down.
    std::vector<std::string> sticks;
    // The mouse or a finger held where no widget is.
    bool emptySpace = false;
};

struct AxisSources {
    RECORD(AxisSources)

    int axis = 0;
    // leftx, lefty, rightx...
    std::vector<std::string> sticks;
    std::vector<std::string> negativeKeys;
    std::vector<std::string> positiveKeys;
    std::vector<std::string> negativeButtons;
    std::vector<std::string> positiveButtons;
};

class ControlMap : public Asset {
    ASSET(ControlMap, Asset)
public:
    std::vector<ActionSources> actions;
    std::vector<AxisSources> axes;
    float stickDeadZone = 0.2f;
    // Seconds of real time.
    float repeatDelay = 0.45f;
    float repeatInterval = 0.12f;

    std::string FindFault() const override;
};

} // namespace engine
