#include "engine/input/Input.h"

#include "engine/input/InputState.h"
#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/picture/Screen.h"
#include "engine/system/Lists.h"
#include "engine/system/Time.h"

#include <SDL.h>
#include <algorithm>
#include <csignal>

namespace engine {

PerGame<InputState> s_input;

namespace {

Touch* FindTouch(int id)
{
    for (Touch& touch : s_input->touches)
        if (touch.id == id && !touch.hasEnded)
            return &touch;
    return nullptr;
}

// At the end of a frame, when everybody has seen them.
void ForgetMoments()
{
    InputState& input = *s_input;
    std::erase_if(input.touches, [](const Touch& touch) { return touch.hasEnded; });
    for (Touch& touch : input.touches) {
        touch.hasBegun = false;
        touch.delta = {};
    }
    input.keysWentDown.clear();
    input.buttonsWentDown.clear();
    input.wheel = 0;
}

// On a scaled display the system counts places in units that are larger than pixels.
float PixelsPerUnit()
{
    int height = 0;
    SDL_GetWindowSize(Screen::Handle(), nullptr, &height);
    return height > 0 ? float(Screen::Height()) / float(height) : 1;
}

Vec2 FromWindow(int x, int y)
{
    float scale = PixelsPerUnit();
    return {float(x) * scale - float(Screen::LeftBar()), float(Screen::Height()) - 1 - float(y) * scale};
}

Vec2 FromFinger(const SDL_TouchFingerEvent& finger)
{
    float bar = float(Screen::LeftBar());
    return {finger.x * (float(Screen::Width()) + 2 * bar) - bar, (1 - finger.y) * float(Screen::Height())};
}

// Fingers come after the mouse, which is 0.
int FingerId(const SDL_TouchFingerEvent& finger) { return int(finger.fingerId & 0xffff) + 1; }

bool HasSigns(SDL_JoystickID pad)
{
    SDL_GameControllerType type = SDL_GameControllerGetType(SDL_GameControllerFromInstanceID(pad));
    return type == SDL_CONTROLLER_TYPE_PS3 || type == SDL_CONTROLLER_TYPE_PS4 || type == SDL_CONTROLLER_TYPE_PS5;
}

void Handle(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_QUIT: App::Quit(); break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
            App::SetFocus(true);
        else if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
            App::SetFocus(false);
        else if (event.window.event == SDL_WINDOWEVENT_MOVED || event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            Input::NoteWindowChange();
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        Input::PressKey(Key(event.key.keysym.scancode), event.type == SDL_KEYDOWN, event.key.repeat != 0);
        break;
    case SDL_TEXTINPUT: Input::TypeText(event.text.text); break;
    case SDL_MOUSEMOTION: Input::MovePointer(FromWindow(event.motion.x, event.motion.y)); break;
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT)
            Input::BeginTouch(Touch::Mouse, FromWindow(event.button.x, event.button.y));
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
            Input::EndTouch(Touch::Mouse);
        break;
    case SDL_MOUSEWHEEL: Input::TurnWheel(event.wheel.preciseY); break;
    case SDL_FINGERDOWN: Input::BeginTouch(FingerId(event.tfinger), FromFinger(event.tfinger)); break;
    case SDL_FINGERMOTION: Input::MoveTouch(FingerId(event.tfinger), FromFinger(event.tfinger)); break;
    case SDL_FINGERUP: Input::EndTouch(FingerId(event.tfinger)); break;
    case SDL_CONTROLLERDEVICEADDED: SDL_GameControllerOpen(event.cdevice.which); break;
    case SDL_CONTROLLERDEVICEREMOVED:
        SDL_GameControllerClose(SDL_GameControllerFromInstanceID(event.cdevice.which));
        // Nobody misses a second pad that falls asleep. SDL has let go of its buttons.
        if (event.cdevice.which == s_input->lastPad)
            Input::LosePad();
        break;
    case SDL_CONTROLLERBUTTONDOWN:
        s_input->lastPad = event.cbutton.which;
        Input::SetSignPad(HasSigns(event.cbutton.which));
        Input::PressPadButton(event.cbutton.button, true);
        break;
    case SDL_CONTROLLERBUTTONUP: Input::PressPadButton(event.cbutton.button, false); break;
    case SDL_CONTROLLERAXISMOTION: Input::MovePadAxis(event.caxis.axis, float(event.caxis.value) / 32767); break;
    default: break;
    }
}

void ShowPointer()
{
    constexpr double seen = 1.5;
    InputState& input = *s_input;
    bool isShown = !input.isPointerHiding || Time::RealSinceStart() - input.lastPointerMove < seen;
    if (std::exchange(input.isPointerShown, isShown) != isShown && !App::IsHeadless())
        SDL_ShowCursor(isShown ? SDL_ENABLE : SDL_DISABLE);
}

void ReadWindow()
{
    SDL_Event event;
    while (!App::IsHeadless() && SDL_PollEvent(&event))
        Handle(event);
    ShowPointer();
}

const FrameJoin s_read{Stage::Events, 0, ReadWindow};
const FrameJoin s_forget{Stage::End, 100, ForgetMoments};

void OpenPads()
{
    if (App::IsHeadless())
        return;
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_InitSubSystem(SDL_INIT_EVENTS | SDL_INIT_GAMECONTROLLER);
    // SDL begins as if a text were written, and then input methods, as for Korean, keep the keys for themselves.
    Input::EndText();
    // From here on SDL takes SIGTERM for a closed window. Closing the terminal that the game was started in means the
    // same, unless it was started with "nohup".
    struct sigaction hangup {};
    if (sigaction(SIGHUP, nullptr, &hangup) == 0 && hangup.sa_handler == SIG_DFL)
        std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
}

void ClosePads()
{
    if (SDL_WasInit(SDL_INIT_GAMECONTROLLER))
        SDL_QuitSubSystem(SDL_INIT_EVENTS | SDL_INIT_GAMECONTROLLER);
}

const GameService s_pads{20, OpenPads, ClosePads};

template <class T>
void Press(std::vector<T>& held, std::vector<T>& wentDown, T what, bool down)
{
    auto found = std::find(held.begin(), held.end(), what);
    if (down && found == held.end()) {
        held.push_back(what);
        wentDown.push_back(what);
    } else if (!down && found != held.end()) {
        held.erase(found);
    }
}

} // namespace

