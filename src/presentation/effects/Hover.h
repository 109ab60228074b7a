// Things that float about their place: pages, photos, rewards. No two of them move in step.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Hover : public Component {
    COMPONENT(Hover, Component)
public:
    // Goes on while the game is paused.
    bool useRealTime = true;
    // Takes a second to get there from the pose that it had when it was enabled.
    bool easeInOnEnable = true;
    float hoverMagnitude = 0.2f;
    // Half cycles a second.
    float hoverFrequencyMin = 0.25f;
    float hoverFrequencyMax = 0.5f;

    float MagnitudeScale() const { return m_magnitudeScale; }
    void SetMagnitudeScale(float scale) { m_magnitudeScale = scale; }
    float StartupFactor() const;
    std::string FindFault() const override;

protected:
    double Clock() const;
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    Vec3 m_initialLocalPosition;
    Vec3 m_startupLocalPosition;
    float m_magnitudeScale = 1;
    float m_hoverFrequency1 = 1, m_hoverOffset1 = 0;
    float m_hoverFrequency2 = 1, m_hoverOffset2 = 0;
    double m_lastEnabledTime = 0;
};

// Turns to and fro as well.
class HoverRotate : public Hover {
    COMPONENT(HoverRotate, Hover)
public:
    // Degrees about each axis.
    Vec3 rotateMagnitude{30, 0, 0};
    float rotateFrequencyMin = 0.25f;
    float rotateFrequencyMax = 0.5f;

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    Quat m_initialLocalRotation;
    Quat m_startupLocalRotation;
    Vec3 m_rotateOffset;
    float m_rotateFrequency = 1;
};

} // namespace vantrel
