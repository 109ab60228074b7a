#include "engine/gui/Interface.h"

#include "engine/content/Fields.h"
#include "engine/gui/Panel.h"
#include "engine/gui/Widget.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/object/Frame.h"
#include "engine/object/Object.h"
#include "engine/picture/Screen.h"

namespace engine {

FIELDS(TouchBox, center, size, camera)

namespace {

// Pixels that a press may wander and still be a click, on a screen 720 high.
constexpr float ClickReach = 24;

struct Press {
    int touch;
    Ref<Object> target;
    Vec2 total;
    bool isOver = true;
    bool isFallThrough;
};

struct State {
    Ref<Object> selected;
    Ref<Object> fallThrough;
    Ref<Object> hovered;
    std::vector<Press> presses;
    // Of the touch that is being told of.
    Vec2 totalDrag;
    std::vector<TouchBox*> boxes;
    bool isEnabled = true;
};

PerGame<State> s_state;

void Tell(const Ref<Object>& object, const std::function<void(TouchReceiver&)>& what)
{
    if (!object || !object->IsActiveInHierarchy())
        return;
    try {
        object->Each<TouchReceiver>(what);
    } catch (...) {
        LogException("the interface", std::current_exception());
    }
}

bool IsInside(const Widget& widget, Vec3 world)
{
    return widget.LocalRect().Contains(widget.GetTransform().FromWorld(world).XY());
}

Object* FindWidgetAt(Vec2 screenPoint)
{
    Camera* camera = Interface::GetCamera();
    if (!camera)
        return nullptr;
    Vec3 world = camera->ScreenToWorld(Vec3(screenPoint, 10));
    world.z = 0;
    Object* foremost = nullptr;
    for (Panel* panel : Panel::All()) {
        if (!camera->layers.Contains(panel->GetObject().Layer()) || panel->WholeAlpha() < 0.01f || !panel->Shows(world))
            continue;
        int highest = INT_MIN;
        for (Widget* widget : panel->Widgets())
            if (widget->Depth() >= highest && IsInside(*widget, world) && widget->GetComponent<TouchReceiver>()) {
                foremost = &widget->GetObject();
                highest = widget->Depth();
            }
    }
    return foremost;
}

Object* FindBoxAt(Vec2 screenPoint)
{
    Object* nearest = nullptr;
    float distance = Infinity;
    for (TouchBox* box : s_state->boxes) {
        const Camera* camera = box->camera;
        if (!camera || !camera->IsActiveAndEnabled())
            continue;
        Bounds onScreen = Bounds::Nothing();
        for (int corner = 0; corner < 8; corner++) {
            Vec3 half{corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f};
            onScreen.Add(camera->WorldToScreen(box->GetTransform().ToWorld(box->center + box->size * half)));
        }
        if (onScreen.min.z > 0 && onScreen.min.z < distance && screenPoint.x >= onScreen.min.x &&
            screenPoint.x <= onScreen.max.x && screenPoint.y >= onScreen.min.y && screenPoint.y <= onScreen.max.y) {
            nearest = &box->GetObject();
            distance = onScreen.min.z;
        }
    }
    return nearest;
}

void BeginPress(const Touch& touch)
{
    Object* target = Interface::FindAt(touch.position);
    if (target)
        Input::Take(touch.id);
    bool isFallThrough = !target;
    s_state->presses.push_back({touch.id, target ? target : s_state->fallThrough.Get(), {}, true, isFallThrough});
    Tell(s_state->presses.back().target, [](TouchReceiver& r) { r.OnPress(true); });
}

void EndPress(Press press)
{
    float reach = ClickReach * float(Screen::Height()) / 720;
    Ref<Object> target = press.target;
    bool isClick = !press.isFallThrough && press.isOver && press.total.Length() <= reach;
    // Before the release: what that sets off may select something else.
    if (isClick)
        Interface::Select(target);
    Tell(target, [](TouchReceiver& r) { r.OnPress(false); });
    if (isClick)
        Tell(target, [](TouchReceiver& r) { r.OnClick(); });
}

void DispatchTouches()
{
    auto touches = Input::Touches();
    for (const Touch& touch : touches) {
        if (touch.hasBegun && s_state->isEnabled)
            BeginPress(touch);
        auto& presses = s_state->presses;
        auto press = std::find_if(presses.begin(), presses.end(), [&](auto& one) { return one.touch == touch.id; });
        if (press == presses.end())
            continue;
        if (touch.delta != Vec2()) {
            press->total += touch.delta;
            s_state->totalDrag = press->total;
            Ref<Object> target = press->target;
            bool wasOver = press->isOver;
            press->isOver = press->isFallThrough || Interface::FindAt(touch.position) == target.Get();
            bool left = wasOver && !press->isOver;
            Vec2 delta = touch.delta;
            Tell(target, [delta](TouchReceiver& r) { r.OnDrag(delta); });
            if (left)
                Tell(target, [](TouchReceiver& r) { r.OnDragOut(); });
        }
        if (touch.hasEnded) {
            press = std::find_if(presses.begin(), presses.end(), [&](auto& one) { return one.touch == touch.id; });
            if (press == presses.end())
                continue;
            Press ended = *press;
            presses.erase(press);
            EndPress(ended);
        }
    }
}

void Dispatch()
{
    DispatchTouches();
    // A pointer that rests while keys or a pad are used hovers over nothing new.
    bool isPointing = s_state->isEnabled && Controls::Scheme() == ControlScheme::Touch;
    Object* under = s_state->isEnabled ? Interface::FindAt(Input::PointerPosition()) : nullptr;
    if (isPointing && under != s_state->hovered.Get()) {
        Ref<Object> before = std::exchange(s_state->hovered, Ref<Object>(under));
        Tell(before, [](TouchReceiver& r) { r.OnHover(false); });
        Tell(under, [](TouchReceiver& r) { r.OnHover(true); });
    }
    if (float wheel = Input::Wheel(); wheel != 0)
        Tell(under ? under : s_state->fallThrough.Get(), [wheel](TouchReceiver& r) { r.OnWheel(wheel); });
}

const FrameJoin s_dispatch{Stage::Events, 10, Dispatch};
// With the actions of this frame.
const FrameJoin s_custom{Stage::Events, 30, [] { Interface::CustomInput.Raise(); }};

} // namespace

void TouchBox::OnEnabled() { s_state->boxes.push_back(this); }
void TouchBox::OnDisabled() { std::erase(s_state->boxes, this); }

Camera* Interface::GetCamera()
{
    static const int layer = Layers::Number("Interface");
    for (Camera* camera : Camera::All())
        if (camera->isOrthographic && camera->layers.Contains(layer) && !camera->target)
            return camera;
    return nullptr;
}

float Interface::PixelSizeAdjustment() { return float(Widget::CanvasHeight) / float(Screen::Height()); }

Object* Interface::Selected()
{
    Ref<Object>& selected = s_state->selected;
    if (selected && !selected->IsActiveInHierarchy())
        selected = nullptr;
    return selected;
}

void Interface::Select(Object* object)
{
    Ref<Object> before = Selected();
    if (before.Get() == object)
        return;
    bool isAccepted = true;
    Tell(object, [&](TouchReceiver& r) { isAccepted &= r.AcceptsSelection(); });
    if (!isAccepted)
        return;
    s_state->selected = object;
    Tell(before, [](TouchReceiver& r) { r.OnSelect(false); });
    Tell(object, [](TouchReceiver& r) { r.OnSelect(true); });
}

Object* Interface::FallThrough() { return s_state->fallThrough; }
void Interface::SetFallThrough(Object* object) { s_state->fallThrough = object; }

Object* Interface::FindAt(Vec2 screenPoint)
{
    Object* widget = FindWidgetAt(screenPoint);
    return widget ? widget : FindBoxAt(screenPoint);
}

Vec2 Interface::TotalDrag() { return s_state->totalDrag; }
bool Interface::IsTouchEnabled() { return s_state->isEnabled; }
void Interface::SetTouchEnabled(bool enabled) { s_state->isEnabled = enabled; }

} // namespace engine
