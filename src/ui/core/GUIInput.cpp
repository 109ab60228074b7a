#include "ui/core/GUIInput.h"

#include "engine/content/Fields.h"
#include "engine/gui/Panel.h"
#include "engine/gui/ScrollView.h"
#include "engine/gui/TextField.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/object/Object.h"
#include "engine/picture/Screen.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

using DragSettings = GUITouchInteraction::DragSettings;
FIELDS(GUICustomInput)
FIELDS(GUIMainAnswer)
FIELDS(DragSettings, name, dragX, dragY, dragSensitivityX, dragSensitivityY, allowMultipleTouches)
FIELDS(GUITouchInteraction, requireOnPress, dragSettings, allowMultiDrag, multiDragX, multiDragY, multiDragSensitivityX,
       multiDragSensitivityY, allowZoom, zoom, zoomSensitivity, allowRotate, rotate)
FIELDS(GUICatcher)
FIELDS(GUIDragProxy)
FIELDS(GUIButtonArea, button)

void GUICustomInput::OnCreated()
{
    *m_direction = {};
    ListenForLife(Interface::CustomInput, &GUICustomInput::OnCustomInput);
    // A player who came by keys and goes on with the mouse needs buttons that lead back.
    ListenForLife(Controls::SchemeChanged, [](ControlScheme scheme) {
        if (scheme == ControlScheme::Touch)
            BackButtonsNeeded.Raise();
    });
}

bool GUICustomInput::IsJumpPressed() { return Controls::IsHeld(Actions::Jump); }

bool GUICustomInput::IsPressingOn()
{
    // Pads jump and choose with the same button: a press that answers a selected button must not press on as well.
    bool isSubmitting = Controls::WentDown(Actions::Submit);
    if (isSubmitting && Interface::Selected())
        return false;
    return isSubmitting || Controls::WentDown(Actions::Jump) || Controls::WentDown(Actions::Back);
}

Object* GUICustomInput::Selected()
{
    Object* selected = Interface::Selected();
    bool isPlace = selected && (selected->GetComponent<IGUINavigatable>() || selected->GetComponent<TextField>());
    return isPlace ? selected : nullptr;
}

Object* GUICustomInput::Framed()
{
    return Controls::Scheme() == ControlScheme::Controller ? Interface::Selected() : nullptr;
}

static Ref<Object> Target()
{
    Object* selected = GUICustomInput::Selected();
    return selected ? selected : Interface::FallThrough();
}

// With the mouse in hand the player sees no frame. His first key presses the screen's main answer, or else what the
// mouse points at, but never a button that the mouse has only passed.
static void SelectMainAnswer()
{
    GUIScreen* screen = GUIScreenManager::CurrentScreen();
    Ref<Object> pointed = Interface::Selected();
    if ((pointed && !Interface::IsSelectionPointed()) || !screen || !screen->AutoSelectButtons())
        return;
    GUIButton::SelectDefault();
    const Object* chosen = Interface::Selected();
    if (!chosen || !chosen->GetComponent<GUIMainAnswer>())
        Interface::Select(Interface::FindAt(Input::PointerPosition()) == pointed.Get() ? pointed.Get() : nullptr);
}

// Keys and pads are heard to choose, as presses are heard to press.
static void TellChoice(const Object* before)
{
    if (Interface::Selected() && Interface::Selected() != before)
        SoundManager::PlaySound(SoundManager::GetButtonPressSound(ButtonSoundType::Subtle), SoundGroup::UI);
}

namespace {

// What the one key does while it is held.
struct OneKey {
    Ref<Object> place;
    double nextStep = 0;
    bool hasStepped = false;
    // Ids of the buttons that the key has passed, since the player came to this place by other means.
    std::unordered_set<uint64_t> seen;
    // Whether the player seems to have no other key. Pressing another one disproves it.
    bool seemsToBeOnlyKey = false;
};

} // namespace

static PerGame<OneKey> s_oneKey;
static constexpr double StepSeconds = 0.6;
// Longer than slow hands take to press.
static constexpr double FirstStepSeconds = 0.9;

