#include "engine/object/Game.h"

#include "engine/content/Content.h"
#include "engine/content/Describe.h"
#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Life.h"
#include "engine/object/Routines.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"

#include <algorithm>
#include <chrono>
#include <dlfcn.h>
#include <thread>
#include <unistd.h>

namespace engine {

namespace {

Option<double> s_seconds{"--seconds", "N", "quit after N seconds of the game's own time"};
Option<std::string> s_data{"--data", "DIR", "keep saves and preferences in DIR instead of the player's own folder"};
Option<int> s_seed{"--seed", "N", "the same N gives the same random choices each time"};
Option<std::string> s_scene{"--scene", "ADDRESS",
                            "begin with this template, like demo/HeroMoves, instead of scenes/Start"};
Option<std::string> s_show{
    "--show", "ADDRESS",
    "open one template, piece of slope or screen on its own; drag to turn it, unless it is a screen"};
Option<std::string> s_describe{"--describe", "[CLASS]", "list what content can set in a class, or all classes by room"};
Option<bool> s_atPace{"--at-pace", "with --headless: no faster than with a window, as games in one match need"};
Option<bool> s_checkContent{"--check-content", "read every file under content/, report what is wrong, and quit"};

constexpr double HeadlessFrame = 1.0 / 60;

const FrameJoin s_preferences{Stage::End, 0, Preferences::SaveWhenDue};

struct Service {
    int order;
    void (*begin)();
    void (*end)();
};

std::vector<Service>& Services()
{
    static std::vector<Service> services;
    return services;
}

size_t s_begun;

std::string PlayersFolder()
{
    auto variable = [](const char* name) { return std::string(std::getenv(name) ? std::getenv(name) : ""); };
    std::string share = variable("XDG_DATA_HOME");
    if (!share.starts_with('/'))
        share = variable("HOME") + "/.local/share";
    return share + "/vantrel";
}

// Waits where the display doesn't hold the game back by itself.
void KeepPace(std::chrono::steady_clock::time_point frameStart)
{
    int rate = App::TargetFrameRate() > 0 ? App::TargetFrameRate() : App::DisplayRefresh();
    // Where little moves, and the player is in another window.
    constexpr int unwatched = 10;
    if (rate == App::CalmFrameRate && !App::HasFocus())
        rate = unwatched;
    std::this_thread::sleep_until(frameStart + std::chrono::duration<double>(0.98 / std::max(rate, 1)));
}

void PlayOn()
{
    double end = s_seconds.IsGiven() ? Time::UnscaledNow() + s_seconds.Get() : double(Infinity);
    // One more frame after Quit, for all that waits for the last one: a picture of the end is saved then.
    for (bool isLast = false; !isLast;) {
        isLast = App::IsQuitting();
        auto frameStart = std::chrono::steady_clock::now();
        if (App::IsHeadless())
            Time::AdvanceManualClock(HeadlessFrame);
        Frame::Run();
        // Counted without the time scale, or a paused game would never leave.
        if (Time::UnscaledNow() >= end)
            App::Quit();
        if (!App::IsHeadless() || s_atPace.IsGiven())
            KeepPace(frameStart);
    }
}

// When the display goes away, its library calls this and ends the program. What the player has won is kept, and nothing
// is taken apart, as other threads still play.
int OnDisplayLost(void*)
{
    App::Quitting.Raise();
    Preferences::Save();
    Game::Leaving.Raise();
    std::fflush(nullptr);
    _exit(1);
}

// Only X11 does so. Where the window is shown by it, its library has been loaded by now.
void WatchDisplay()
{
    using Handler = int (*)(void* display);
    void* library = dlopen("libX11.so.6", RTLD_NOW | RTLD_NOLOAD);
    void* setHandler = library ? dlsym(library, "XSetIOErrorHandler") : nullptr;
    if (setHandler)
        reinterpret_cast<Handler (*)(Handler)>(setHandler)(OnDisplayLost);
}

} // namespace

GameService::GameService(int order, void (*begin)(), void (*end)())
{
    auto& services = Services();
    auto after = std::find_if(services.begin(), services.end(), [&](const Service& one) { return one.order > order; });
    services.insert(after, {order, begin, end});
}

void Game::Begin()
{
    ResetWithGame::ResetAll();
    Time::BeginGame();
    if (App::IsHeadless())
        Time::UseManualClock(Time::WallClock());
    if (s_seed.IsGiven())
        Random::Seed(uint32_t(s_seed.Get()));
    else
        Random::SeedFromSystem();
    for (s_begun = 0; s_begun < Services().size(); s_begun++)
        Services()[s_begun].begin();
}

std::string Game::Shown() { return s_show.Get(); }

void Game::End()
{
    App::Quitting.Raise();
    Leaving.Raise();
    Routines::EndGame();
    Life::EndGame();
    Preferences::Save();
    Content::EndGame();
    while (s_begun > 0)
        Services()[--s_begun].end();
    ResetWithGame::ResetAll();
}

int Game::Play(int argumentCount, char** arguments)
{
    if (auto status = Options::Read(argumentCount, arguments))
        return *status;
    if (s_describe.IsGiven())
        return Describe(s_describe.Get()) ? 0 : 2;
    if (s_checkContent.IsGiven())
        App::SetHeadless();
    if (!Files::UseDataFolder(s_data.Get(PlayersFolder())))
        return 1;
    int status = 0;
    try {
        Begin();
        WatchDisplay();
        if (s_checkContent.IsGiven()) {
            int complaints = Content::CheckAll();
            Log::Info("Read all of content/: ", complaints, complaints == 1 ? " complaint" : " complaints");
            App::Quit(complaints > 0);
        } else if (Object* scene =
                       Content::Load<Object>(s_show.IsGiven() ? "demo/Show" : s_scene.Get("scenes/Start"))) {
            Instantiate(scene);
        } else {
            App::Quit(1);
        }
        PlayOn();
        status = App::ExitStatus();
    } catch (const std::exception& error) {
        Log::Error(error.what());
        status = 1;
    }
    End();
    return status;
}

void LogException(const char* where, std::exception_ptr exception)
{
    try {
        std::rethrow_exception(exception);
    } catch (const std::exception& error) {
        Log::Error("In ", where, ": ", error.what());
    } catch (...) {
        Log::Error("In ", where, ": an exception of an unknown kind");
    }
}

void ThrowNullReference(const char* where) { throw std::logic_error(Concat("a reference is null: ", where)); }

} // namespace engine
