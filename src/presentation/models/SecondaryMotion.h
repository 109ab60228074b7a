// What dangles from somebody who moves: antennas, tails, bags. It answers late, and swings back.
#pragma once

#include "core/Common.h"
#include "core/WorldPoint.h"
#include "engine/object/Transform.h"
#include "engine/system/Range.h"

namespace vantrel {

// Falls behind when its carrier speeds up.
class SecondaryPositionMotion : public Component {
    COMPONENT(SecondaryPositionMotion, Component)
public:
    static constexpr int FrameOrder = 110;

    Vec2 accelerationInfluence{1, 1};
    // The share of the way back to rest per second.
    Vec2 filter{5, 5};
    // How far it may get away from its place at rest, in its parent's units.
    Vector2Range range{{-1, -1}, {1, 1}};

    // Holds still until it is enabled again.
    void Freeze() { m_frozen = true; }

protected:
    void OnCreated() override { m_initialLocalPosition = GetTransform().Position(); }
    void OnEnabled() override { m_frozen = false; }
    void OnLateFrame() override;

private:
    Vec3 m_initialLocalPosition;
    WorldPoint m_lastPosition;
    Vec2 m_lastLocalVelocity;
    bool m_frozen = false;
    bool m_firstUpdate = false;
};

// Turns to where its carrier is going, a little later.
class SecondaryRotationMotion : public Component {
    COMPONENT(SecondaryRotationMotion, Component)
public:
    static constexpr int FrameOrder = 110;

    // Metres after which it looks again where it is going.
    float movementThreshold = 0.25f;
    float rotationFilter = 5;
    // The most degrees between it and its pose at rest; no limit unless above 0.
    float rotationLimit = -1;

    void Freeze() { m_frozen = true; }

protected:
    void OnCreated() override { m_initialLocalAngle = GetTransform().EulerAngles().z; }
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    void Limit();

    WorldPoint m_lastPosition;
    float m_initialLocalAngle = 0;
    Quat m_lastRotation;
    Quat m_targetRotation;
    bool m_frozen = false;
};

} // namespace vantrel
