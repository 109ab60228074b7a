#include "engine/picture/Window.h"

#include "engine/content/Content.h"
#include "engine/object/App.h"
#include "engine/object/Game.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Texture.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <sstream>

namespace engine {

namespace {

Option<std::string> s_size{"--size", "WxH", "the size of the window or picture for this once"};
Option<std::string> s_pictureFile{"--picture", "FILE", "save what is seen at the end as a PNG, also without a window"};
Option<std::string> s_moments{"--picture-at", "S,S", "save it at these seconds instead, with a number in each name"};

bool s_drawsWithoutWindow;
SDL_Window* s_window;
SDL_GLContext s_context;
int s_width = 1280;
int s_height = 720;
int s_leftBar;
int s_samples;

// The frame is drawn here first where edges are smoothed, and smoothed into the plain one: windows may have colours in
// another form, into which only that can be copied.
unsigned s_framebuffer, s_plainFramebuffer;
unsigned s_buffers[3];
int s_bufferWidth, s_bufferHeight;

// The world with fewer pixels, where the processor has to draw it and 30 pictures a second would be too many for it.
struct CoarseWorld {
    static constexpr float Scales[] = {1, 0.8f, 0.65f, 0.5f};
    // Seconds for a picture: beyond the first there are fewer pixels, and more as soon as they would keep to the
    // second.
    static constexpr double Longest = 0.03;
    static constexpr double Comfortable = 0.022;
    static constexpr int PicturesBetweenChanges = 20;

    void Measure(double seconds);

    bool isDrawn = false;
    size_t level = 0;
    double average = 0;
    int pictures = 0;
    unsigned framebuffer = 0;
    unsigned buffers[2] = {};
    int width = 0;
    int height = 0;
};
CoarseWorld s_coarse;
double s_pictureBegan;

void CoarseWorld::Measure(double seconds)
{
    average = pictures == 0 ? seconds : average + (seconds - average) / 8;
    if (++pictures < PicturesBetweenChanges)
        return;
    size_t next = level;
    if (average > Longest && level + 1 < std::size(Scales))
        next++;
    else if (level > 0 && average * std::pow(Scales[level - 1] / Scales[level], 2) < Comfortable)
        next--;
    if (std::exchange(level, next) != next)
        pictures = 0;
}

std::vector<double> s_momentsLeft;
int s_picturesSaved;

void SetSize(int width, int height)
{
    s_width = std::min(width, int(float(height) * Screen::WidestAspect));
    s_height = height;
    s_leftBar = (width - s_width) / 2;
}

void ReadOptions()
{
    std::string size = s_size.Get("1280x720");
    auto parts = Split(size, 'x');
    auto width = ParseInteger(parts[0]);
    auto height = ParseInteger(parts.back());
    if (parts.size() != 2 || !width || !height || *width < 16 || *height < 16 || *width > 8192 || *height > 8192)
        throw std::runtime_error("--size needs two numbers like 1280x720");
    SetSize(int(*width), int(*height));
    s_momentsLeft.clear();
    s_picturesSaved = 0;
    std::string moments = s_moments.Get();
    for (std::string_view moment : Split(moments, ','))
        if (auto seconds = ParseNumber(moment))
            s_momentsLeft.push_back(*seconds);
    std::sort(s_momentsLeft.begin(), s_momentsLeft.end());
}

// Where the window is while it neither fills the screen nor hides.
struct WindowPlace {
    int x = SDL_WINDOWPOS_CENTERED;
    int y = SDL_WINDOWPOS_CENTERED;
    int width = 0;
    int height = 0;
    bool isMaximized = false;

