// Beginning once more where a run costs tokens: on the menu of the run and on its result.
#pragma once

#include "core/Common.h"

namespace engine {
class Label;
}

namespace vantrel {

class GUIButton;
class Sound;

struct TokenRestart {
    static void ShowCost(GUIButton& button, Label& costLabel, Object& freeObject);
    // False if the player hasn't got enough tokens. They are taken only once he rides.
    static bool Pay(const Sound* clickedSound);
};

} // namespace vantrel
