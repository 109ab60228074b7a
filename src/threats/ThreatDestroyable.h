// Props and creatures that the threat takes along when it reaches them.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace engine {
class Body2D;
}

namespace vantrel {

class Actor;
class AI;

class ThreatDestroyable : public Component {
    COMPONENT(ThreatDestroyable, Component)
public:
    bool allowTornadoShake = false;
    bool allowTornadoLift = true;
    // Lava throws it out of the picture, burning, instead of burying it.
    bool allowLavaBurn = false;
    // The part that is seen. If it is set, the threat takes only this and leaves the object where it is.
    Ref<Transform> target;

    // Those that are still free. The list changes while it is walked: go by index.
    static const std::vector<ThreatDestroyable*>& FreeInstances() { return *s_freeInstances; }
    static const std::vector<ThreatDestroyable*>& BoundInstances() { return *s_boundInstances; }

    Vec3 TargetPos() const;
    Actor* GetActor() const;
    bool IsContainedByThreat() const { return m_isContainedByThreat; }
    void ContainByThreat(bool disablePhysics);
    void Despawn();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static inline PerGame<std::vector<ThreatDestroyable*>> s_freeInstances, s_boundInstances;
    Ref<AI> m_ai;
    Ref<Actor> m_actor;
    Ref<Body2D> m_rigidBody;
    Vec3 m_initialPosition;
    Quat m_initialRotation;
    bool m_isContainedByThreat = false;
};

// Sets off the hazards of its object when the threat reaches it.
class ThreatHittable : public Component {
    COMPONENT(ThreatHittable, Component)
public:
    // The point that the threat has to reach, as the object lies.
    Vec3 offset;

protected:
    void OnEnabled() override { m_isHit = false; }
    void OnFixedStep() override;

private:
    bool m_isHit = false;
};

} // namespace vantrel
