#include "engine/object/App.h"
#include "engine/object/Game.h"
#include "engine/system/Log.h"
#include "platform/DesktopTimer.h"

#include <SDL_messagebox.h>
#include <string>
#include <string_view>
#include <unistd.h>

static std::string s_lastError;

int main(int argumentCount, char** arguments)
{
    // The desktop's timer starts the game in this way, to show notices while nobody plays.
    if (argumentCount == 3 && std::string_view(arguments[1]) == "--notices")
        return platform::DesktopTimer::ShowNotices(arguments[2]);
    engine::Log::AddListener([](engine::Severity severity, std::string_view line) {
        if (severity == engine::Severity::Error)
            s_lastError = line;
    });
    int status = engine::Game::Play(argumentCount, arguments);
    // A player who has started it from a menu reads no terminal.
    if (status == 1 && !engine::App::IsHeadless() && !isatty(STDERR_FILENO) &&
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Vantrel", s_lastError.c_str(), nullptr) != 0)
        // To show a box SDL needs a program on some desktops, which may be missing.
        platform::DesktopTimer::ShowNotice("Vantrel", s_lastError);
    return status;
}
