#include "presentation/effects/Hover.h"

#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(Hover, useRealTime, easeInOnEnable, hoverMagnitude, hoverFrequencyMin, hoverFrequencyMax)
FIELDS(HoverRotate, rotateMagnitude, rotateFrequencyMin, rotateFrequencyMax)

static float PickOffset(float frequency) { return Random::Range(-1 / frequency, 1 / frequency); }

static float WaveAt(double time, float frequency, float offset)
{
    return float(std::sin(frequency * (time + offset) * std::numbers::pi));
}

std::string Hover::FindFault() const
{
    return hoverFrequencyMin > 0 && hoverFrequencyMax > 0 ? "" : "hoverFrequencyMin, hoverFrequencyMax: above 0";
}

std::string HoverRotate::FindFault() const
{
    return rotateFrequencyMin > 0 && rotateFrequencyMax > 0 ? Super::FindFault()
                                                            : "rotateFrequencyMin, rotateFrequencyMax: above 0";
}

double Hover::Clock() const { return useRealTime ? Time::RealSinceStart() : Time::Now(); }

float Hover::StartupFactor() const { return easeInOnEnable ? float(std::min(Clock() - m_lastEnabledTime, 1.0)) : 1; }

void Hover::OnCreated() { m_initialLocalPosition = GetTransform().Position(); }

void Hover::OnEnabled()
{
    m_hoverFrequency1 = Random::Range(hoverFrequencyMin, hoverFrequencyMax);
    m_hoverOffset1 = PickOffset(m_hoverFrequency1);
    m_hoverFrequency2 = Random::Range(hoverFrequencyMin, hoverFrequencyMax);
    m_hoverOffset2 = PickOffset(m_hoverFrequency2);
    m_lastEnabledTime = Clock();
    m_startupLocalPosition = GetTransform().Position();
}

void Hover::OnLateFrame()
{
    if (hoverMagnitude <= 0)
        return;
    double now = Clock();
    float magnitude = hoverMagnitude * m_magnitudeScale;
    Vec3 place = m_initialLocalPosition + Vec3{WaveAt(now, m_hoverFrequency1, m_hoverOffset1) * magnitude,
                                               WaveAt(now, m_hoverFrequency2, m_hoverOffset2) * magnitude};
    GetTransform().SetPosition(Lerp(m_startupLocalPosition, place, StartupFactor()));
}

void HoverRotate::OnCreated()
{
    Super::OnCreated();
    m_initialLocalRotation = GetTransform().Rotation();
}

void HoverRotate::OnEnabled()
{
    m_rotateFrequency = Random::Range(rotateFrequencyMin, rotateFrequencyMax);
    for (float* offset : {&m_rotateOffset.x, &m_rotateOffset.y, &m_rotateOffset.z})
        *offset = PickOffset(m_rotateFrequency);
    m_startupLocalRotation = GetTransform().Rotation();
    Super::OnEnabled();
}

void HoverRotate::OnLateFrame()
{
    double now = Clock();
    Vec3 turn{WaveAt(now, m_rotateFrequency, m_rotateOffset.x) * rotateMagnitude.x,
              WaveAt(now, m_rotateFrequency, m_rotateOffset.y) * rotateMagnitude.y,
              WaveAt(now, m_rotateFrequency, m_rotateOffset.z) * rotateMagnitude.z};
    Quat pose = m_initialLocalRotation * Quat::Euler(turn * MagnitudeScale());
    GetTransform().SetRotation(Slerp(m_startupLocalRotation, pose, StartupFactor()));
    Super::OnLateFrame();
}

} // namespace vantrel
