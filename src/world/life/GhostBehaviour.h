// Ghosts that follow the hero. He doesn't see them; photos do.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/PerGame.h"
#include "engine/system/Range.h"
#include "engine/tween/Ease.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class RandomSoundEffect;

// Hovers around him on a spring, leaves after a while or when he goes into a cave.
class GhostBehaviour : public Component {
    COMPONENT(GhostBehaviour, Component)
public:
    Vec3 startScale = Vec3::One * 0.01f;
    float scaleDuration = 0.6f;
    Ease scaleEaseType = Ease::BackOut;
    // All places and speeds are seen from him.
    Vec3 initialVelocity{100, 10, 0};
    FloatRange hoverTargetDuration{2, 3};
    Vector3Range hoverTargetRange{{-2, -4, 25}, {25, 10, 40}};
    float springConstant = 120;
    float springDamping = 80;
    float springMaxAccel = 40;
    // Share of its speed that it loses in a second, unless it flies straight away from where it wants to be.
    float springLateralBraking = 0.5f;
    // The share of each change of the hero's speed by which it is left behind.
    float playerVelocityFactor = 0.5f;
    // Degrees to which it leans, and the speed at which it does.
    float rotationRange = 30;
    float rotationMaxVel = 20;
    float rotationSlerpFactor = 1;
    FloatRange departAfterTime{10, 15};
    Vector3Range departureTargetRange{{-5, 100, 25}, {25, 100, 40}};
    float departureScaleDelay = 1;
    float departureScaleDuration = 1.5f;
    Ease departureScaleEaseType = Ease::Linear;
    Ref<Object> initialEffect;
    std::vector<Ref<ParticleSystem>> particleEmitters;
    FloatRange hauntSoundDelay{1, 2.5f};
    Ref<RandomSoundEffect> hauntSound;

    static inline StaticEvent<GhostBehaviour&> GhostSpawned;
    static inline StaticEvent<GhostBehaviour&> GhostHaunt;

    // Those that are there.
    static const std::vector<GhostBehaviour*>& Instances() { return *s_instances; }

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void PostEnable();
    void SelectNextHoverTarget();
    void BeginDeparture();
    void OnDepartureCompleted();
    void UpdateVelocity(Vec3 target);
    void FollowPlayer();
    void UpdateRotation();
    void Haunt();

    struct Life {
        Vec3 hoverPosRelative;
        Vec3 hoverTargetRelative;
        double nextHoverTargetTime = 0;
        Vec3 velocity;
        Vec2 previousPlayerVel;
        double hauntSoundTime = 0;
        bool hasHaunted = false;
        bool isDeparting = false;
        double departureTime = 0;
        Vec3 departureTargetRelative;
    };

    static inline PerGame<std::vector<GhostBehaviour*>> s_instances;
    Life m_life;
};

} // namespace vantrel
