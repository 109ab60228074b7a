#include "engine/object/App.h"

#include "engine/system/Options.h"

namespace engine {

namespace {

Option<bool> s_headless{
    "--headless", "play without a window, a display or a sound card, as fast as the processor can; --seconds ends it"};

struct AppState {
    std::optional<int> exitStatus;
    bool hasFocus = true;
    int targetFrameRate = 0;
    int displayRefresh = 60;
};

PerGame<AppState> s_app;

} // namespace

void App::Quit(int status)
{
    if (!IsQuitting())
        s_app->exitStatus = status;
}

bool App::IsQuitting() { return s_app->exitStatus.has_value(); }
int App::ExitStatus() { return s_app->exitStatus.value_or(0); }

bool App::HasFocus() { return s_app->hasFocus; }

void App::SetFocus(bool focus)
{
    if (std::exchange(s_app->hasFocus, focus) != focus)
        FocusChanged.Raise(focus);
}

bool App::IsHeadless() { return s_headless.IsGiven(); }
void App::SetHeadless() { s_headless.Set(true); }

int App::TargetFrameRate() { return s_app->targetFrameRate; }
void App::SetTargetFrameRate(int framesPerSecond) { s_app->targetFrameRate = framesPerSecond; }
int App::DisplayRefresh() { return s_app->displayRefresh; }
void App::SetDisplayRefresh(int framesPerSecond) { s_app->displayRefresh = framesPerSecond; }

} // namespace engine
