// How screens look back at a run that is over: they glide after the threat, above the ground below it.
#pragma once

#include "core/WorldPoint.h"

namespace vantrel {

class ThreatView {
public:
    // Looks there at once, or at the hero if the threat is too far behind, and lets its steps no longer shake the view.
    void Begin(float verticalOffset);
    // The threat must be there.
    Vec3 Follow(float verticalOffset, float deltaTime);

    // Far behind the hero the slope has been taken away: a threat that still hunts there would be seen in the air.
    static bool IsOnSlope(Vec3 place);
    // Once the hero has left the picture by this much he isn't needed any more.
    static void RemovePlayerOutOfSight(float threshold);

private:
    WorldPoint m_place;
};

} // namespace vantrel
