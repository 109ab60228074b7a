// A game that draws for real, into memory.
#pragma once

#include "engine/picture/Screen.h"

#include "tests/TestGame.h"

#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/lsan_interface.h>
#endif

class DrawnGame : public TestGame {
protected:
    // Graphics drivers keep a little memory when they are unloaded, which is not ours to find.
    DrawnGame()
    {
#if defined(__SANITIZE_ADDRESS__)
        __lsan_disable();
#endif
        engine::Game::End();
        engine::Screen::DrawWithoutWindow(true);
        engine::Game::Begin();
    }
    ~DrawnGame() override
    {
        engine::Screen::DrawWithoutWindow(false);
        engine::Game::End();
        engine::Game::Begin();
#if defined(__SANITIZE_ADDRESS__)
        __lsan_enable();
#endif
    }
};
