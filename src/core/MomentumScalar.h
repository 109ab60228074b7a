// A value that is dragged, glides on, and bounces or springs back at its limits. All in real time.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/Range.h"

namespace vantrel {

class MomentumScalar {
public:
    RECORD(MomentumScalar)

    // Rates a second: how fast the shown value follows, and how fast a released one slows down.
    float trackingFilter = 20;
    float decelerationFilter = 5;
    float defaultValue = 0;
    FloatRange limit{-1, 1};
    // The share of its speed that is left when it glides into a limit and bounces.
    float limitBounce = 0.25f;
    bool useSoftLimit = false;
    FloatRange softLimit{-0.5f, 0.5f};
    bool returnToDefault = false;
    float returnToDefaultDelay = 3;
    FloatRange defaultLimit;

    void Drag(float amount);
    void SetIsPressed(bool pressed) { m_isPressed = pressed; }
    void Update();
    void Reset() { Reset(defaultValue); }
    void Reset(float value);
    float FilteredValue() const { return m_filteredValue; }
    void SetFilteredValue(float value) { m_filteredValue = value; }
    float Speed() const { return m_speed; }
    operator float() const { return m_filteredValue; }

private:
    void Settle(const FloatRange& range, float seconds);

    float m_targetValue = 0;
    float m_filteredValue = 0;
    float m_speed = 0;
    bool m_isDragging = false;
    bool m_isPressed = false;
    float m_releasedTimer = 0;
};

} // namespace vantrel
