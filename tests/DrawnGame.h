// A game that draws for real, into memory.
#pragma once

#include "engine/picture/Screen.h"

#include "tests/TestGame.h"

#if defined(__SANITIZE_ADDRESS__)
#include <dlfcn.h>
#include <link.h>
#include <sanitizer/lsan_interface.h>
#include <vector>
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
#if defined(__SANITIZE_ADDRESS__)
        KeepDriversLoaded();
#endif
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

#if defined(__SANITIZE_ADDRESS__)
private:
    // The search for leaks also looks where libraries had memory for each thread, and crashes when one has gone.
    static void KeepDriversLoaded()
    {
        std::vector<std::string> names;
        dl_iterate_phdr(
            [](dl_phdr_info* library, size_t, void* all) {
                static_cast<std::vector<std::string>*>(all)->push_back(library->dlpi_name);
                return 0;
            },
            &names);
        for (const std::string& name : names)
            if (!name.empty())
                dlopen(name.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
    }
#endif
};
