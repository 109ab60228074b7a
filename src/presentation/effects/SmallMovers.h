// Things that move by themselves, each in one way: they bob, spin, drift, grow, or follow the camera a little.
#pragma once

#include "core/Common.h"
#include "engine/object/Transform.h"
#include "engine/tween/Tween.h"

namespace vantrel {

// Up and down about its place, in real time.
class Bounce : public Component {
    COMPONENT(Bounce, Component)
public:
    float bounceMagnitude = 1;
    // Half cycles a second.
    float bounceFrequency = 1;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    // Back to its place, or its next life would begin wherever this one has ended.
    void OnDisabled() override { GetTransform().SetPosition(m_initialLocalPosition); }

private:
    Vec3 m_initialLocalPosition;
};

class Rotator : public Component {
    COMPONENT(Rotator, Component)
public:
    // The object's own, not the world's.
    Vec3 axis = Vec3::Up;
    // Degrees a second.
    float speed = 90;
    bool useRealtime = true;

protected:
    void OnFrame() override;
};

class Translator : public Component {
    COMPONENT(Translator, Component)
public:
    // In the world, units a second.
    Vec3 velocity;

protected:
    void OnFrame() override;
};

// Grows, or shrinks, whenever it is switched on.
class ScaleTween : public Component {
    COMPONENT(ScaleTween, Component)
public:
    float duration = 0.5f;
    float fromScale = 0;
    float toScale = 1;

protected:
    void OnEnabled() override;
    void OnDisabled() override { m_tween.SetPaused(true); }

private:
    Tween m_tween;
};

// Follows the camera by a share of its way. For menus: in a ride it would fall behind.
class Parallax : public Component {
    COMPONENT(Parallax, Component)
public:
    float parallaxScale = 0.5f;

protected:
    void OnFrame() override;
};

// Gives its object back after a while of game time.
class TimedDestroy : public Component {
    COMPONENT(TimedDestroy, Component)
public:
    float duration = 1;

protected:
    void OnEnabled() override { Invoke(&TimedDestroy::Despawn, duration); }
    void OnDisabled() override { CancelInvokes(); }

private:
    void Despawn();
};

} // namespace vantrel
