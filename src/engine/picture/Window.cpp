#include "engine/picture/Window.h"

#include "engine/object/App.h"
#include "engine/object/Game.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Screen.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Time.h"

#include <SDL.h>
#include <epoxy/gl.h>

namespace engine {

namespace {

Option<std::string> s_size{"--size", "WxH", "the size of the window or picture, 1280x720 unless said otherwise"};
Option<std::string> s_pictureFile{"--picture", "FILE", "save what is seen at the end as a PNG, also without a window"};
Option<std::string> s_moments{"--picture-at", "S,S", "save it at these seconds instead, with a number in each name"};

bool s_drawsWithoutWindow;
SDL_Window* s_window;
SDL_GLContext s_context;
int s_width = 1280;
int s_height = 720;
int s_samples;

// The frame is drawn here first where edges are smoothed, and smoothed into the plain one: windows may have colours in
// another form, into which only that can be copied.
unsigned s_framebuffer, s_plainFramebuffer;
unsigned s_buffers[3];
int s_bufferWidth, s_bufferHeight;

std::vector<double> s_momentsLeft;
int s_picturesSaved;

void ReadOptions()
{
    s_width = 1280;
    s_height = 720;
    std::string size = s_size.Get("1280x720");
    auto parts = Split(size, 'x');
    auto width = ParseInteger(parts[0]);
    auto height = ParseInteger(parts.back());
    if (parts.size() != 2 || !width || !height || *width < 16 || *height < 16 || *width > 8192 || *height > 8192)
        throw std::runtime_error("--size needs two numbers like 1280x720");
    s_width = int(*width);
    s_height = int(*height);
    s_momentsLeft.clear();
    s_picturesSaved = 0;
    std::string moments = s_moments.Get();
    for (std::string_view moment : Split(moments, ','))
        if (auto seconds = ParseNumber(moment))
            s_momentsLeft.push_back(*seconds);
    std::sort(s_momentsLeft.begin(), s_momentsLeft.end());
}

void Fail(const char* what) { throw std::runtime_error(Concat(what, ": ", SDL_GetError())); }

void OpenWindow()
{
    ReadOptions();
    if (App::IsHeadless() && !s_pictureFile.IsGiven() && !s_drawsWithoutWindow)
        return;
    if (App::IsHeadless())
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // The game says itself when the screen has to stay on.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        Fail("No display. ./play --headless plays without one");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    // With the usual 16 bits what lies close together flickers.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE;
    s_window = SDL_CreateWindow("Vantrel", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, s_width, s_height, flags);
    s_context = s_window ? SDL_GL_CreateContext(s_window) : nullptr;
    if (!s_context)
        Fail("No OpenGL ES 3");
    SDL_GL_SetSwapInterval(1);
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
    SDL_GL_DeleteContext(std::exchange(s_context, nullptr));
    SDL_DestroyWindow(std::exchange(s_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

const GameService s_windowService{10, OpenWindow, CloseWindow};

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

bool Screen::IsDrawn() { return s_context != nullptr; }
void Screen::DrawWithoutWindow(bool draw) { s_drawsWithoutWindow = draw; }
SDL_Window* Screen::Handle() { return s_window; }

bool IsFrameSeen() { return Screen::IsDrawn() && (!App::IsHeadless() || s_drawsWithoutWindow || IsPictureDue()); }

int EdgeSamples() { return s_samples; }

void BindScreen()
{
    if (s_samples > 0)
        MakeBuffers();
    glBindFramebuffer(GL_FRAMEBUFFER, s_samples > 0 ? s_framebuffer : 0);
}

void ShowScreen()
{
    if (s_samples > 0) {
        MakeBuffers();
        glBindFramebuffer(GL_READ_FRAMEBUFFER, s_framebuffer);
        auto copyTo = [](unsigned framebuffer) {
            glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
            glBlitFramebuffer(0, 0, s_width, s_height, 0, 0, s_width, s_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        };
        copyTo(s_plainFramebuffer);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, s_plainFramebuffer);
        copyTo(0);
    }
    SavePictures();
    SDL_GL_SwapWindow(s_window);
    if (!App::IsHeadless())
        SDL_GL_GetDrawableSize(s_window, &s_width, &s_height);
    // Bars at the sides stay black.
    BindScreen();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

} // namespace engine
