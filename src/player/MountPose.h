// How the hero gets on something that comes out of nowhere in the middle of a ride: how steep, and how fast.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Player;

struct MountPose {
    Quat rotation;
    // Along the rotation, in place of the hero's own velocity. 0 leaves him that.
    Vec2 velocityOverride;

    // Pitches in degrees. A hero below minSpeed gets the difference as his velocity, not minSpeed itself. 0 asks for no
    // speed.
    static MountPose Of(const Player& player, float minPitch, float maxPitch, float minSpeed);
};

} // namespace vantrel
