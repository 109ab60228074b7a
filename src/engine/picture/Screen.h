// What the game is shown on: a window, or a picture in memory. Without either it has a size all the same.
#pragma once

#include "engine/object/Event.h"
#include "engine/system/Maths.h"

struct SDL_Window;

namespace engine {

struct Screen {
    static int Width();
    static int Height();
    static float Aspect() { return float(Width()) / float(Height()); }
    // Wider windows have black bars at their sides. LeftBar tells how many pixels the left one is wide.
    static constexpr float WidestAspect = 2.4f;
    static int LeftBar();
    // Dots per inch; 0 when the system doesn't know.
    static float Dpi();

    // Remembered for the next time.
    static bool IsFullScreen();
    static void SetFullScreen(bool isFull);
    static inline StaticEvent<bool> FullScreenChanged;

    // False in a run that draws nothing at all.
    static bool IsDrawn();
    static SDL_Window* Handle();
    // For tests of pictures: the next games draw into memory.
    static void DrawWithoutWindow(bool draw);
};

} // namespace engine
