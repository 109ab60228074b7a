// What is seen and heard when a body meets water: it skims, breaks through, dives, shoots out and drips.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"
#include "presentation/audio/SoundKinds.h"

namespace engine {
class ParticleSystem;
} // namespace engine

namespace vantrel {

class Actor;
class FXTrail;

class FXWaterEffects : public Component {
    COMPONENT(FXWaterEffects, Component)
public:
    enum class State { Disabled, Surface, Underwater };

    // Slower ones make no splash.
    static constexpr float MinSplashSpeed = 10;

    // The depth of its feet at which the body is wholly under water, and the share of it from which on it dives.
    float radius = 1;
    float underwaterSubmergedRatio = 0.5f;
    Ref<ParticleSystem> underwaterParticles;
    Ref<FXTrail> underwaterTrail;
    // As long as the body slides along the surface.
    Ref<ParticleSystem> surfaceParticles;
    Ref<ParticleSystem> skimParticles;
    Ref<ParticleSystem> enterSplashParticles;
    Ref<ParticleSystem> exitSplashParticles;
    Ref<ParticleSystem> dripParticles;
    // Holds skims and splashes, and is put onto the surface.
    Ref<Transform> surfacePivot;
    Ref<AudioSourceSettings> audioSourceSettings;
    Ref<Sound> jumpSound;
    Ref<Sound> landSound;
    Ref<Sound> skimSound;
    Ref<Sound> splashSound;
    Ref<Sound> underwaterSound;
    float minTimeBetweenLands = 0.5f;

    // Finds the water's surface at this x, level at 0 where there is none. The room that knows the water sets this.
    static inline void (*FindSurface)(float posX, float& height, Vec2& normal) = [](float, float& height,
                                                                                    Vec2& normal) {
        height = 0;
        normal = {0, 1};
    };

    void SetActor(Actor& actor);
    void Skim(Vec3 waterPosition, Vec3 waterNormal);
    void Splash(Vec3 waterPosition, Vec3 waterNormal, float normalSpeed);
    // The body jumps off the water, and comes down on it.
    void Jump();
    void Land(float speedTowardsContact);
    void SetState(State state);

    std::string FindFault() const override { return radius > 0 ? "" : "radius: above 0"; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnDisabled() override { SetState(State::Disabled); }

private:
    void OnStopSFX();
    void PlaySound(const Sound* sound);
    void PlayLoopingSound(const Sound* sound);
    void PlayAtSurface(ParticleSystem* particles, Vec3 position, Vec3 normal);
    void LeaveUnderwater();

    Ref<Actor> m_actor;
    Ref<AudioSource> m_audio;
    State m_state = State::Disabled;
    double m_lastLandTime = 0;
};

} // namespace vantrel
