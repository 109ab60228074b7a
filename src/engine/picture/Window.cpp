#include "engine/picture/Window.h"

#include "engine/content/Content.h"
#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/SavedPictures.h"
#include "engine/picture/Screen.h"
#include "engine/picture/ScreenBuffers.h"
#include "engine/picture/Texture.h"
#include "engine/picture/WindowPlace.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"

#include <SDL.h>
#include <epoxy/gl.h>

namespace engine {

namespace {

Option<std::string> s_size{"--size", "WxH", "the size of the window or picture, this time only, like 1280x720"};

bool s_drawsWithoutWindow;
SDL_Window* s_window;
SDL_GLContext s_context;
int s_width = 1280;
int s_height = 720;
int s_leftBar;
// A result may take twice as long to draw as its ride, and where little moves a card has time for better pictures.
PictureQuality s_rideQuality, s_resultQuality, s_calmQuality;
PictureQuality* s_quality = &s_rideQuality;
ScreenBuffers s_buffers;
CoarseWorld s_coarseWorld;
bool s_isWorldDrawn;
WindowPlaceKeeper s_placeKeeper;
double s_frameBegan;
int s_calmPictures;

constexpr const char* FullScreenKey = "full_screen";

void SetSize(int width, int height)
{
    s_width = std::min(width, int(float(height) * Screen::WidestAspect));
    s_height = height;
    s_leftBar = (width - s_width) / 2;
}

void ReadSize()
{
    std::string size = s_size.Get("1280x720");
    auto parts = Split(size, 'x');
    auto width = ParseInteger(parts[0]);
    auto height = ParseInteger(parts.back());
    if (parts.size() != 2 || !width || !height || *width < 16 || *height < 16 || *width > 8192 || *height > 8192)
        throw std::runtime_error("--size needs two numbers like 1280x720");
    SetSize(int(*width), int(*height));
}

void MeasureWindow()
{
    if (App::IsHeadless())
        return;
    int width, height;
    SDL_GL_GetDrawableSize(s_window, &width, &height);
    SetSize(width, height);
    // The display on which the window stands by now. What SDL calls the window's own mode is the one that it would have
    // on a full screen.
    SDL_DisplayMode mode;
    if (SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(s_window), &mode) == 0 && mode.refresh_rate > 0)
        App::SetDisplayRefresh(mode.refresh_rate);
}

bool IsWindowHidden() { return SDL_GetWindowFlags(s_window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED); }

// In the title bar, the taskbar and wherever the desktop lists its windows.
void ShowIcon()
{
    const Texture* icon = App::IsHeadless() ? nullptr : Content::Load<Texture>("interface/Window.png");
    if (!icon)
        return;
    Image image = icon->ReadPixels(), topDown = image;
    for (int row = 0; row < image.height; row++)
        std::copy_n(image.At(0, image.height - 1 - row), image.width * 4, topDown.At(0, row));
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(topDown.pixels.data(), image.width, image.height, 32,
                                                              image.width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(s_window, surface);
    SDL_FreeSurface(surface);
}

void OpenVideo()
{
    if (App::IsHeadless()) {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        // SDL would turn a signal to end into an event, which nobody reads without a window.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    }
    // The game says itself when the screen has to stay on.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    // Where it finds no display SDL would draw into memory, unseen. That is only for those who ask for it.
    bool isUnseen =
        hasVideo && SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && !std::getenv("SDL_VIDEODRIVER");
    if (!hasVideo || (isUnseen && !App::IsHeadless()))
        throw std::runtime_error("There is no display here to open a window on. ./play --headless plays without one.");
}

WindowPlace FindPlace()
{
    if (App::IsHeadless())
        return {.width = s_width, .height = s_height};
    if (s_size.IsGiven())
        return {.width = s_width + 2 * s_leftBar, .height = s_height};
    return WindowPlace::Find();
}

void MakeWindow()
{
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    // With the usual 16 bits what lies close together flickers.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    WindowPlace place = FindPlace();
    unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    flags |= place.isMaximized ? SDL_WINDOW_MAXIMIZED : 0;
    flags |= !App::IsHeadless() && Screen::IsFullScreen() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0;
    s_window = SDL_CreateWindow("Vantrel", place.x, place.y, place.width, place.height, flags);
    s_context = s_window ? SDL_GL_CreateContext(s_window) : nullptr;
    if (!s_context)
        throw std::runtime_error(Concat(
            "The graphics card or its driver has no OpenGL ES 3. LIBGL_ALWAYS_SOFTWARE=1 ./play draws without it.\n",
            SDL_GetError()));
    SDL_GL_SetSwapInterval(1);
    // Some desktops take few frames from a covered window, and waiting for them would hold back a match. Without that
    // wait the game keeps its pace by itself.
    App::FocusChanged.Add([](bool hasFocus) { SDL_GL_SetSwapInterval(hasFocus); });
    // Colours are written as they are to be seen. Some drivers would take them for amounts of light, and pale them.
    if (epoxy_has_gl_extension("GL_EXT_sRGB_write_control"))
        glDisable(GL_FRAMEBUFFER_SRGB);
}

void OpenWindow()
{
    ReadSize();
    SavedPictures::Begin();
    if (App::IsHeadless() && !SavedPictures::AreWanted() && !s_drawsWithoutWindow)
        return;
    OpenVideo();
    MakeWindow();
    MeasureWindow();
    ShowIcon();

    // A processor that plays graphics card has better things to do than to smooth edges, unless it is for a picture.
    std::string_view card = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    bool isSlow = card.find("llvmpipe") != card.npos || card.find("softpipe") != card.npos;
    s_rideQuality = s_resultQuality = s_calmQuality = PictureQuality(isSlow && !SavedPictures::AreWanted() ? 0 : 4);
    Graphics::Begin();
}

void CloseWindow()
{
    if (!s_window)
        return;
    Graphics::End();
    s_buffers = {};
    s_coarseWorld = {};
    s_placeKeeper = {};
    SDL_GL_DeleteContext(std::exchange(s_context, nullptr));
    SDL_DestroyWindow(std::exchange(s_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

const GameService s_windowService{10, OpenWindow, CloseWindow};

// What the game does before it draws is part of how long the display waits for the next picture.
const FrameJoin s_beginFrame{Stage::Events, -90, [] { s_frameBegan = Time::RealSinceStart(); }};

bool HasBuffers() { return s_quality->Samples() > 0 || s_leftBar > 0; }

void MeasurePicture(double seconds)
{
    bool isCalm = App::TargetFrameRate() == App::CalmFrameRate;
    // The game keeps the screen on only while somebody rides, and slows time while it offers him a second chance.
    bool isRide = !SDL_IsScreenSaverEnabled() && Time::Scale() == 1;
    PictureQuality* quality = isCalm ? &s_calmQuality : isRide ? &s_rideQuality : &s_resultQuality;
    // Results and menus begin with the quality of the ride, whatever held up the last one. Only a weak card keeps the
    // better one that it has found for menus.
    if (quality != s_quality && (!isCalm || s_rideQuality.Samples() > 0))
        *quality = s_rideQuality;
    s_quality = quality;
    s_calmPictures = isCalm ? s_calmPictures + 1 : 0;
    // A display lets the game wait while the player looks at another window, and while it sleeps because he has left a
    // menu open and gone away. That tells nothing of the card.
    constexpr int picturesUntilPlayerMayBeAway = 600;
    if (s_calmPictures > picturesUntilPlayerMayBeAway || !App::HasFocus() || SavedPictures::AreWanted())
        return;
    // Beyond this a ride jerks, which is worse than rough edges. Some displays show no more than 24 or 30 pictures a
    // second, and where little moves the game asks for no more.
    constexpr double longest = 0.018;
    int rate = isCalm ? std::min(App::CalmFrameRate, App::DisplayRefresh()) : App::DisplayRefresh();
    s_quality->Measure(seconds, std::max(longest, 1.1 / rate));
}

} // namespace

int Screen::Width() { return s_width; }
int Screen::Height() { return s_height; }

float Screen::Dpi()
{
    float dpi = 0;
    if (s_window)
        SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(s_window), &dpi, nullptr, nullptr);
    return dpi;
}

int Screen::LeftBar() { return s_leftBar; }

bool Screen::IsFullScreen() { return Preferences::GetInt(FullScreenKey) == 1; }

void Screen::SetFullScreen(bool isFull)
{
    if (isFull == IsFullScreen())
        return;
    if (s_window && !App::IsHeadless() &&
        SDL_SetWindowFullscreen(s_window, isFull ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0) {
        Log::Error("The window can't change that: ", SDL_GetError());
        return;
    }
    // Some desktops give back the size that the window had before it was maximized.
    if (s_window && !isFull && FindPlace().isMaximized)
        SDL_MaximizeWindow(s_window);
    Preferences::SetInt(FullScreenKey, isFull);
    FullScreenChanged.Raise(isFull);
}

bool Screen::IsDrawn() { return s_context != nullptr; }
void Screen::DrawWithoutWindow(bool draw) { s_drawsWithoutWindow = draw; }
SDL_Window* Screen::Handle() { return s_window; }

bool IsFrameSeen()
{
    if (!Screen::IsDrawn())
        return false;
    return App::IsHeadless() ? s_drawsWithoutWindow || SavedPictures::IsDue() : !IsWindowHidden();
}

int EdgeSamples() { return s_quality->MostSamples(); }

void BindScreen()
{
    if (!HasBuffers()) {
        s_buffers.Drop();
        return glBindFramebuffer(GL_FRAMEBUFFER, 0);
    }
    s_buffers.Resize(s_width, s_height, s_quality->Samples());
    s_buffers.Bind();
}

float BindWorld()
{
    s_isWorldDrawn = true;
    float scale = s_quality->Scale();
    if (scale == 1)
        BindScreen();
    else
        s_coarseWorld.Bind(int(float(s_width) * scale), int(float(s_height) * scale));
    return scale;
}

void FinishWorld()
{
    if (s_quality->Scale() == 1)
        return;
    BindScreen();
    s_coarseWorld.CopyTo(s_width, s_height);
}

void ShowScreen()
{
    if (HasBuffers()) {
        s_buffers.Resize(s_width, s_height, s_quality->Samples());
        s_buffers.CopyToWindow(App::IsHeadless() ? 0 : s_leftBar);
    }
    SavedPictures::SaveDue(s_buffers.PlainFramebuffer(), s_width, s_height);
    SDL_GL_SwapWindow(s_window);
    if (std::exchange(s_isWorldDrawn, false) && !App::IsHeadless())
        MeasurePicture(Time::RealSinceStart() - s_frameBegan);
    MeasureWindow();
    if (!App::IsHeadless() && !s_size.IsGiven())
        s_placeKeeper.Look(s_window);
}

} // namespace engine
