#include "engine/input/Controls.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/input/InputDevice.h"
#include "engine/input/InputState.h"
#include "engine/object/Frame.h"
#include "engine/system/Time.h"

#include <SDL.h>
#include <algorithm>

namespace engine {

FIELDS(ActionSources, action, keys, buttons, sticks, emptySpace)
FIELDS(AxisSources, axis, sticks, negativeKeys, positiveKeys, negativeButtons, positiveButtons)
FIELDS(ControlMap, actions, axes, stickDeadZone, repeatDelay, repeatInterval)

std::string ControlMap::FindFault() const
{
    auto check = [](const std::vector<std::string>& keys, const std::vector<std::string>& buttons) {
        for (const std::string& key : keys)
            if (SDL_GetScancodeFromName(key.c_str()) == SDL_SCANCODE_UNKNOWN)
                return Concat("there is no key called \"", key, "\"");
        for (const std::string& button : buttons)
            if (SDL_GameControllerGetButtonFromString(button.c_str()) == SDL_CONTROLLER_BUTTON_INVALID)
                return Concat("pads have no button called \"", button, "\"");
        return std::string();
    };
    std::string fault;
    for (const ActionSources& one : actions) {
        fault += check(one.keys, one.buttons);
        for (const std::string& stick : one.sticks)
            if (SDL_GameControllerGetAxisFromString(stick.c_str()) == SDL_CONTROLLER_AXIS_INVALID)
                fault += Concat("pads have no stick called \"", stick, "\"");
    }
    for (const AxisSources& one : axes)
        fault += check(one.negativeKeys, one.negativeButtons) + check(one.positiveKeys, one.positiveButtons);
    return fault;
}

namespace {

// The map with the system's numbers in place of names.
struct Action {
    int number;
    std::vector<Key> keys;
    std::vector<int> buttons;
    bool emptySpace;
    struct Push {
        size_t axis;
        float direction;
    };
    std::vector<Push> pushes;