const std::vector<Touch>& Input::Touches() { return s_input->touches; }

void Input::Take(int touchId)
{
    for (Touch& touch : s_input->touches)
        if (touch.id == touchId)
            touch.isTaken = true;
}

void Input::Take(Key key)
{
    std::erase(s_input->keysHeld, key);
    std::erase(s_input->keysWentDown, key);
}

Vec2 Input::PointerPosition() { return s_input->pointer; }
void Input::SetPointerHiding(bool hiding) { s_input->isPointerHiding = hiding; }
bool Input::IsPointerShown() { return s_input->isPointerShown; }

void Input::BeginText(const Rect& area)
{
    if (App::IsHeadless())
        return;
    // SDL counts from the top.
    float scale = PixelsPerUnit();
    SDL_Rect place{int((area.x + float(Screen::LeftBar())) / scale),
                   int((float(Screen::Height()) - area.Top()) / scale), int(area.width / scale),
                   int(area.height / scale)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void Input::EndText()
{
    if (!App::IsHeadless())
        SDL_StopTextInput();
}

float Input::Wheel() { return s_input->wheel; }

bool Input::IsHeld(Key key) { return Contains(s_input->keysHeld, key); }
bool Input::WentDown(Key key) { return Contains(s_input->keysWentDown, key); }

static bool SwitchesFullScreen(Key key)
{
    return key == Key::F11 || (key == Key::Return && (Input::IsHeld(Key::LeftAlt) || Input::IsHeld(Key::RightAlt)));
}

void Input::PressKey(Key key, bool down, bool repeated)
{
    if (down && SwitchesFullScreen(key)) {
        if (!repeated)
            Screen::SetFullScreen(!Screen::IsFullScreen());
        return;
    }
    if (!repeated)
        Press(s_input->keysHeld, s_input->keysWentDown, key, down);
    if (!down)
        return;
    s_input->isPadInHand = false;
    KeyTyped.Raise(key);
}

void Input::TypeText(const std::string& text) { TextTyped.Raise(text); }

void Input::MovePointer(Vec2 position)
{
    InputState& input = *s_input;
    input.pointer = position;
    constexpr double changeLasts = 0.5;
    if (Time::RealSinceStart() - input.lastWindowChange < changeLasts)
        input.pointerRest = position;
    if (Distance(position, input.pointerRest) > 3) {
        input.pointerRest = position;
        input.pointerMoved = true;
        input.lastPointerMove = Time::RealSinceStart();
    }
    MoveTouch(Touch::Mouse, position);
}

void Input::NoteWindowChange() { s_input->lastWindowChange = Time::RealSinceStart(); }

void Input::BeginTouch(int id, Vec2 position)
{
    EndTouch(id);
    if (id == Touch::Mouse)
        s_input->pointer = s_input->pointerRest = position;
    s_input->touches.push_back({id, position, position, {}});
    s_input->isPadInHand = false;
}

void Input::MoveTouch(int id, Vec2 position)
{
    if (Touch* touch = FindTouch(id)) {
        touch->delta += position - touch->position;
        touch->position = position;
    }
}

void Input::EndTouch(int id)
{
    if (Touch* touch = FindTouch(id))
        touch->hasEnded = true;
}

void Input::TurnWheel(float notches) { s_input->wheel += notches; }

void Input::PressPadButton(int button, bool down)
{
    Press(s_input->buttonsHeld, s_input->buttonsWentDown, button, down);
    s_input->isPadInHand |= down;
}

void Input::SetSignPad(bool isSignPad) { s_input->isSignPad = isSignPad; }

void Input::LosePad()
{
    s_input->buttonsHeld.clear();
    s_input->sticks = {};
    // One that falls asleep beside the keyboard is missed by nobody.
    if (std::exchange(s_input->isPadInHand, false))
        PadLost.Raise();
}

void Input::MovePadAxis(int axis, float value)
{
    if (axis < 0 || size_t(axis) >= s_input->sticks.size())
        return;
    s_input->sticks[size_t(axis)] = Clamp(value, -1.0f, 1.0f);
    // A stick at rest is never quite still: only a wide push tells that the player has taken up the pad.
    s_input->isPadInHand |= std::fabs(value) > 0.5f;
}

} // namespace engine
