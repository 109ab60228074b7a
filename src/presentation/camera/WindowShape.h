// How much of the world windows of different shapes see.
#pragma once

#include "engine/system/Maths.h"

namespace vantrel {

// Upright windows see as far to both sides as one of 4:3, and more above and below.
inline constexpr float NarrowestAspect = 4 / 3.0f;

// Degrees from the lower edge to the upper one.
inline float FitToWindow(float fieldOfView, float aspect)
{
    float missing = std::max(1.0f, NarrowestAspect / aspect);
    return 2 * RadToDeg * std::atan(missing * std::tan(fieldOfView / 2 * DegToRad));
}

} // namespace vantrel
