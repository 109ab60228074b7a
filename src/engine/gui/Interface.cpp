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
// Some 9 mm on a phone, in units of the canvas.
constexpr float FingerWidth = 290;

struct Press {
    int touch;
    Ref<Object> target;
    Vec2 total;
    bool isOver = true;
    bool isFallThrough;
};

struct InterfaceState {
    Ref<Object> selected;
    bool isSelectionPointed = false;
    Ref<Object> fallThrough;
    Ref<Object> hovered;
    Vec2 pointer;
    std::vector<Press> presses;
    // How far the touch has come whose drag is just being told.
    Vec2 totalDrag;
    std::vector<TouchBox*> boxes;
};

PerGame<InterfaceState> s_interface;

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

// The foremost widget under a point that wants to be touched. `placeOn` tells where that point lies on a widget's own
// plane.
Widget* FindOn(const Panel& panel, const std::function<std::optional<Vec2>(const Transform&)>& placeOn)
{
    Widget* foremost = nullptr;
    for (Widget* widget : panel.Widgets()) {
        if ((foremost && widget->Depth() < foremost->Depth()) || !widget->GetComponent<TouchReceiver>())
            continue;
        // What is still to pop in has no size, and would lie under every point.
        const Transform& transform = widget->GetTransform();
        Vec3 scale = transform.WorldScale();
        if (scale.x == 0 || scale.y == 0)
            continue;
        if (auto place = placeOn(transform); place && widget->LocalRect().Contains(*place))
            foremost = widget;
    }
    return foremost;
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
        if (Widget* widget = FindOn(*panel, [&](const Transform& t) { return t.FromWorld(world).XY(); }))
            foremost = &widget->GetObject();
        else if (panel->clips && panel->GetComponent<TouchReceiver>())
            // Between its rows a list can be dragged, too.
            foremost = &panel->GetObject();
    }
    return foremost;
}

// In units of the canvas.
Vec2 SeenSize(const Widget& widget)
{
    Vec3 scale = widget.GetTransform().WorldScale();
    return {std::fabs(scale.x) * float(widget.Width()), std::fabs(scale.y) * float(widget.Height())};
}

// A shade, a sheet or a list between its rows: a finger close to something small meant that, and not what lies behind
// it.
bool IsBackdrop(const Object& object)
{
    const Camera* canvas = Interface::GetCamera();
    const Widget* widget = object.GetComponent<Widget>();
    if (!canvas || !canvas->layers.Contains(object.Layer()))
        return false;
    Vec2 size = widget ? SeenSize(*widget) : Vec2{Infinity, Infinity};
    return std::min(size.x, size.y) > 2 * FingerWidth;
}

// The small one that a finger has just missed, if it isn't behind what is there.
Object* FindMissedAt(Vec2 screenPoint, const Object* there)
{
    Camera* camera = Interface::GetCamera();
    if (!camera)
        return nullptr;
    Vec3 world = camera->ScreenToWorld(Vec3(screenPoint, 10));
    world.z = 0;
    const Widget* behind = there ? there->GetComponent<Widget>() : nullptr;
    const Panel* lowest = behind ? behind->GetPanel() : there ? there->GetComponent<Panel>() : nullptr;
    Object* nearest = nullptr;
    float distance = Infinity;
    for (Panel* panel : Panel::All()) {
        if (panel == lowest)
            lowest = nullptr;
        if (lowest || !camera->layers.Contains(panel->GetObject().Layer()) || panel->WholeAlpha() < 0.01f ||
            !panel->Shows(world))
            continue;
        for (Widget* widget : panel->Widgets()) {
            Vec2 size = SeenSize(*widget);
            if (size.x == 0 || size.y == 0 || std::min(size.x, size.y) >= FingerWidth ||
                (behind && panel == behind->GetPanel() && widget->Depth() < behind->Depth()))
                continue;
            Vec2 away = widget->GetTransform().ToWorld(Vec3(widget->LocalRect().Center())).XY() - world.XY();
            bool isMeant = std::fabs(away.x) < std::max(size.x, FingerWidth) / 2 &&
                           std::fabs(away.y) < std::max(size.y, FingerWidth) / 2;
            if (isMeant && away.Length() < distance && widget->GetComponent<TouchReceiver>()) {
                nearest = &widget->GetObject();
                distance = away.Length();
            }
        }
    }
    return nearest;
}

