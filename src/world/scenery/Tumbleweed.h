// Rolls ahead of the threat. Far from it the wind drives it on, near it the threat draws it in.
#pragma once

#include "core/Common.h"
#include "engine/physics/Contact2D.h"
#include "engine/system/Range.h"

namespace engine {
class Body2D;
class CircleCollider2D;
} // namespace engine

namespace vantrel {

class Tumbleweed : public Component, public ContactReceiver {
    COMPONENT(Tumbleweed, Component)
public:
    float acceleration = 20;
    float maxSpeed = 20;
    // How far ahead of the threat it is drawn back with all its `acceleration`, left alone, and driven on with all of
    // it.
    float threatDistanceMin = 20;
    float threatDistanceMid = 100;
    float threatDistanceMax = 200;
    FloatRange randomRadius{1, 1.5f};
    // What is seen of it, as large as its collider was made.
    Needed<Transform> pivot;
    // Degrees a second, a second.
    float rotationAcceleration = 360;
    float rotationDeceleration = 90;

    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnLateFrame() override;

private:
    float PushFactor() const;
    void OnContactBegin(const Contact2D& contact) override { FollowSurface(contact); }
    void OnContactStay(const Contact2D& contact) override { FollowSurface(contact); }
    void FollowSurface(const Contact2D& contact);

    Ref<Body2D> m_rigidbody;
    Ref<CircleCollider2D> m_collider;
    float m_defaultRadius = 1;
    float m_rotation = 0;
    float m_rotationSpeed = 0;
    float m_targetAngularSpeed = 0;
};

} // namespace vantrel