// The nearest button, on whatever way, that the key hasn't passed yet. Lists are long: what stands beside them comes
// first. Null when there is none left.
static Ref<Object> FindUnseen(const Ref<Object>& place)
{
    std::vector<Ref<Object>> ways{place};
    std::unordered_set<uint64_t> found{place->Id()};
    Ref<Object> listed;
    for (size_t i = 0; i < ways.size(); i++)
        for (auto direction :
             {GUINavigationDir::Right, GUINavigationDir::Down, GUINavigationDir::Left, GUINavigationDir::Up}) {
            const GUIButton* button = ways[i]->GetComponent<GUIButton>();
            Ref<Object> next = button ? button->GetNavigationTarget(direction) : nullptr;
            if (!next || !found.insert(next->Id()).second)
                continue;
            ways.push_back(next);
            if (s_oneKey->seen.contains(next->Id()))
                continue;
            if (!next->GetComponentInParents<ScrollView>(true))
                return next;
            if (!listed)
                listed = next;
        }
    return listed;
}

// For a player with a single key: held, it goes on from button to button; a short press presses the one that it has
// reached. True when it went on.
static bool StepOn(int action, bool wentDown)
{
    OneKey& key = *s_oneKey;
    Ref<Object> selected = GUICustomInput::Selected();
    if (wentDown) {
        if (key.place != selected)
            key.seen.clear();
        key.place = selected;
        key.hasStepped = false;
    } else if (Controls::IsHeld(action) && key.place && key.place == selected &&
               Time::RealSinceStart() >= key.nextStep) {
        if (!std::exchange(key.seemsToBeOnlyKey, true))
            GUICustomInput::BackButtonsNeeded.Raise();
        key.seen.insert(selected->Id());
        Ref<Object> next = FindUnseen(selected);
        if (!next) {
            key.seen = {selected->Id()};
            next = FindUnseen(selected);
        }
        key.nextStep = Time::RealSinceStart() + StepSeconds;
        // Where there is only one button, a long press is a press.
        if (!next)
            return key.hasStepped;
        Interface::Select(next.Get());
        key.place = GUICustomInput::Selected();
        key.hasStepped = true;
    }
    return key.hasStepped;
}

bool GUICustomInput::NeedsBackButtons()
{
    return Controls::Scheme() != ControlScheme::Controller || s_oneKey->seemsToBeOnlyKey;
}

// What the key that is still down has pressed.
static PerGame<Ref<Object>> s_pressed;

void GUICustomInput::PressSelected(int action)
{
    GUIScreen* screen = GUIScreenManager::CurrentScreen();
    if (screen && !screen->HeedsKeys())
        return;
    bool wentDown = Controls::WentDown(action);
    // First of all: the change to keys lets go of what only the mouse can select, and keys must not press that.
    if (wentDown) {
        Controls::SetScheme(ControlScheme::Controller);
        SelectMainAnswer();
    }
    if (action == Actions::JumpKey && StepOn(action, wentDown))
        return;
    // The release goes to what was pressed, whatever is selected by then.
    Ref<Object> target;
    if (wentDown)
        target = *s_pressed = Target();
    else if (Controls::WentUp(action))
        target = std::exchange(*s_pressed, nullptr);
    if (target && target->IsActiveInHierarchy())
        target->Each<TouchReceiver>([wentDown](TouchReceiver& receiver) { receiver.OnPress(wentDown); });
}

namespace {
struct Hands {
    bool arePressing = false;
    double lastPressTime = -60;
    double restBeforePress = 60;
};
PerGame<Hands> s_hands;
} // namespace

double GUICustomInput::RestBeforePress() { return s_hands->restBeforePress; }
double GUICustomInput::RestSincePress() { return Time::RealSinceStart() - s_hands->lastPressTime; }

static void WatchHands()
{
    Hands& hands = *s_hands;
    double now = Time::RealSinceStart();
    bool arePressing =
        Controls::IsHeld(Actions::Jump) || Controls::IsHeld(Actions::Submit) || !Input::Touches().empty();
    if (arePressing && !hands.arePressing)
        hands.restBeforePress = now - hands.lastPressTime;
    if (arePressing)
        hands.lastPressTime = now;
    hands.arePressing = arePressing;
}

