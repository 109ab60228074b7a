#include "engine/picture/WindowPlace.h"

#include "engine/system/Preferences.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"

#include <sstream>

namespace engine {

static constexpr const char* PlaceKey = "window";
static constexpr const char* MaximizedKey = "window_maximized";

WindowPlace WindowPlace::Find()
{
    WindowPlace place;
    place.isMaximized = Preferences::GetInt(MaximizedKey) == 1;
    SDL_Rect usable{0, 0, 1600, 900};
    std::istringstream kept(Preferences::GetString(PlaceKey));
    if (kept >> place.x >> place.y >> place.width >> place.height && place.width >= 320 && place.height >= 240) {
        SDL_Point middle{place.x + place.width / 2, place.y + place.height / 2};
        for (int i = 0; i < SDL_GetNumVideoDisplays(); i++)
            if (SDL_GetDisplayUsableBounds(i, &usable) == 0 && SDL_PointInRect(&middle, &usable) &&
                place.width <= usable.w && place.height <= usable.h)
                return place;
    }
    SDL_GetDisplayUsableBounds(0, &usable);
    place.x = place.y = SDL_WINDOWPOS_CENTERED;
    place.width = std::min(usable.w, usable.h * 16 / 9) * 4 / 5;
    place.height = place.width * 9 / 16;
    return place;
}

static WindowPlace PlaceOf(SDL_Window* window)
{
    WindowPlace place;
    SDL_GetWindowPosition(window, &place.x, &place.y);
    // SDL tells where the inside of a window begins, but puts a window by its frame.
    int top = 0, left = 0;
    SDL_GetWindowBordersSize(window, &top, &left, nullptr, nullptr);
    place.x -= left;
    place.y -= top;
    SDL_GetWindowSize(window, &place.width, &place.height);
    place.isMaximized = SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED;
    return place;
}

void WindowPlaceKeeper::Look(SDL_Window* window)
{
    constexpr double rest = 0.5;
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN)
        return;
    WindowPlace now = PlaceOf(window);
    if (now != m_place) {
        m_place = now;
        m_since = Time::RealSinceStart();
        m_isKept = false;
    } else if (!m_isKept && Time::RealSinceStart() - m_since > rest) {
        m_isKept = true;
        Preferences::SetInt(MaximizedKey, now.isMaximized);
        if (!now.isMaximized)
            Preferences::SetString(PlaceKey, Concat(now.x, " ", now.y, " ", now.width, " ", now.height));
    }
}

} // namespace engine