Bounds SeenBy(const Camera& camera, const TouchBox& box)
{
    Bounds onScreen = Bounds::Nothing();
    for (int corner = 0; corner < 8; corner++) {
        Vec3 half{corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f};
        onScreen.Add(camera.WorldToScreen(box.GetTransform().ToWorld(box.center + box.size * half)));
    }
    return onScreen;
}

// Boxes, and widgets on panels that stand in the world. The nearest one wins.
Object* FindInWorldAt(Vec2 screenPoint)
{
    Object* nearest = nullptr;
    float distance = Infinity;
    auto take = [&](Object& object, float depth) {
        if (depth > 0 && depth < distance) {
            nearest = &object;
            distance = depth;
        }
    };
    for (TouchBox* box : s_interface->boxes) {
        const Camera* camera = Interface::CameraOf(box->GetObject());
        Bounds seen = camera ? SeenBy(*camera, *box) : Bounds::Nothing();
        if (screenPoint.x >= seen.min.x && screenPoint.x <= seen.max.x && screenPoint.y >= seen.min.y &&
            screenPoint.y <= seen.max.y)
            take(box->GetObject(), seen.min.z);
    }
    const Camera* canvas = Interface::GetCamera();
    for (Panel* panel : Panel::All()) {
        const Camera* camera = Interface::CameraOf(panel->GetObject());
        if (!camera || camera == canvas || panel->WholeAlpha() < 0.01f)
            continue;
        Vec3 near = camera->ScreenToWorld(Vec3(screenPoint, 1)), far = camera->ScreenToWorld(Vec3(screenPoint, 100));
        Widget* widget = FindOn(*panel, [&](const Transform& transform) -> std::optional<Vec2> {
            Vec3 from = transform.FromWorld(near), to = transform.FromWorld(far);
            if (from.z == to.z)
                return {};
            Vec3 place = from + (to - from) * (from.z / (from.z - to.z));
            if (!panel->Shows(transform.ToWorld(place)))
                return {};
            return place.XY();
        });
        if (widget)
            take(widget->GetObject(), camera->WorldToScreen(widget->GetObject().WorldPosition()).z);
    }
    return nearest;
}

void BeginPress(const Touch& touch)
{
    // A quick finger may have left that place within the same frame.
    Object* target = Interface::FindAt(touch.start);
    if (target)
        Input::Take(touch.id);
    bool isFallThrough = !target;
    s_interface->presses.push_back(
        {touch.id, target ? target : s_interface->fallThrough.Get(), {}, true, isFallThrough});
    Tell(s_interface->presses.back().target, [](TouchReceiver& r) { r.OnPress(true); });
}

void EndPress(Press press)
{
    float reach = ClickReach * float(Screen::Height()) / 720;
    Ref<Object> target = press.target;
    bool isClick = !press.isFallThrough && press.isOver && press.total.Length() <= reach;
    // Before the release is told: its receiver may select something else, and that counts.
    if (isClick)
        Interface::SelectPointed(target);
    Tell(target, [](TouchReceiver& r) { r.OnPress(false); });
    if (isClick)
        Tell(target, [](TouchReceiver& r) { r.OnClick(); });
}

