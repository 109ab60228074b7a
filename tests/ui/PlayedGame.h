// The whole game, played by keys and by the mouse.
#pragma once

#include "engine/input/Input.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreenManager.h"

#include "tests/TestGame.h"

#include <filesystem>
#include <functional>

class PlayedGame : public TestGame {
protected:
    static bool RunUntil(const std::function<bool()>& condition, float seconds = 20)
    {
        for (int frame = 0; frame < int(seconds * 60) && !condition(); frame++)
            RunFrames();
        return condition();
    }
    // Whether this screen is on top, and ready for presses.
    template <class T>
    static bool IsOn()
    {
        using Screens = vantrel::GUIScreenManager;
        return Screens::CurrentScreen() && !Screens::IsBlocked() &&
               Screens::CurrentScreen() == vantrel::GUIScreen::Get<T>();
    }
    static void Press(engine::Key key, int frames = 2)
    {
        engine::Input::PressKey(key, true);
        RunFrames(frames);
        engine::Input::PressKey(key, false);
        RunFrames(2);
    }
    static void Tap(const engine::Component* button)
    {
        engine::Input::BeginTouch(engine::Touch::Mouse, vantrel::GUIButton::GetCenter(button->GetObject()));
        RunFrames(2);
        engine::Input::EndTouch(engine::Touch::Mouse);
        RunFrames(2);
    }
    static void Tap(const engine::Component& button) { Tap(&button); }

    // Copies the data folder as it would be left if the power failed now.
    static void Keep()
    {
        std::error_code error;
        int tries = 0;
        // Other threads may be writing just now, and their temporary files are renamed before they are copied.
        do {
            std::filesystem::remove_all(Kept());
            std::filesystem::copy(Folder(), Kept(), std::filesystem::copy_options::recursive, error);
        } while (error && ++tries < 10);
        ASSERT_FALSE(error) << error.message();
    }
    static std::string Kept() { return Folder() + ".kept"; }
};
