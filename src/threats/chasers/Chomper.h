// Rolls after the hero on its own body, opens its mouth when he is near, and keeps him in it.
#pragma once

#include "engine/content/Layers.h"
#include "engine/physics/Contact2D.h"
#include "threats/Threat.h"

namespace engine {
class Animator;
class Body2D;
class ParticleSystem;
} // namespace engine

namespace vantrel {

class Chomper : public Threat, public ContactReceiver {
    COMPONENT(Chomper, Threat)
public:
    struct DistanceModifier : Threat::DistanceModifier {
        RECORD(DistanceModifier)
        float radiusIncrease = 1;
    };

    // For its whole body, which grows with the run. Only its core kills, and that stays at `coreRatio` of the first
    // radius.
    GrowingFloat radius = 3;
    float coreRatio = 0.5f;
    // Its core also kills this far below its middle.
    float height = 6;
    float caveHelperSpeedRatio = 0.75f;
    // How fast it brakes once he is behind it: this share of its speed in a second.
    float stopSpeedFilter = 4;
    float gravity = -40;
    LayerMask groundLayerMask;
    std::vector<DistanceModifier> distanceModifiers;

    // Turned so that its right points away from where it heads.
    Needed<Transform> rotationPivot;
    float rotationFilter = 5;
    Ref<Animator> animator;
    // The mouth opens when the hero is no further than this from its core, ahead and above.
    float nearPlayerDistance = 15;
    float nearPlayerHeight = 30;

    bool Contains(Vec3 position) const override;
    float GetDistanceToPoint(Vec3 point) const override;
    void OnContactBegin(const Contact2D& contact) override;
    void OnContactStay(const Contact2D& contact) override;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnFixedStep() override;
    void OnLateFrame() override;

private:
    void UpdateDestruction();
    void UpdateMovement();
    void UpdateSpeed(const Vec3& target, Vec2& heading);
    bool FindGround(Vec2 position, float& ground, Vec2& normal) const;
    void StandOn(float ground, Vec2 normal);
    void OnLocationPreOriginChanged();
    void OnLocationPostOriginChanged();

    Ref<Body2D> m_rigidbody;
    float m_currentSpeed = 0;
    float m_coreRadius = 0;
    std::vector<Ref<ParticleSystem>> m_particleSystems;
    bool m_playerIsDead = false;
    // Told by contacts after each step, for the next one.
    bool m_isOnGround = false;
    Vec2 m_groundNormal{0, 1};
};

} // namespace vantrel
