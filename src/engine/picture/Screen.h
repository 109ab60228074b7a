// What the game is shown on: a window, or a picture in memory. Without either it has a size all the same.
#pragma once

#include "engine/system/Maths.h"

struct SDL_Window;

namespace engine {

struct Screen {
    static int Width();
    static int Height();
    static float Aspect() { return float(Width()) / float(Height()); }
    // Dots per inch; 0 when the system doesn't know.
    static float Dpi();

    // False in a run that draws nothing at all.
    static bool IsDrawn();
    static SDL_Window* Handle();
    // For tests of pictures: the next games draw into memory.
    static void DrawWithoutWindow(bool draw);
};

} // namespace engine
