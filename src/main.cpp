#include "engine/object/Game.h"
#include "platform/DesktopTimer.h"

#include <string_view>

int main(int argumentCount, char** arguments)
{
    // So the desktop's timer calls it.
    if (argumentCount == 3 && std::string_view(arguments[1]) == "--notices")
        return platform::DesktopTimer::ShowNotices(arguments[2]);
    return engine::Game::Play(argumentCount, arguments);
}
