// A body with wings: it keeps up its speed through the air, sinks with its nose, and is lifted by input, wind and
// updrafts.
#pragma once

#include "player/Actor.h"

namespace vantrel {

class Actor_Flyer : public Actor {
    COMPONENT(Actor_Flyer, Actor)
public:
    // Below this speed through the air the wings beat.
    float defaultSpeed = 30;
    float acceleration = 30;
    float minLateralDrag = 100;
    float maxLateralDrag = 600;
    // Degrees a second. Those for input are reached at a full input of 1.
    float minGravityRotationSpeed = 30;
    float maxGravityRotationSpeed = 90;
    float minInputRotationSpeed = 90;
    float maxInputRotationSpeed = 180;
    // How many degrees input turns it up near the ground. This limit sinks as it climbs, to as many degrees below level
    // at maxInputHeight, so that it levels off and follows the slope while the player holds the key. Without a
    // maxInputHeight there is no limit.
    float maxInputRotation = 30;
    float maxInputHeight = 0;
    float minWindRotationSpeed = 180;
    float maxWindRotationSpeed = 360;
    float maxWindSpeedForRotation = 50;
    float groundRotationFilter = 5;
    float groundRotationOffset = 5;
    float groundAcceleration = 0;
    float groundSuction = 0;

    float ThrottleInput() const { return m_throttleInput; }
    void SetThrottleInput(float throttle) { m_throttleInput = throttle; }
    // For the next step only.
    void SetUpdraftSpeed(float updraftSpeed) { m_windVelocity.y = std::max(m_windVelocity.y, updraftSpeed); }

protected:
    void OnEnabled() override;
    void OnUpdateMovement() override;

private:
    float InputRotationLimit() const;

    float m_throttleInput = 1;
    Vec2 m_windVelocity;
};

} // namespace vantrel
