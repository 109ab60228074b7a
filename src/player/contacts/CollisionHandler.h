// Obstacles that decide for themselves whom they stop. The actor asks them before a contact counts. One that is let
// through passes the obstacle freely until it has left its twin, a trigger of the same shape that only feels who is
// inside.
#pragma once

#include "player/Actor.h"

namespace vantrel {

class AvalancheDestroyable;
class Hazard;

class CollisionHandler : public Component {
    COMPONENT(CollisionHandler, Component)
public:
    std::string category;
    // Solid only from above.
    bool oneWay = false;
    // A hero who lands here counts as slower by this much.
    float normalSoftenSpeed = 0;

    Collider2D* GetCollider() const { return m_collider; }
    // Makes the twin, or brings it up to date with the collider's points.
    void CreateTrigger();

    virtual bool CreateTriggerWhenCreated() const { return false; }
    // True lets the contact happen.
    virtual bool CollisionTest(Actor&, const Actor::ContactInfo&) { return true; }
    virtual void CollisionIgnore(Actor& actor, const Actor::ContactInfo& contact);
    virtual void CollisionEnter(Actor&, const Actor::ContactInfo&) {}
    virtual void CollisionStay(Actor&, const Actor::ContactInfo&) {}
    virtual void TriggerEnter(Actor&) {}
    virtual void TriggerExit(Actor& actor);

protected:
    void OnCreated() override;

private:
    void MakeOneWay(Object& object) const;

    Ref<Collider2D> m_collider;
    Ref<Object> m_triggerObj;
    Ref<Collider2D> m_trigger;
};

// Sits on the twin, and leads to its handler.
class CollisionHandlerTrigger : public Component {
    COMPONENT(CollisionHandlerTrigger, Component)
public:
    Ref<CollisionHandler> handler;
};

// Breaks when it is hit too fast or too steeply.
class BreakableCollisionHandler : public CollisionHandler {
    COMPONENT(BreakableCollisionHandler, CollisionHandler)
public:
    float maxNormalSpeed = 50;
    float maxNormalAngle = 30;
    // Doesn't break under a body that comes sliding along the ground.
    bool airCollisionOnly = false;
    Ref<Object> breakEffect;
    // Hits the hero who breaks it.
    Ref<Hazard> hazard;
    // Is solid again for a body that has left it.
    bool enableCollisionOnExit = false;
    Ref<AvalancheDestroyable> destroyableOwner;
    bool alwaysDestroy = false;

    bool CreateTriggerWhenCreated() const override { return enableCollisionOnExit; }
    bool CollisionTest(Actor& actor, const Actor::ContactInfo& contact) override;
    void CollisionIgnore(Actor& actor, const Actor::ContactInfo& contact) override;
};

// Lets through a body that doesn't come along its surface.
class PassableCollisionHandler : public CollisionHandler {
    COMPONENT(PassableCollisionHandler, CollisionHandler)
public:
    // Solid only for bodies that collide with rails.
    bool isRail = false;
    float minTangentSpeed = 0;
    float maxNormalSpeed = 1000;
    float maxNormalAngle = 180;
    Ref<Object> passEffect;
    bool rotatePassEffectToNormal = true;
    bool passOnHardLanding = true;

    bool CreateTriggerWhenCreated() const override { return true; }
    bool CollisionTest(Actor& actor, const Actor::ContactInfo& contact) override;
    void CollisionIgnore(Actor& actor, const Actor::ContactInfo& contact) override;
};

class JumpPad : public Component, public TriggerReceiver {
    COMPONENT(JumpPad, Component)
public:
    // In the pad's own space.
    Vec2 pushVelocity{0, 10};

    void OnTriggerEnter(Collider2D& other) override;
};

} // namespace vantrel
