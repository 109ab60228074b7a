#include "engine/object/App.h"

#include "engine/object/Frame.h"
#include "engine/system/Options.h"

#include <ctime>

namespace engine {

namespace {

Option<bool> s_headless{
    "--headless", "play without a window, a display or a sound card, as fast as the processor can; --seconds ends it"};

// Since the computer was started.
double SecondsAsleep()
{
    auto secondsBy = [](clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    };
    // Only the first clock goes on while the computer sleeps.
    return secondsBy(CLOCK_BOOTTIME) - secondsBy(CLOCK_MONOTONIC);
}

struct AppState {
    std::optional<int> exitStatus;
    bool hasFocus = true;
    double secondsAsleep = SecondsAsleep();
    int targetFrameRate = 0;
    int displayRefresh = 60;
};

PerGame<AppState> s_app;

void LookForSleep()
{
    if (App::IsHeadless())
        return;
    double before = std::exchange(s_app->secondsAsleep, SecondsAsleep());
    if (s_app->secondsAsleep - before > 1)
        App::Woken.Raise();
}

const FrameJoin s_joinSleep{Stage::Events, 0, LookForSleep};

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
