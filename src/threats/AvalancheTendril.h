// Streaks of snow that shoot out of the avalanche's front, land, and race on over the slope.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace engine {
class TrailRenderer;
}

namespace vantrel {

class AvalancheTendril : public Component {
    COMPONENT(AvalancheTendril, Component)
public:
    // Units a second.
    float speed = 50;
    float drag = 0.1f;
    float gravity = -40;
    float lifetime = 5;

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    Ref<TrailRenderer> m_trailRenderer;
    float m_initialTime = 0;
    float m_initialStartWidth = 0;
    float m_speed = 0;
    float m_lifetimer = 0;
};

// Throws one after the other, now higher, now lower.
class TendrilThrower : public Component {
    COMPONENT(TendrilThrower, Component)
public:
    Needed<AvalancheTendril> prefab;
    // Seconds from one to the next.
    FloatRange interval{0.2f, 0.6f};
    // How far above the thrower they begin.
    FloatRange height{0, 6};
    // Degrees by which they rise above the thrower's own way.
    FloatRange angle{10, 50};

    std::string FindFault() const override;

protected:
    void OnFrame() override;

private:
    float m_timeToNext = 0;
};

} // namespace vantrel
