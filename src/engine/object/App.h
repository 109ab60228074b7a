// The program as a whole: what the window and the command line tell it.
#pragma once

#include "engine/object/Event.h"

namespace engine {

struct App {
    static inline StaticEvent<bool> FocusChanged;
    // The computer has slept, and the player may not be back yet. Never raised without a window.
    static inline StaticEvent<> Woken;
    // The game is about to leave; everything still stands.
    static inline StaticEvent<> Quitting;

    // Leaves after the next frame.
    static void Quit(int status = 0);
    static bool IsQuitting();
    static int ExitStatus();

    // True as well where nothing tells of focus.
    static bool HasFocus();
    static void SetFocus(bool focus);

    static bool IsHeadless();
    // For tests, before the game begins.
    static void SetHeadless();

    // Frames a second that the game asks for; 0 follows the display.
    static int TargetFrameRate();
    // For screens where little moves, like a menu. They get still fewer while the player is in another window.
    static constexpr int CalmFrameRate = 30;
    static void SetTargetFrameRate(int framesPerSecond);
    static int DisplayRefresh();
    static void SetDisplayRefresh(int framesPerSecond);
};

} // namespace engine
