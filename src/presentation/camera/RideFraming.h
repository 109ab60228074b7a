// Makes room in the picture of a ride: for the ground that he is about to reach, however high he flies, and in upright
// windows for him.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"
#include "engine/system/Range.h"

namespace vantrel {

class MainCamera;
struct CameraTarget;

struct RideFraming {
    RECORD(RideFraming)

    // Upright windows are so narrow that he would be small, were more to be seen behind and ahead of him. The faster he
    // is the more they show, so that he sees things coming for as long.
    FloatRange uprightBehind{10, 8};
    FloatRange uprightAhead{31, 47};
    float uprightWarning = 1.6f;
    // Where slopes are gentle he stands lower in the picture, but neither he nor the way ahead below these shares.
    float lowestHero = 0.4f;
    float lowestWayAhead = 0.27f;
    // High in the air he rises up to here, and then more is seen, until the ground that he reaches in so many seconds
    // stands above its share. The counters begin above him: the nearer he comes to his highest place, the more the view
    // rises with him.
    float highestHero = 0.8f;
    float easyHero = 0.7f;
    float lowestLanding = 0.1f;
    float landingTime = 1.1f;
    // The view takes about as many seconds to open, so it looks at where he will be by then.
    float openingTime = 0.4f;
    // Rates a second. What opens below him is to be seen at once, and the view closes in again slowly.
    float openingRate = 5;
    float closingRate = 1.5f;

    // Upright; wide windows are left alone. The target's place is his.
    void StepNearer(CameraTarget& target, const MainCamera& camera, float speed, float deltaTime, bool snap);
    // Moves him up or down in the picture, and finds out how much more than usual is to be seen.
    void KeepGroundInView(CameraTarget& target, const MainCamera& camera, Vec2 velocity, float deltaTime, bool snap);
    // Without him.
    void ForgetGround(CameraTarget& target, float deltaTime, bool snap);
    // Shows as much, and him below the counters, however fast he rises: the target follows him a little late.
    void Open(CameraTarget& target, const MainCamera& camera, float heroHeight) const;

private:
    float Ease(float now, float wanted, bool isOpening, float deltaTime, bool snap) const;
    void Widen(float wanted, float deltaTime, bool snap);

    float m_ahead = 0;
    float m_shift = 0;
    // The second follows the first, so that it begins as softly as it ends.
    float m_nextWidening = 1;
    float m_widening = 1;
};

} // namespace vantrel