void GUICustomInput::OnCustomInput()
{
    WatchHands();
    for (int other : {Actions::Submit, Actions::Back, Actions::Up, Actions::Right, Actions::Down, Actions::Left})
        if (Controls::WentDown(other))
            s_oneKey->seemsToBeOnlyKey = false;
    // The wait for the first step begins with the press, even on a screen that doesn't heed keys yet.
    if (Controls::WentDown(Actions::JumpKey))
        s_oneKey->nextStep = Time::RealSinceStart() + FirstStepSeconds;
    *m_direction = {Controls::Axis(Actions::HorizontalAxis), Controls::Axis(Actions::VerticalAxis)};
    if (Controls::WentDown(Actions::Back))
        GUIScreenManager::OnBack();

    PressSelected(Actions::Submit);
    Ref<Object> target = Target();
    if (IGUINavigatable* navigatable = target ? target->GetComponent<IGUINavigatable>() : nullptr) {
        CheckButtonNavigationDirection(*navigatable, Actions::Up, GUINavigationDir::Up);
        CheckButtonNavigationDirection(*navigatable, Actions::Right, GUINavigationDir::Right);
        CheckButtonNavigationDirection(*navigatable, Actions::Down, GUINavigationDir::Down);
        CheckButtonNavigationDirection(*navigatable, Actions::Left, GUINavigationDir::Left);
    }
}

void GUICustomInput::CheckButtonNavigationDirection(IGUINavigatable& target, int action, GUINavigationDir navigationDir)
{
    if (!Controls::IsRepeating(action))
        return;
    Controls::SetScheme(ControlScheme::Controller);
    Object* before = Interface::Selected();
    // The first arrow after the mouse frames what the mouse had selected, also where it leads no further.
    Interface::Select(before);
    target.Navigate(navigationDir, !Controls::WentDown(action));
    TellChoice(before);
}

bool GUICatcher::IsOver(const Object& object)
{
    // Things in the world lie behind every widget.
    auto place = [](const Object& one) {
        const Widget* widget = one.GetComponent<Widget>();
        const auto& panels = Panel::All();
        auto found = std::find(panels.begin(), panels.end(), widget ? widget->GetPanel() : nullptr);
        return found == panels.end() ? std::pair(-1, 0) : std::pair(int(found - panels.begin()), widget->Depth());
    };
    auto own = place(object);
    return std::any_of(s_instances->begin(), s_instances->end(), [&](const GUICatcher* one) {
        const auto* transition = one->GetComponent<GUITransition>();
        return (!transition || transition->IsShowing()) && place(one->GetObject()) > own;
    });
}

void GUIButtonArea::OnPress(bool pressed) { button->OnPress(pressed); }
void GUIButtonArea::OnDragOut() { button->OnDragOut(); }
void GUIButtonArea::OnHover(bool isOver) { button->OnHover(isOver); }

std::string GUITouchInteraction::FindFault() const
{
    return dragSettings.empty() ? "dragSettings needs at least one entry" : "";
}

void GUITouchInteraction::SetPressed(bool pressed)
{
    m_isPressed = pressed;
    m_isTouchDataStable = false;
}

void GUITouchInteraction::Reset()
{
    m_currentDragSettings = 0;
    for (DragSettings& settings : dragSettings) {
        settings.dragX.Reset();
        settings.dragY.Reset();
    }
    if (allowMultiDrag) {
        multiDragX.Reset();
        multiDragY.Reset();
    }
    if (allowZoom)
        zoom.Reset();
    if (allowRotate)
        rotate.Reset();
    ResetMultiTouchState();
}

void GUITouchInteraction::ApplyDragSettings(std::string_view name)
{
    for (size_t i = 0; i < dragSettings.size(); i++)
        if (dragSettings[i].name == name) {
            m_currentDragSettings = i;
            return;
        }
    Log::Warning("Drag settings not found: ", name);
}

void GUITouchInteraction::ResetDrag(float xVal, float yVal)
{
    DragX().Reset(xVal);
    DragY().Reset(yVal);
}

