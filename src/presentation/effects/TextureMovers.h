// Pictures that move on their surfaces: they flow, step, or take turns.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace engine {
class Renderer;
class Texture;
} // namespace engine

namespace vantrel {

class UVScroller : public Component {
    COMPONENT(UVScroller, Component)
public:
    // In whole pictures a second.
    Vec2 speed;
    bool useRealTime = false;
    bool wrap = false;
    int materialIndex = 0;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Ref<Renderer> m_renderer;
    size_t m_index = 0;
};

// Shows the parts of a picture one after the other: eyes that blink, a sign that flashes.
class UVStepper : public Component {
    COMPONENT(UVStepper, Component)
public:
    Vec2 step{0.5f, 0};
    float interval = 0.5f;
    bool useRealTime = true;
    // Past 1 it begins anew.
    bool wrap = true;
    int materialIndex = 0;
    // The renderer whose picture moves, if it isn't the one beside this.
    Ref<Renderer> overrideMeshRenderer;

    std::string FindFault() const override { return interval > 0 ? "" : "interval: above 0"; }

protected:
    void OnStarted() override;
    void OnEnabled() override { m_timer = 0; }
    void OnFrame() override;
    void OnDisabled() override;

private:
    Ref<Renderer> m_renderer;
    size_t m_index = 0;
    Vec2 m_originalTexOffset;
    float m_timer = 0;
};

// The net of light that water throws on what lies below it. All shaders see it as _Caustic, which comes from the
// direction _WorldCausticDir.
class CausticAnimator : public Component {
    COMPONENT(CausticAnimator, Component)
public:
    std::vector<Ref<Texture>> m_sequence;
    float m_fps = 1;

    std::string FindFault() const override;

protected:
    void OnStarted() override { Show(); }
    void OnFrame() override;

private:
    void Show() const;

    float m_cumulativeDelta = 0;
    size_t m_frameCounter = 0;
};

} // namespace vantrel
