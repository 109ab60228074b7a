// Small parts of many effects: they begin once they are in place and go back to the pool when the last particle has
// died; they throw debris and shake the camera.
#pragma once

#include "core/Common.h"
#include "engine/system/Range.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class FXEmissionController : public Component {
    COMPONENT(FXEmissionController, Component)
public:
    // Seconds; off unless above 0.
    float autoDisableDelay = -1;

    void BeginEmission();
    void DisableEmissionAndDespawn();
    void Despawn();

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
    // Each axis between its two values.
    Vec3 initialVelocityMin, initialVelocityMax;
    // Degrees a second.
    Vec3 rotationVelocityMin{0, 0, 90}, rotationVelocityMax{0, 0, 180};

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Vec3 m_velocity;
    Vec3 m_rotationVelocity;
};

class FXCameraShake : public Component {
    COMPONENT(FXCameraShake, Component)
public:
    float magnitude = 1;
    float duration = 1;
    // Weaker with distance; 0 is the same everywhere.
    float radius = 10;
    bool persistent = false;

    void TriggerShake();

protected:
    void OnEnabled() override { Invoke(&FXCameraShake::TriggerShake, 0); }
    void OnFrame() override { TriggerShake(); }
    void OnDisabled() override { CancelInvokes(); }
};

} // namespace vantrel
