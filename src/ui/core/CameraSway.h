// A menu's view of the world never stands still: it drifts from one place near its own to the next.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"
#include "engine/tween/Ease.h"

namespace vantrel {

struct CameraSway {
    Vec3 fromOffset, toOffset;
    Vec3 fromRotation, toRotation;
    float timer = 0;
    float period = 0;

    // When it has arrived, chance says where it goes next and how long that takes.
    void Update(float seconds, const FloatRange& periods, const Vector3Range& offsets, const Vector3Range& rotations)
    {
        timer += seconds;
        if (timer >= period)
            *this = {toOffset, offsets.GetRandomValue(), toRotation, rotations.GetRandomValue(),
                     0,        periods.GetRandomValue()};
    }
    float Ratio() const { return EaseRatio(Ease::SineInOut, timer, period); }
    Vec3 Offset() const { return Lerp(fromOffset, toOffset, Ratio()); }
    Vec3 Rotation() const { return Lerp(fromRotation, toRotation, Ratio()); }
};

} // namespace vantrel
