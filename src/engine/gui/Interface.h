// What the player's hands do to widgets, and to things in the world that want to be touched.
//
// A component that wants to be told derives from TouchReceiver too; its object needs a widget, or a TouchBox in the
// world. A press belongs to whom it began on until it ends. What nobody takes goes to one receiver for all.
#pragma once

#include "engine/object/Component.h"
#include "engine/picture/Camera.h"
#include "engine/system/Maths.h"

namespace engine {

struct TouchReceiver {
    virtual void OnPress(bool) {}
    // Pressed and let go on the same one, without having been dragged away.
    virtual void OnClick() {}
    // In pixels.
    virtual void OnDrag(Vec2) {}
    virtual void OnDragOut() {}
    virtual void OnHover(bool) {}
    virtual void OnSelect(bool) {}
    // Asked before it is selected. After false the selection stays where it was.
    virtual bool AcceptsSelection() { return true; }
    virtual void OnWheel(float) {}

protected:
    ~TouchReceiver() = default;
};

// Lets something in the world be touched as its camera sees it, by default the one that sees its layer.
class TouchBox : public Component {
    COMPONENT(TouchBox, Component)
public:
    Vec3 center;
    Vec3 size{1, 1, 1};
    Ref<Camera> camera;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

class Interface {
public:
    // The camera that shows the layer "Interface".
    static Camera* GetCamera();
    // 2048, and more in windows that are upright or narrower than the canvas must be.
    static float CanvasHeight();
    // Canvas units for each pixel.
    static float PixelSizeAdjustment();

    // The camera that sees this widget or thing in the world, and where it sees it, in pixels.
    static const Camera* CameraOf(const Object& object);
    static std::optional<Rect> AreaOf(const Object& object);

    // One object at a time, for keys and pads. None once it is switched off.
    static Object* Selected();
    static void Select(Object* object);
    // By the mouse or a finger. The player then sees no mark on what is selected, and hasn't chosen it.
    static void SelectPointed(Object* object);
    static bool IsSelectionPointed();

    // Gets presses and drags that meet nothing.
    static Object* FallThrough();
    static void SetFallThrough(Object* object);

    // The foremost one here that wants to be touched.
    static Object* FindAt(Vec2 screenPoint);
    // For OnDrag: how far the touch has come since it was pressed. After a long way its release isn't a click.
    static Vec2 TotalDrag();

    // Raised in every frame, when touches were told and the actions are known.
    static inline StaticEvent<> CustomInput;
};

} // namespace engine
