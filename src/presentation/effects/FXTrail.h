// A ribbon that follows its object: the track in the snow, the streak of a glide, the tail of a fire.
#pragma once

#include "core/Common.h"
#include "engine/picture/Renderer.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class SoundEffect;

class FXTrail : public Component {
    COMPONENT(FXTrail, Component)
public:
    static constexpr int FrameOrder = 50;

    int maxSegments = 50;
    float minSegmentDistance = 0.25f;
    float startWidth = 1;
    float endWidth = 0;
    Color startColor;
    Color endColor{0, 0, 0};
    Ref<Material> material;
    // The steepest ground on which it is seen, as in LineRenderer.
    float steepest = Infinity;

    void SetStartWidth(float width);
    void SetStartColor(Color color);
    void SetAlpha(float alpha);
    // Begins anew where it is.
    void Clear();
    // Stays where it lies, fades, and switches its object off.
    void FadeAway();
    std::string FindFault() const override { return maxSegments < 1 ? "maxSegments: at least 1" : ""; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void GenerateSegment(Vec3 position);
    void OnLocationOriginChanged(Vec3 offset);

    Ref<LineRenderer> m_lineRenderer;
    // The newest first, as the line has them.
    Vec3 m_lastPosition;
    // How much of it is still seen while it fades away, from 1 to 0.
    std::optional<float> m_fade;
};

// The streak of a push: it fades, and then switches its object off. In what comes from a pool it has to be on a child,
// and a DelayedEnable on the root switches the child on again.
class FXBoostTrail : public FXTrail {
    COMPONENT(FXBoostTrail, FXTrail)
public:
    // Seconds; 0 leaves it on.
    float lifeTime = 1;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    float m_timer = 0;
};

// The streak behind a gliding body.
class FXAirEffect : public Component {
    COMPONENT(FXAirEffect, Component)
public:
    Ref<FXTrail> glideTrail;
    float glideTrailMaxStartWidth = 1;
    Ref<ParticleSystem> particles;

    void SetTrailNode(Transform* node);
    void SetGlidingRatio(float ratio);

protected:
    void OnEnabled() override;

private:
    void OnLocationPreOriginChanged();

    // Gets louder with the glide.
    Ref<SoundEffect> m_soundEffect;
    bool m_gliding = false;
};

// The ribbon of a flip: it jumps up and decays.
class FXBackflipEffect : public Component {
    COMPONENT(FXBackflipEffect, Component)
public:
    Needed<FXTrail> backflipTrail;
    float backflipMaxStartWidth = 1;
    // A second ribbon, which gets narrower with the first.
    Ref<FXTrail> otherTrail;
    float otherMaxStartWidth = 0.5f;
    // How much of its full width the ribbon loses in a second.
    float backflipDecayFilter = 2;

    void SetBackflipRatio(float ratio) { m_targetBackflipRatio = ratio; }

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    float m_backflipRatio = 0;
    float m_targetBackflipRatio = 0;
};

} // namespace vantrel