void DispatchTouches()
{
    auto touches = Input::Touches();
    for (const Touch& touch : touches) {
        if (touch.hasBegun)
            BeginPress(touch);
        auto& presses = s_interface->presses;
        auto press = std::find_if(presses.begin(), presses.end(), [&](auto& one) { return one.touch == touch.id; });
        if (press == presses.end())
            continue;
        if (touch.delta != Vec2()) {
            press->total += touch.delta;
            s_interface->totalDrag = press->total;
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
    bool isPointing = Controls::Scheme() == ControlScheme::Touch;
    Vec2 pointer = Input::PointerPosition();
    bool hasMoved = std::exchange(s_interface->pointer, pointer) != pointer;
    Object* under = Interface::FindAt(pointer);
    if (isPointing && under != s_interface->hovered.Get()) {
        // Nor does a pointer at rest hover over what slides along below it.
        Object* next = hasMoved ? under : nullptr;
        Ref<Object> before = std::exchange(s_interface->hovered, Ref<Object>(next));
        Tell(before, [](TouchReceiver& r) { r.OnHover(false); });
        Tell(next, [](TouchReceiver& r) { r.OnHover(true); });
    }
    if (float wheel = Input::Wheel(); wheel != 0)
        Tell(under ? under : s_interface->fallThrough.Get(), [wheel](TouchReceiver& r) { r.OnWheel(wheel); });
}

const FrameJoin s_dispatch{Stage::Events, 10, Dispatch};
// After the actions of this frame are known.
const FrameJoin s_custom{Stage::Events, 30, [] { Interface::CustomInput.Raise(); }};

} // namespace

void TouchBox::OnEnabled() { s_interface->boxes.push_back(this); }
void TouchBox::OnDisabled() { std::erase(s_interface->boxes, this); }

Camera* Interface::GetCamera()
{
    static const int layer = Layers::Number("Interface");
    for (Camera* camera : Camera::All())
        if (camera->isOrthographic && camera->layers.Contains(layer) && !camera->target)
            return camera;
    return nullptr;
}

const Camera* Interface::CameraOf(const Object& object)
{
    const TouchBox* box = object.GetComponent<TouchBox>();
    if (box && box->camera)
        return box->camera->IsActiveAndEnabled() ? box->camera.Get() : nullptr;
    const Camera* canvas = GetCamera();
    if (canvas && canvas->layers.Contains(object.Layer()))
        return canvas;
    const Camera* last = nullptr;
    for (const Camera* camera : Camera::All())
        if (camera != canvas && !camera->target && camera->layers.Contains(object.Layer()) &&
            (!last || camera->order >= last->order))
            last = camera;
    return last;
}

std::optional<Rect> Interface::AreaOf(const Object& object)
{
    const Camera* camera = CameraOf(object);
    if (!camera)
        return {};
    Bounds seen = Bounds::Nothing();
    if (const TouchBox* box = object.GetComponent<TouchBox>())
        seen = SeenBy(*camera, *box);
    else if (const Widget* widget = object.GetComponent<Widget>())
        for (Vec3 corner : widget->WorldCorners())
            seen.Add(camera->WorldToScreen(corner));
    else
        seen.Add(camera->WorldToScreen(object.WorldPosition()));
    if (seen.min.z <= 0)
        return {};
    return Rect{seen.min.x, seen.min.y, seen.max.x - seen.min.x, seen.max.y - seen.min.y};
}

float Interface::CanvasHeight()
{
    const Camera* camera = GetCamera();
    return camera ? 2 * camera->HalfHeight() : float(Widget::CanvasHeight);
}

float Interface::PixelSizeAdjustment() { return CanvasHeight() / float(Screen::Height()); }

Object* Interface::Selected()
{
    Ref<Object>& selected = s_interface->selected;
    if (selected && !selected->IsActiveInHierarchy())
        selected = nullptr;
    return selected;
}

void Interface::Select(Object* object)
{
    Ref<Object> before = Selected();
    if (before.Get() == object) {
        s_interface->isSelectionPointed = false;
        return;
    }
    bool isAccepted = true;
    Tell(object, [&](TouchReceiver& r) { isAccepted &= r.AcceptsSelection(); });
    if (!isAccepted)
        return;
    s_interface->selected = object;
    s_interface->isSelectionPointed = false;
    Tell(before, [](TouchReceiver& r) { r.OnSelect(false); });
    Tell(object, [](TouchReceiver& r) { r.OnSelect(true); });
}

void Interface::SelectPointed(Object* object)
{
    if (Selected() == object)
        return;
    Select(object);
    // Unless it was refused, or has passed the selection on.
    if (Selected() == object)
        s_interface->isSelectionPointed = true;
}

bool Interface::IsSelectionPointed() { return s_interface->isSelectionPointed; }

Object* Interface::FallThrough() { return s_interface->fallThrough; }
void Interface::SetFallThrough(Object* object) { s_interface->fallThrough = object; }

Object* Interface::FindAt(Vec2 screenPoint)
{
    Object* there = FindWidgetAt(screenPoint);
    if (!there)
        there = FindInWorldAt(screenPoint);
    Object* missed = !there || IsBackdrop(*there) ? FindMissedAt(screenPoint, there) : nullptr;
    return missed ? missed : there;
}

Vec2 Interface::TotalDrag() { return s_interface->totalDrag; }

} // namespace engine
