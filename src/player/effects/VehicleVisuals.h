// What carts and cars do for the eye alone: they tip onto two wheels, and their wheels turn.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace vantrel {

class Actor;
class Actor_Skier;

// Tips to one side in the air. On the ground it falls back, swings over a few times and settles.
class MinecartVisuals : public Component {
    COMPONENT(MinecartVisuals, Component)
public:
    float wheelBaseHalfWidth = 1;
    // Degrees; which side is chance.
    FloatRange airTilt{10, 20};
    // The share of the way to that tilt that it goes in a second.
    float airTiltFilter = 1;
    // The share of a landing's force that kicks it back.
    float groundHitTiltImpulseRatio = 0.1f;
    // Degrees a second, each second.
    float groundTiltAcceleration = 90;
    // What is left of its speed when it passes upright, and how slow it stays there.
    float groundTiltBounce = 0.5f;
    float minGroundTiltBounceSpeed = 30;
    float maxTiltSpeed = 90;

    std::string FindFault() const override { return wheelBaseHalfWidth > 0 ? "" : "wheelBaseHalfWidth: above 0"; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    void TiltOnGround(float deltaTime);
    void TiltInAir(float deltaTime);
    void UpdateModel();

    Ref<Actor> m_actor;
    Vec3 m_initialModelLocalPosition;
    float m_tilt = 0;
    float m_tiltSpeed = 0;
    bool m_wasOnGround = true;
    Vec2 m_lastAirVelocity;
    float m_targetAirTilt = 0;
};

class CarVisuals : public Component {
    COMPONENT(CarVisuals, Component)
public:
    std::vector<std::string> frontWheelNodes;
    std::vector<std::string> rearWheelNodes;
    float wheelRadius = 0.5f;
    // In each wheel's own space.
    Vec3 rotationAxis{1, 0, 0};

    std::string FindFault() const override { return wheelRadius > 0 ? "" : "wheelRadius: above 0"; }

protected:
    void OnStarted() override;
    void OnFixedStep() override;

private:
    void FindWheels();

    Ref<Actor_Skier> m_skier;
    std::vector<Ref<Transform>> m_wheels;
};

} // namespace vantrel
