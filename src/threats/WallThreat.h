// What travels behind the hero like a wall, on a spring over the ground: slow right behind him, fast when he is far
// ahead. Props before it tremble, and it takes them along.
#pragma once

#include "engine/content/Layers.h"
#include "engine/object/Asset.h"
#include "engine/object/Transform.h"
#include "engine/system/Range.h"
#include "engine/tween/Ease.h"
#include "threats/Threat.h"

namespace engine {
class Body2D;
}

namespace vantrel {

class ThreatDestroyable;
class WallThreat;

// One prop that trembles.
class TornadoShake {
public:
    TornadoShake(ThreatDestroyable& destroyable, const WallThreat& tornado);

    ThreatDestroyable* Target() const { return m_destroyable; }
    // False when there is nothing left to shake.
    bool Run();

private:
    Ref<ThreatDestroyable> m_destroyable;
    Ref<Transform> m_target;
    const WallThreat* m_tornado;
    Quat m_initialRotation, m_lastRotation, m_targetRotation;
    float m_shakeTimer = 0;
};

class WallThreat : public Threat {
    COMPONENT(WallThreat, Threat)
public:
    LayerMask groundLayerMask;
    float groundRaycastLookahead = 0.5f;
    // Looks for ground at a second place, too: the higher one counts.
    bool enableSecondaryGroundRaycast = false;
    float secondaryGroundRaycastLookahead = -0.5f;
    float minXVelocity = 2;
    // How quickly it takes up another speed, a second.
    float speedFilter = 5;
    // Up to here the close speed holds. Metres ahead.
    float closeDistance = 20;
    // Shares of the close speed: with the hero behind it, and while he is in a cave that it has reached.
    float playerBehindSpeedRatio = 0.5f;
    float caveHelperSpeedRatio = 0.85f;
    float onGroundTolerance = 0.5f;
    float verticalMaxVelocityUp = 40;
    float verticalMaxVelocityDown = -40;
    float verticalSpringConstant = 100;
    float verticalSpringDamping = 10;
    float verticalSpringMaxAccel = 800;
    float verticalSpringAccelDownFactor = 0.5f;
    std::vector<DistanceModifier> distanceModifiers;
    // What leaves its track on the ground hangs here. It stays down there, also while the threat comes down from an
    // edge.
    Ref<Transform> track;
    // Props this far ahead begin to tremble.
    float shakeDistanceStart = 10;
    // Seconds for each swing, and its angles right at the threat.
    float shakePeriod = 0.25f;
    Ease shakeEaseType = Ease::Linear;
    Vector3Range shakeRotation{{10, -20, 5}, {20, 20, 20}};

    bool IsOnGround() const { return m_isOnGround; }
    float LastGroundHeight() const { return m_lastGroundHeight; }
    // Negative when the point is behind it.
    float GetDistanceToPoint(Vec3 point) const override;
    std::string FindFault() const override;

protected:
    virtual void UpdateMovement();
    // For each prop that it has caught and may lift.
    virtual void OnLiftDestroyable(ThreatDestroyable&) {}
    void OnLocationOriginChanged(Vec3 offset) override;
    virtual void OnUpdate();
    virtual void OnLateUpdate() {}
    virtual void OnFixedUpdate();

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override { OnUpdate(); }
    void OnLateFrame() override { OnLateUpdate(); }
    void OnFixedStep() override { OnFixedUpdate(); }
    void OnDisabled() override;

    // How far ahead the last step led. Its height isn't in it.
    float m_lastHeightDelta = 0;
    float m_currentSpeed = 0;

private:
    void UpdateSpeed();
    // Where it gets from there in that time.
    Vec2 Advance(Vec2 position, float seconds);
    void UpdateTrack();
    bool FindGround(float posX, float& height) const;
    void UpdateDestruction();

    Ref<AudioSource> m_audioSource;
    Ref<Body2D> m_rigidbody;
    Vec2 m_direction{1, 0};
    float m_currentVerticalVelocity = 0;
    bool m_isOnGround = false;
    float m_lastGroundHeight = 0;
    std::vector<TornadoShake> m_shakeList;
};

} // namespace vantrel
