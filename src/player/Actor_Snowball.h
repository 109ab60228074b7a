// A ball that rolls downhill, swells on the snow and jumps at a press.
#pragma once

#include "player/Actor.h"

namespace vantrel {

class SnowballRumbleSounds;

class Actor_Snowball : public Actor {
    COMPONENT(Actor_Snowball, Actor)
public:
    // Pushed outwards as the ball grows.
    struct ExpandNode {
        RECORD(ExpandNode)
        Needed<Transform> node;
        float offsetAngle = 0;
        float maxOffsetDistance = 1;

        Vec3 m_initialPos;
        Vec3 m_offsetDir;

        void Init();
        void Offset(float amount) const;
    };

    Ref<Transform> growOffsetNode, rotationNode, scaleNode;
    std::vector<ExpandNode> expandNodes;
    // How much the radius grows in a second on the ground.
    ModifiableFloat growRate = 0.5f;
    float minRadius = 1;
    float maxRadius = 2;
    float minRotationSpeed = 90;
    float maxRotationSpeed = 360;
    float rotationSpeedMultiplier = 1;
    float minJumpImpulse = 10;
    float maxJumpImpulse = 20;
    float groundAcceleration = 10;
    float groundSuction = 0;
    float groundRotationFriction = 5;
    float airRotationDrag = 1;
    Ref<SnowballRumbleSounds> rumbleSounds;

    // How far it has grown, 0..1.
    static inline StaticEvent<Actor_Snowball&, float> Grown;

    void SetLiftInput(float liftInput) override;
    void Grow(float growAmount);
    float RotationSpeed() const { return m_rotationSpeed; }
    void SetRotationSpeed(float speed) { m_rotationSpeed = speed; }
    float CurrentRadius() const { return m_visualRadius; }
    Vec3 Centre() const { return growOffsetNode ? growOffsetNode->WorldPosition() : GetTransform().WorldPosition(); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdateMovement() override;
    void OnUpdateVisuals() override;

private:
    void ShowRadius();

    bool m_jumpInput = false;
    float m_groundSpeed = 0;
    float m_rotationSpeed = 0;
    float m_airTimer = 0;
    float m_visualRadius = 1;
};

} // namespace vantrel
