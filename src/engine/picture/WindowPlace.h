// Where the window stands while it neither fills the screen nor hides: it opens there again. For the window itself.
#pragma once

#include <SDL_video.h>

namespace engine {

struct WindowPlace {
    int x = SDL_WINDOWPOS_CENTERED;
    int y = SDL_WINDOWPOS_CENTERED;
    int width = 0;
    int height = 0;
    bool isMaximized = false;

    // As it was left, if that is still on a screen. The first time it leaves a fifth of the screen free.
    static WindowPlace Find();

    bool operator==(const WindowPlace&) const = default;
};

// Remembers where the window has come to rest: on their way windows have sizes that nobody chose.
class WindowPlaceKeeper {
public:
    // In every frame.
    void Look(SDL_Window* window);

private:
    WindowPlace m_place;
    double m_since = 0;
    bool m_isKept = false;
};

} // namespace engine
