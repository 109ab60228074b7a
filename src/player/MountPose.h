// How he gets on something that comes out of nowhere in the middle of a ride: never too steep, and never slowly.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Player;

struct MountPose {
    Quat rotation;
    // Along the rotation. Nothing leaves him as fast as he is.
    Vec2 velocityOverride;

    // In degrees. No speed is asked for with 0.
    static MountPose Of(const Player& player, float minPitch, float maxPitch, float minSpeed);
};

} // namespace vantrel