    bool isHeld = false;
    bool wentDown = false;
    bool wentUp = false;
    bool isRepeating = false;
    double nextRepeat = 0;
};

struct Axis {
    int number;
    std::vector<int> sticks;
    Action negative;
    Action positive;
    float value = 0;
};

struct ControlsState {
    bool isLoaded = false;
    float stickDeadZone = 0;
    float repeatDelay = 0;
    float repeatInterval = 0;
    std::vector<Action> actions;
    std::vector<Axis> axes;
    ControlScheme scheme = ControlScheme::Touch;
    InputDevice device = InputDevice::Touch;
};

PerGame<ControlsState> s_controls;

Action Resolve(int number, const std::vector<std::string>& keys, const std::vector<std::string>& buttons,
               bool emptySpace)
{
    Action action{number, {}, {}, emptySpace, {}};
    for (const std::string& key : keys)
        action.keys.push_back(Key(SDL_GetScancodeFromName(key.c_str())));
    for (const std::string& button : buttons)
        action.buttons.push_back(SDL_GameControllerGetButtonFromString(button.c_str()));
    return action;
}

void Load()
{
    ControlsState& state = *s_controls;
    state.isLoaded = true;
    auto* map = Content::Load<ControlMap>("input/Controls");
    if (!map)
        return;
    state.stickDeadZone = map->stickDeadZone;
    state.repeatDelay = map->repeatDelay;
    state.repeatInterval = map->repeatInterval;
    for (const ActionSources& one : map->actions) {
        state.actions.push_back(Resolve(one.action, one.keys, one.buttons, one.emptySpace));
        for (const std::string& stick : one.sticks)
            if (int axis = SDL_GameControllerGetAxisFromString(stick.c_str()); axis >= 0)
                state.actions.back().pushes.push_back({size_t(axis), stick[0] == '-' ? -1.0f : 1.0f});
    }
    for (const AxisSources& one : map->axes) {
        Axis axis{one.axis,
                  {},
                  Resolve(0, one.negativeKeys, one.negativeButtons, false),
                  Resolve(0, one.positiveKeys, one.positiveButtons, false)};
        for (const std::string& stick : one.sticks)
            axis.sticks.push_back(SDL_GameControllerGetAxisFromString(stick.c_str()));
        state.axes.push_back(std::move(axis));
    }
}

template <class T>
bool HasAny(const std::vector<T>& among, const std::vector<T>& wanted)
{
    return std::find_first_of(among.begin(), among.end(), wanted.begin(), wanted.end()) != among.end();
}

// Halfway out, and more this way than across: one push is one direction.
bool IsPushed(size_t axis, float direction)
{
    const auto& sticks = s_input->sticks;
    float along = sticks.at(axis) * direction, across = std::fabs(sticks.at(axis ^ 1));
    return along > 0.5f && along > across;
}

bool IsDown(const Action& action)
{
    const InputState& input = *s_input;
    if (std::any_of(action.pushes.begin(), action.pushes.end(),
                    [](Action::Push push) { return IsPushed(push.axis, push.direction); }))
        return true;
    if (HasAny(input.keysHeld, action.keys) || HasAny(input.keysWentDown, action.keys) ||
        HasAny(input.buttonsHeld, action.buttons) || HasAny(input.buttonsWentDown, action.buttons))
        return true;
    return action.emptySpace && std::any_of(input.touches.begin(), input.touches.end(), [](const Touch& touch) {
               return !touch.isTaken && (!touch.hasEnded || touch.hasBegun);
           });
}

// A press counts also while another key or finger for the action is still down, and when the same one was let go and
// pressed again within one long frame.
bool WasPressed(const Action& action)
{
    const InputState& input = *s_input;
    return HasAny(input.keysWentDown, action.keys) || HasAny(input.buttonsWentDown, action.buttons) ||
           (action.emptySpace && std::any_of(input.touches.begin(), input.touches.end(),
                                             [](const Touch& touch) { return touch.hasBegun && !touch.isTaken; }));
}

void UpdateAction(Action& action)
{
    bool wasHeld = action.isHeld;
    double now = Time::UnscaledNow();
    action.isHeld = IsDown(action);
    action.wentDown = action.isHeld && (!wasHeld || WasPressed(action));
    action.wentUp = !action.isHeld && wasHeld;
    action.isRepeating = action.wentDown || (action.isHeld && now >= action.nextRepeat);
    if (action.isRepeating)
        action.nextRepeat = now + (action.wentDown ? s_controls->repeatDelay : s_controls->repeatInterval);
}

void UpdateAxis(Axis& axis)
{
    axis.value = float(IsDown(axis.positive)) - float(IsDown(axis.negative));
    for (int stick : axis.sticks) {
        if (stick < 0 || size_t(stick) >= s_input->sticks.size())
            continue;
        float value = s_input->sticks[size_t(stick)];
        // For pads a stick that is pulled down is positive.
        if (stick == SDL_CONTROLLER_AXIS_LEFTY || stick == SDL_CONTROLLER_AXIS_RIGHTY)
            value = -value;
        if (std::fabs(value) > s_controls->stickDeadZone)
            axis.value = value;
    }
}

void ChooseScheme()
{
    const InputState& input = *s_input;
    bool hasTouched = std::any_of(input.touches.begin(), input.touches.end(), [](auto& t) { return t.hasBegun; });
    bool isPushing = std::any_of(input.sticks.begin(), input.sticks.begin() + 4,
                                 [](float value) { return std::fabs(value) > 0.5f; });
    auto isArrow = [](Key key) { return key >= Key::Right && key <= Key::Up; };
    bool isPointing = hasTouched || std::exchange(s_input->pointerMoved, false);
    if (isPointing)
        s_controls->device = InputDevice::Touch;
    else if (!input.buttonsWentDown.empty() || isPushing)
        s_controls->device = input.isSignPad ? InputDevice::SignPad : InputDevice::Pad;
    else if (!input.keysWentDown.empty())
        s_controls->device = InputDevice::Keys;
    if (isPointing)
        Controls::SetScheme(ControlScheme::Touch);
    else if (!input.buttonsWentDown.empty() || isPushing ||
             std::any_of(input.keysWentDown.begin(), input.keysWentDown.end(), isArrow))
        Controls::SetScheme(ControlScheme::Controller);
}

// After the interface has taken the touches that are its own.
void Update()
{
    if (!s_controls->isLoaded)
        Load();
    for (Action& action : s_controls->actions)
        UpdateAction(action);
    for (Axis& axis : s_controls->axes)
        UpdateAxis(axis);
}

const FrameJoin s_choose{Stage::Events, 5, ChooseScheme};
const FrameJoin s_update{Stage::Events, 20, Update};

const Action& Find(int number)
{
    static const Action none{-1, {}, {}, false, {}};
    for (const Action& action : s_controls->actions)
        if (action.number == number)
            return action;
    return none;
}

} // namespace

bool Controls::IsHeld(int action) { return Find(action).isHeld; }
bool Controls::WentDown(int action) { return Find(action).wentDown; }
bool Controls::WentUp(int action) { return Find(action).wentUp; }
bool Controls::IsRepeating(int action) { return Find(action).isRepeating; }

float Controls::Axis(int number)
{
    for (const auto& axis : s_controls->axes)
        if (axis.number == number)
            return axis.value;
    return 0;
}

ControlScheme Controls::Scheme() { return s_controls->scheme; }

void Controls::SetScheme(ControlScheme scheme)
{
    if (std::exchange(s_controls->scheme, scheme) != scheme)
        SchemeChanged.Raise(scheme);
}

InputDevice DeviceInHand()
{
    // On a television the game awaits a pad before anybody has pressed anything.
    bool isPadAwaited = s_controls->device == InputDevice::Touch && s_controls->scheme == ControlScheme::Controller;
    return isPadAwaited ? InputDevice::Pad : s_controls->device;
}

} // namespace engine
