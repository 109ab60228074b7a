// Small parts of many effects: they begin once they are in place and go back to the pool when the last particle has
// died; they throw debris, shake the camera, lay a shadow on the ground.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace engine {
class ParticleSystem;
class SpriteRenderer;
} // namespace engine

namespace vantrel {

class FXEmissionController : public Component {
    COMPONENT(FXEmissionController, Component)
public:
    // Seconds until emission ends; never unless above 0.
    float autoDisableDelay = -1;

    void BeginEmission();
    void DisableEmissionAndDespawn();
    void Despawn();
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { CancelInvokes(); }

private:
    void SetEmitting(bool isEmitting);
    void TryDespawnIfNoEmission();

    std::vector<Ref<ParticleSystem>> m_particleSystems;
    bool m_shouldDespawn = false;
};

class FXDebris : public Component {
    COMPONENT(FXDebris, Component)
public:
    float gravityScale = 1;
    Vector3Range initialVelocity;
    // Degrees a second.
    Vector3Range rotationVelocity{{0, 0, 90}, {0, 0, 180}};

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Vec3 m_velocity;
    Vec3 m_rotationVelocity;
};

// Switches its object off after one shake, so that the next life shakes again. In what comes from a pool it has to be
// on a child, and a DelayedEnable on the root switches the child on again.
class FXCameraShake : public Component {
    COMPONENT(FXCameraShake, Component)
public:
    float magnitude = 1;
    float duration = 1;
    // Weaker with distance; 0 is the same everywhere.
    float radius = 10;
    // Shakes as long as it is enabled.
    bool persistent = false;

    void TriggerShake();

protected:
    void OnEnabled() override { Invoke(&FXCameraShake::TriggerShake, 0); }
    void OnFrame() override { TriggerShake(); }
    void OnDisabled() override { CancelInvokes(); }
};

// The shadow of what flies: on the ground below, fainter with height.
class FXBlobShadow : public Component {
    COMPONENT(FXBlobShadow, Component)
public:
    // After whatever it belongs to has moved.
    static constexpr int FrameOrder = 40;

    Needed<SpriteRenderer> sprite;
    float maxDistance = 50;

    std::string FindFault() const override { return maxDistance > 0 ? "" : "maxDistance: above 0"; }

protected:
    void OnLateFrame() override;
};

// Fixes when a renderer is drawn, whatever its material says.
class SetRenderQueue : public Component {
    COMPONENT(SetRenderQueue, Component)
public:
    int renderQueue = 0;

protected:
    void OnLateFrame() override;
};

} // namespace vantrel