void GUITouchInteraction::ResetMultiTouchState()
{
    m_lastTouchCenterDist = 0;
    m_lastArms.clear();
}

void GUITouchInteraction::OnPress(bool pressed)
{
    SetPressed(pressed);
    Pressed.Raise(pressed);
}

// The wheel zooms for a player who has no second finger. A notch is a push, after which the zoom glides most of the
// way.
void GUITouchInteraction::OnWheel(float notches)
{
    if (allowZoom)
        zoom.Drag(notches * 0.05f * zoomSensitivity * zoom.decelerationFilter * Time::UnscaledDelta());
}

void GUITouchInteraction::GatherTouches()
{
    size_t before = m_touches.size();
    m_touches.clear();
    if (!m_isPressed && requireOnPress) {
        ResetMultiTouchState();
        return;
    }
    m_isTouchDataStable = true;
    for (const Touch& touch : Input::Touches()) {
        m_touches.push_back(touch.position);
        if (touch.hasBegun || touch.hasEnded)
            m_isTouchDataStable = false;
    }
    if (m_touches.size() != before)
        m_isTouchDataStable = false;
}

void GUITouchInteraction::OnFrame()
{
    if (Controls::Scheme() == ControlScheme::Controller)
        return;
    GatherTouches();
    Vec2 center;
    for (Vec2 touch : m_touches)
        center += touch / float(m_touches.size());
    if (m_touches.empty() || !m_isTouchDataStable)
        ResetMultiTouchState();
    else
        FollowTouches(center);
    m_lastTouchCenter = center;
    UpdateScalars();
}

void GUITouchInteraction::FollowTouches(Vec2 center)
{
    Vec2 moved = (center - m_lastTouchCenter) / float(Screen::Height());
    DragSettings& settings = CurrentDragSettings();
    if (m_touches.size() == 1 || settings.allowMultipleTouches) {
        settings.dragX.Drag(moved.x * settings.dragSensitivityX);
        settings.dragY.Drag(moved.y * settings.dragSensitivityY);
    }
    if (allowMultiDrag && m_touches.size() > 1) {
        multiDragX.Drag(moved.x * multiDragSensitivityX);
        multiDragY.Drag(moved.y * multiDragSensitivityY);
    }
    if (allowZoom)
        FollowZoom(center);
    if (allowRotate)
        FollowRotation(center);
}

void GUITouchInteraction::FollowZoom(Vec2 center)
{
    float distance = 0;
    if (m_touches.size() > 1) {
        for (Vec2 touch : m_touches)
            distance += (touch - center).Length() / float(m_touches.size());
        if (m_lastTouchCenterDist != 0)
            zoom.Drag((distance - m_lastTouchCenterDist) * zoomSensitivity / float(Screen::Height()));
    }
    m_lastTouchCenterDist = distance;
}

// How far all fingers together have turned about their middle. Summed up as products, as angles would jump at 180
// degrees.
void GUITouchInteraction::FollowRotation(Vec2 center)
{
    std::vector<Vec2> arms;
    if (m_touches.size() > 1)
        for (Vec2 touch : m_touches)
            arms.push_back(touch - center);
    if (!arms.empty() && arms.size() == m_lastArms.size()) {
        float along = 0, across = 0;
        for (size_t i = 0; i < arms.size(); i++) {
            along += Dot(m_lastArms[i], arms[i]);
            across += Cross(m_lastArms[i], arms[i]);
        }
        rotate.Drag(-std::atan2(across, along) * RadToDeg);
    }
    m_lastArms = std::move(arms);
}

void GUITouchInteraction::UpdateScalars()
{
    auto update = [](MomentumScalar& scalar, bool isPressed) {
        scalar.SetIsPressed(isPressed);
        scalar.Update();
    };
    bool isTouched = !m_touches.empty();
    update(DragX(), isTouched);
    update(DragY(), isTouched);
    if (allowMultiDrag) {
        update(multiDragX, m_touches.size() > 1);
        update(multiDragY, m_touches.size() > 1);
    }
    if (allowZoom)
        update(zoom, isTouched);
    if (allowRotate)
        update(rotate, isTouched);
}

} // namespace vantrel
