// What colliders tell the components around them. A component that wants to know derives from the receiver too:
//
//     class Door : public Component, public ContactReceiver
//
// It is told when it sits on the collider's object or on the object of the collider's body, also while it is disabled,
// after the step and outside of the solver: it may swap bodies, spawn, destroy and cast rays.
#pragma once

#include "engine/system/Maths.h"

#include <span>

namespace engine {

class Body2D;
class Collider2D;

struct ContactPoint2D {
    Vec2 position;
    // Towards the one that is told.
    Vec2 normal;
    // How the one that is told moves, seen from the other.
    Vec2 relativeVelocity;
};

struct Contact2D {
    Collider2D* collider;
    Collider2D* other;
    // False where a one-way platform lets it through.
    bool isEnabled;
    std::span<const ContactPoint2D> points;
};

struct ContactReceiver {
    // Once for each pair of colliders, however many edges and points they touch with.
    virtual void OnContactBegin(const Contact2D&) {}
    virtual void OnContactStay(const Contact2D&) {}
    virtual void OnContactEnd(const Contact2D&) {}

protected:
    ~ContactReceiver() = default;
};

struct TriggerReceiver {
    virtual void OnTriggerEnter(Collider2D&) {}
    virtual void OnTriggerStay(Collider2D&) {}
    virtual void OnTriggerExit(Collider2D&) {}

protected:
    ~TriggerReceiver() = default;
};

} // namespace engine
