// Frames the picture of a ride: the ground that the hero is about to reach stays in view, however high he flies, and
// upright windows show him from nearer.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"
#include "engine/system/Range.h"

namespace vantrel {

class MainCamera;
struct CameraTarget;

struct RideFraming {
    RECORD(RideFraming)

    // Metres behind and ahead of the hero in upright windows. These are so narrow that he would be small if they showed
    // as much as others. The faster he is the further ahead they show, so that he sees things coming for as long.
    FloatRange uprightBehind{10, 8};
    FloatRange uprightAhead{31, 47};
    float uprightWarning = 1.6f;
    // Heights in the picture, as shares of it from below. Where slopes are gentle the hero stands lower, but neither he
    // nor the way ahead below these.
    float lowestHero = 0.4f;
    float lowestWayAhead = 0.27f;
    // When the hero flies high he first rises in the picture, up to highestHero, as the counters begin above that. Then
    // more is seen, until the ground that he reaches in landingTime seconds stands above lowestLanding. From easyHero
    // on the view begins to rise with him.
    float highestHero = 0.8f;
    float easyHero = 0.7f;
    float lowestLanding = 0.1f;
    float landingTime = 1.1f;
    // Seconds that the view takes to open: it is made for where the hero will be by then.
    float openingTime = 0.4f;
    // Rates a second. What opens below the hero is to be seen at once, and the view closes in again slowly.
    float openingRate = 5;
    float closingRate = 1.5f;

    // For upright windows; wide ones are left alone. The target has to stand where the hero is.
    void StepNearer(CameraTarget& target, const MainCamera& camera, float speed, float deltaTime, bool snap);
    // Moves the hero up or down in the picture, and finds out how much more than usual is to be seen. Open shows it.
    void KeepGroundInView(CameraTarget& target, const MainCamera& camera, Vec2 velocity, float deltaTime, bool snap);
    // In place of KeepGroundInView while there is no hero: goes back to the usual view.
    void ForgetGround(CameraTarget& target, float deltaTime, bool snap);
    // Shows as much as KeepGroundInView has found. The target follows the hero a little late, so it takes his true
    // height to keep him below the counters.
    void Open(CameraTarget& target, const MainCamera& camera, float heroHeight) const;

private:
    float Ease(float now, float wanted, bool isOpening, float deltaTime, bool snap) const;
    void Widen(float wanted, float deltaTime, bool snap);

    float m_ahead = 0;
    float m_shift = 0;
    // How much more than usual is seen. The second follows the first, so that it begins as softly as it ends.
    float m_nextWidening = 1;
    float m_widening = 1;
};

} // namespace vantrel
