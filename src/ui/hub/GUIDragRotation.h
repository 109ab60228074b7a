// Figures that are turned by hand.
#pragma once

#include "core/Common.h"
#include "engine/gui/Interface.h"

namespace vantrel {

class ModelRenderer;

// Follows a drag, goes on turning after it, and knows when it was too much.
class DragSpin {
public:
    struct Settings {
        // How fast the angle follows, and how fast a turn dies, each second.
        float rotationFilter = 30;
        float speedFilter = 5;
        // Degrees for a drag across the whole screen.
        float sensitivity = 360;
        // Turning adds up, either way, and is forgotten at this many degrees a second.
        float cumulativeDecay = 100;
        // The sum from which on the figure is dizzy, in degrees.
        float dizzyThreshold = 360;
    };

    void SetDragging(bool isDragging) { m_isDragging = isDragging; }
    void Drag(Vec2 pixels, const Settings& settings);
    void Update(const Settings& settings);
    void TurnToFront() { m_target = 0; }
    // About the upright axis.
    float Rotation() const { return m_rotation; }
    bool IsDizzy(const Settings& settings) const { return m_cumulative > settings.dizzyThreshold; }

private:
    bool m_isDragging = false;
    float m_rotation = 0;
    float m_target = 0;
    // Degrees a second.
    float m_speed = 0;
    float m_cumulative = 0;
};

// Lets its widget be dragged to turn something.
class GUIDragRotation : public Component, public TouchReceiver {
    COMPONENT(GUIDragRotation, Component)
public:
    Needed<Transform> rotationNode;
    float rotationFilter = 30;
    float rotationSpeedFilter = 5;
    float dragSensitivity = 360;
    // The figure that gets dizzy. May be none.
    Ref<ModelRenderer> model;
    float modelIdleDelay = 0.5f;
    float rotationCumulativeDecay = 1000;
    float rotationCumulativeDizzyhreshold = 150;

    void OnPress(bool isPressed) override { m_spin.SetDragging(isPressed); }
    void OnDrag(Vec2 pixels) override { m_spin.Drag(pixels, Settings()); }
    bool AcceptsSelection() override { return false; }

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    DragSpin::Settings Settings() const;

    DragSpin m_spin;
    // Real time.
    double m_idleStartTime = 0;
};

} // namespace vantrel
