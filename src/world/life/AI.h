// What moves animals: small minds that write the lift input of the actor on their object, as the player does for the
// hero.
#pragma once

#include "engine/content/Layers.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Range.h"
#include "player/Actor.h"

namespace vantrel {

class AI : public Component {
    COMPONENT(AI, Component)
};

class AI_Skier : public AI {
    COMPONENT(AI_Skier, AI)
};

// Feels the ground and the roof ahead, and keeps between them.
class AI_Flyer : public AI {
    COMPONENT(AI_Flyer, AI)
public:
    struct Whisker {
        Vec2 direction;
        int hitCount = 0;
        RayHit2D result;
    };

    LayerMask whiskerLayerMask;
    // Degrees from where it looks.
    float ceilingWhiskerAngle = 30;
    float ceilingWhiskerLength = 20;
    // Share of the length at which the push is full.
    float ceilingWhiskerMaxCompression = 0.3f;
    float groundWhiskerAngle = -30;
    float groundWhiskerLength = 20;
    float groundWhiskerMaxCompression = 0.3f;
    float increaseLiftInputDuration = 0.2f;
    float decreaseLiftInputDuration = 0.2f;
    float randomTakeOffInterval = 2;
    float randomTakeOffChance = 0.3f;
    FloatRange randomTakeOffStrength{0.1f, 0.3f};
    FloatRange randomTakeOffDuration{0.3f, 0.6f};
    FloatRange facingAngleRange{-75, 60};

    void AvoidTerrain(float deltaTime);

protected:
    void OnCreated() override { m_actor = GetComponent<Actor>(); }
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void RaycastWhisker(Whisker& whisker, Vec2 origin, float angleFromRight, float length) const;
    void UpdateTakeOff(float deltaTime);

    Whisker m_ceilingWhisker, m_groundWhisker;
    Ref<Actor> m_actor;
    float m_targetLiftInput = 0;
    float m_takeOffStrength = 0;
    float m_takeOffDuration = 0;
    float m_takeOffCheckTimer = 0;
};

// Slow at the start of a run, waits for the hero when he has fallen behind, and leaps where the water ends.
class AI_Swimmer : public AI {
    COMPONENT(AI_Swimmer, AI)
public:
    float initialSpeedRatio = 0.5f;
    float initialSpeedRatioDuration = 3;
    // Ahead of the hero.
    float closeDistance = 10;
    float farDistance = 100;
    float speedRatioWhenFar = 0.5f;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void ModifyMaxSpeed(float& val) { val *= m_speedMultiplier; }
    // 0 when close, 1 when far.
    float Lead() const;

    Ref<Actor> m_actor;
    float m_initialSpeedRatioTimer = 0;
    float m_speedMultiplier = 1;
};

// Rolls on, never faster than it may.
class Train : public Component {
    COMPONENT(Train, Component)
public:
    Vec2 initialVelocity;
    float maxSpeed = 40;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    Ref<Body2D> m_rigidbody;
};

} // namespace vantrel