    bool operator==(const WindowPlace&) const = default;
};
WindowPlace s_place;
double s_placedAt;
bool s_isPlaceKept;

constexpr const char* PlaceKey = "window";
constexpr const char* MaximizedKey = "window_maximized";
constexpr const char* FullScreenKey = "full_screen";

// As it was left, if that is still on a screen. The first time it leaves a fifth of the screen free.
WindowPlace FindPlace()
{
    WindowPlace place;
    if (s_size.IsGiven()) {
        place.width = s_width + 2 * s_leftBar;
        place.height = s_height;
        return place;
    }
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

// Once it has rested there: on their way windows have sizes that nobody chose.
void KeepPlace()
{
    constexpr double rest = 0.5;
    Uint32 flags = SDL_GetWindowFlags(s_window);
    if (App::IsHeadless() || s_size.IsGiven() || flags & SDL_WINDOW_FULLSCREEN)
        return;
    WindowPlace now;
    SDL_GetWindowPosition(s_window, &now.x, &now.y);
    // Windows are put where their frame begins.
    int top = 0, left = 0;
    SDL_GetWindowBordersSize(s_window, &top, &left, nullptr, nullptr);
    now.x -= left;
    now.y -= top;
    SDL_GetWindowSize(s_window, &now.width, &now.height);
    now.isMaximized = flags & SDL_WINDOW_MAXIMIZED;
    if (now != s_place) {
        s_place = now;
        s_placedAt = Time::RealSinceStart();
        s_isPlaceKept = false;
    } else if (!s_isPlaceKept && Time::RealSinceStart() - s_placedAt > rest) {
        s_isPlaceKept = true;
        Preferences::SetInt(MaximizedKey, now.isMaximized);
        if (!now.isMaximized)
            Preferences::SetString(PlaceKey, Concat(now.x, " ", now.y, " ", now.width, " ", now.height));
    }
}

void Fail(const char* what) { throw std::runtime_error(Concat(what, ": ", SDL_GetError())); }

void MeasureWindow()
{
    if (App::IsHeadless())
        return;
    int width, height;
    SDL_GL_GetDrawableSize(s_window, &width, &height);
    SetSize(width, height);
}

bool IsWindowHidden() { return SDL_GetWindowFlags(s_window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED); }

// In the title bar, the taskbar and where one switches between windows.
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

void OpenWindow()
{
    ReadOptions();
    if (App::IsHeadless() && !s_pictureFile.IsGiven() && !s_drawsWithoutWindow)
        return;
    if (App::IsHeadless()) {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        // SDL would keep the wish to end as an event, which nobody reads without a window.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    }
    // The game says itself when the screen has to stay on.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    // Where it finds no display, SDL would draw into memory, and nobody would see it. Who asks for that gets it.
    bool isUnseen =
        hasVideo && SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && !std::getenv("SDL_VIDEODRIVER");
    if (!hasVideo || (isUnseen && !App::IsHeadless()))
        throw std::runtime_error("There is no display here to open a window on. ./play --headless plays without one.");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    // With the usual 16 bits what lies close together flickers.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE;
    s_place = {};
    s_isPlaceKept = false;
    WindowPlace place{.width = s_width, .height = s_height};
    if (!App::IsHeadless()) {
        place = FindPlace();
        flags |= place.isMaximized ? SDL_WINDOW_MAXIMIZED : 0;
        flags |= Screen::IsFullScreen() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0;
    }
    s_window = SDL_CreateWindow("Vantrel", place.x, place.y, place.width, place.height, flags);
    s_context = s_window ? SDL_GL_CreateContext(s_window) : nullptr;
    if (!s_context)
        Fail("No OpenGL ES 3");
    SDL_GL_SetSwapInterval(1);
    MeasureWindow();
    ShowIcon();
    SDL_DisplayMode mode;
    if (SDL_GetWindowDisplayMode(s_window, &mode) == 0 && mode.refresh_rate > 0)
        App::SetDisplayRefresh(mode.refresh_rate);

    // A processor that plays graphics card has better things to do than to smooth edges, unless it is for a picture.
    std::string_view card = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    bool isSlow = card.find("llvmpipe") != card.npos || card.find("softpipe") != card.npos;
    s_samples = isSlow && (!App::IsHeadless() || s_drawsWithoutWindow) ? 0 : 4;
    Graphics::Begin();
}

void CloseWindow()
{
    if (!s_window)
        return;
    Graphics::End();
    s_framebuffer = 0;
    s_bufferWidth = s_bufferHeight = 0;
    s_coarse = {};
    SDL_GL_DeleteContext(std::exchange(s_context, nullptr));
    SDL_DestroyWindow(std::exchange(s_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

const GameService s_windowService{10, OpenWindow, CloseWindow};

// Beside bars, too: cameras know nothing of these.
bool HasBuffers() { return s_samples > 0 || s_leftBar > 0; }

void MakeBuffers()
{
    if (s_bufferWidth == s_width && s_bufferHeight == s_height)
        return;
    if (!s_framebuffer) {
        glGenFramebuffers(1, &s_framebuffer);
        glGenFramebuffers(1, &s_plainFramebuffer);
        glGenRenderbuffers(3, s_buffers);
    }
    s_bufferWidth = s_width;
    s_bufferHeight = s_height;
    glBindFramebuffer(GL_FRAMEBUFFER, s_plainFramebuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, s_buffers[2]);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, s_width, s_height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, s_buffers[2]);
    glBindFramebuffer(GL_FRAMEBUFFER, s_framebuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, s_buffers[0]);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, s_samples, GL_RGBA8, s_width, s_height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, s_buffers[0]);
    glBindRenderbuffer(GL_RENDERBUFFER, s_buffers[1]);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, s_samples, GL_DEPTH_COMPONENT24, s_width, s_height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, s_buffers[1]);
}

void SavePicture(const std::string& path)
{
    Image image{s_width, s_height, {}};
    image.pixels.resize(size_t(s_width * s_height) * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, s_plainFramebuffer);
    glReadPixels(0, 0, s_width, s_height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    for (size_t i = 3; i < image.pixels.size(); i += 4)
        image.pixels[i] = 255;
    if (Files::Write(path, EncodePng(image)))
        Log::Info("Saved ", path);
}

bool IsPictureDue()
{
    if (!s_pictureFile.IsGiven())
        return false;
    if (!s_moments.IsGiven())
        return App::IsQuitting();
    return !s_momentsLeft.empty() && Time::UnscaledNow() >= s_momentsLeft[0];
}

void SavePictures()
{
    if (!IsPictureDue())
        return;
    std::string path = s_pictureFile.Get();
    if (!s_moments.IsGiven())
        return SavePicture(path);
    while (!s_momentsLeft.empty() && Time::UnscaledNow() >= s_momentsLeft[0]) {
        s_momentsLeft.erase(s_momentsLeft.begin());
        std::string name = path.ends_with(".png") ? path.substr(0, path.size() - 4) : path;
        SavePicture(Concat(name, "-", ++s_picturesSaved, ".png"));
    }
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
    return App::IsHeadless() ? s_drawsWithoutWindow || IsPictureDue() : !IsWindowHidden();
}

int EdgeSamples() { return s_samples; }

void BindScreen()
{
    if (s_pictureBegan == 0)
        s_pictureBegan = Time::RealSinceStart();
    if (HasBuffers())
        MakeBuffers();
    glBindFramebuffer(GL_FRAMEBUFFER, HasBuffers() ? s_framebuffer : 0);
}

float BindWorld()
{
    s_coarse.isDrawn = true;
    float scale = s_samples > 0 ? 1 : CoarseWorld::Scales[s_coarse.level];
    if (scale == 1) {
        BindScreen();
        return 1;
    }
    CoarseWorld& coarse = s_coarse;
    int width = int(float(s_width) * scale), height = int(float(s_height) * scale);
    if (!coarse.framebuffer) {
        glGenFramebuffers(1, &coarse.framebuffer);
        glGenRenderbuffers(2, coarse.buffers);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, coarse.framebuffer);
    if (coarse.width == width && coarse.height == height)
        return scale;
    coarse.width = width;
    coarse.height = height;
    for (int i = 0; i < 2; i++) {
        glBindRenderbuffer(GL_RENDERBUFFER, coarse.buffers[i]);
        glRenderbufferStorage(GL_RENDERBUFFER, i == 0 ? GL_RGBA8 : GL_DEPTH_COMPONENT24, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, i == 0 ? GL_COLOR_ATTACHMENT0 : GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER,
                                  coarse.buffers[i]);
    }
    return scale;
}

void FinishWorld()
{
    if (s_samples > 0 || s_coarse.level == 0)
        return;
    BindScreen();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, s_coarse.framebuffer);
    glBlitFramebuffer(0, 0, s_coarse.width, s_coarse.height, 0, 0, s_width, s_height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

void ShowScreen()
{
    if (HasBuffers()) {
        MakeBuffers();
        glBindFramebuffer(GL_READ_FRAMEBUFFER, s_framebuffer);
        auto copyTo = [](unsigned framebuffer, int left) {
            glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
            glBlitFramebuffer(0, 0, s_width, s_height, left, 0, left + s_width, s_height, GL_COLOR_BUFFER_BIT,
                              GL_NEAREST);
        };
        copyTo(s_plainFramebuffer, 0);
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        if (s_leftBar > 0) {
            glClearColor(0, 0, 0, 1);
            glClear(GL_COLOR_BUFFER_BIT);
        }
        glBindFramebuffer(GL_READ_FRAMEBUFFER, s_plainFramebuffer);
        copyTo(0, App::IsHeadless() ? 0 : s_leftBar);
    }
    SavePictures();
    SDL_GL_SwapWindow(s_window);
    double seconds = Time::RealSinceStart() - std::exchange(s_pictureBegan, 0);
    if (std::exchange(s_coarse.isDrawn, false) && s_samples == 0 && !App::IsHeadless())
        s_coarse.Measure(seconds);
    MeasureWindow();
    KeepPlace();
}

} // namespace engine
