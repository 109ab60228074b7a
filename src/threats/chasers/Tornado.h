// A wall with a funnel around which everything flies that it has caught, until it lets go.
#pragma once

#include "threats/LiftedProp.h"
#include "threats/WallThreat.h"

namespace engine {
class ParticleSystem;
class Renderer;
} // namespace engine

namespace vantrel {

class Tornado;

// Round and round, up the funnel, and out into the distance.
class TornadoDebris : public LiftedProp {
public:
    TornadoDebris(ThreatDestroyable& destroyable, const Tornado& tornado);
    // False when it is gone.
    bool Run(const Tornado& tornado);

private:
    Vec3 Circle(const Tornado& tornado);

    float m_liftAxisRadius;
    float m_liftAxisRadiusSpeed;
    float m_liftAxisAngleRad;
    float m_liftAxisAngularSpeedRad;
    float m_liftVerticalOffset;
    float m_liftVerticalSpeed;
    // Degrees a second.
    Vec3 m_liftSelfAngularVelocity;
    bool m_hasLaunched = false;
    Vec3 m_launchVelocity;
};

// A ring of wind that climbs the funnel.
class TornadoWhirl : public Component {
    COMPONENT(TornadoWhirl, Component)
public:
    // Degrees a second.
    float spinSpeedMin = -90;
    float spinSpeedMax = -180;
    float tiltMin = 0;
    float tiltMax = 30;
    Ref<Renderer> mesh;
    Vec2 textureOffsetStart;
    Vec2 textureOffsetEnd;
    float lifetimeMin = 0.5f;
    float lifetimeMax = 1;
    // Above 1 the whirl climbs slowly at first.
    float movePower = 2;

    // False when it has reached the top.
    bool Run(const Tornado& tornado);
    std::string FindFault() const override;

protected:
    void OnEnabled() override;

private:
    struct Life {
        float spinSpeed = 0;
        float spin = 0;
        float tilt = 0;
        float lifetime = 1;
        float timer = 0;
    };
    Life m_life;
};

class Tornado : public WallThreat {
    COMPONENT(Tornado, WallThreat)
public:
    // A point of the middle of the funnel, and how large a whirl is there.
    struct SpineNode {
        RECORD(SpineNode)
        Vec3 position;
        float size = 1;
    };

    static Ref<Tornado> Instance() { return *s_instance; }

    // Anybody this near to its middle is lost, from this far below the funnel to this far above it.
    float destroyDistanceTolerance = 2;
    float destroyHeightBelowTolerance = 2;
    float destroyHeightAboveTolerance = 2;

    // Units and degrees a second.
    FloatRange liftAxisRadiusSpeed{2, 5};
    FloatRange liftVerticalSpeedRange{5, 10};
    float liftVerticalAlignmentFilter = 5;
    FloatRange liftAxisAngularSpeedRange{360, 720};
    Vector3Range liftSelfAngularVelocityRange{{30, 30, 0}, {90, 90, 30}};
    // Props are let go where this many degrees are left to the left end of their circle: from there they fly into the
    // distance.
    FloatRange liftLaunchAxisAngle{160, 200};
    // Units above the funnel from which on props may be let go.
    float launchConeHeightRatio = 0.5f;
    float launchDespawnCameraOffsetZ = -2;
    float launchDespawnBackgroundOffsetZ = 150;

    // When the tornado is this high in the air, wind is seen below it.
    float windMinHeightAboveGround = 1;
    Ref<ParticleSystem> windParticles;
    float windPushAcceleration = 50;

    Needed<Transform> cone;
    float coneHeightMin = 20;
    float coneHeightDefault = 25;
    float coneHeightMax = 40;
    float coneHeightAcceleration = 20;
    // How high the model of the funnel is at a scale of 1.
    float coneVisualHeight = 25;
    Ref<Transform> coneGroundEffects;
    // As the funnel lies, from below.
    std::vector<SpineNode> spineNodes;
    float rotationSpeed = -180;
    Ref<Renderer> coneRenderer;
    Vec2 coneTextureSpeed{-1.5f, -0.5f};
    Ref<TornadoWhirl> whirlPrefab;
    float whirlIntervalMin = 0.25f;
    float whirlIntervalMax = 0.5f;

    float ConeHeight() const { return m_coneHeight; }
    bool Contains(Vec3 position) const override;
    Vec3 GetCameraTarget() const override;
    // From 0 at the bottom to 1, in the space of the funnel.
    void GetSpineLocalPositionAndSize(float progress, Vec3& position, float& size) const;
    Vec3 GetSpineIntersectPosition(float y) const;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnDestroyed() override;
    void OnLiftDestroyable(ThreatDestroyable& prop) override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnFixedUpdate() override;

private:
    void UpdateCone();
    void UpdateWhirls();
    void UpdateWind();

    static inline PerGame<Ref<Tornado>> s_instance;
    std::vector<Ref<TornadoWhirl>> m_whirls;
    float m_timeToNextWhirl = 0;
    std::vector<Vec3> m_spineWorldPositions;
    float m_coneHeight = 0;
    float m_coneHeightSpeed = 0;
    std::vector<TornadoDebris> m_debrisList;
};

} // namespace vantrel
