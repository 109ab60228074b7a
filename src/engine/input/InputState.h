// What Input has gathered, for the input room itself.
#pragma once

#include "engine/input/Input.h"
#include "engine/system/PerGame.h"

#include <array>

namespace engine {

struct InputState {
    std::vector<Touch> touches;
    std::vector<Key> keysHeld;
    std::vector<Key> keysWentDown;
    std::vector<int> buttonsHeld;
    std::vector<int> buttonsWentDown;
    std::array<float, 8> sticks{};
    // Whether a pad was pressed last. A player who only nudges the mouse still plays with the pad.
    bool isPadInHand = false;
    // The one with the button that was pressed last, by SDL's number.
    int lastPad = -1;
    bool isSignPad = false;
    Vec2 pointer;
    // Where it was when it last counted as moved: a table that trembles moves nothing.
    Vec2 pointerRest;
    bool pointerMoved = false;
    double lastPointerMove = 0;
    double lastWindowChange = -1;
    bool isPointerHiding = false;
    bool isPointerShown = true;
    float wheel = 0;
};

extern PerGame<InputState> s_input;

} // namespace engine
