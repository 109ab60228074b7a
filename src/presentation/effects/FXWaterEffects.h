// What is seen and heard of a body in water: it skims, splashes in and out, leaves bubbles below and drips above.
#pragma once

#include "core/Common.h"
#include "engine/picture/ParticleSystem.h"

namespace engine {
class AudioSource;
}

namespace vantrel {

class Actor;
class AudioSourceSettings;
class FXTrail;
class Sound;

class FXWaterEffects : public Component {
    COMPONENT(FXWaterEffects, Component)
public:
    enum class State { Disabled, Surface, Underwater };

    // Depth at which the body is wholly below the surface, and the share of it that counts as diving.
    float radius = 1;
    float underwaterSubmergedRatio = 0.5f;
    Ref<ParticleSystem> underwaterParticles;
    Ref<FXTrail> underwaterTrail;
    Ref<ParticleSystem> skimParticles;
    Ref<ParticleSystem> enterSplashParticles;
    Ref<ParticleSystem> exitSplashParticles;
    Ref<ParticleSystem> dripParticles;
    // Put where the surface is touched.
    Needed<Transform> surfacePivot;
    Ref<AudioSourceSettings> audioSourceSettings;
    Ref<Sound> jumpSound;
    Ref<Sound> landSound;
    Ref<Sound> skimSound;
    Ref<Sound> splashSound;
    Ref<Sound> underwaterSound;
    float minTimeBetweenLands = 0.5f;

    void SetActor(Actor* actor);
    State GetState() const { return m_state; }
    void Skim(Vec3 position, Vec3 normal);
    // Slow entries make none.
    void Splash(Vec3 position, Vec3 normal, float normalSpeed);
    void Jump();
    void Land();
    std::string FindFault() const override { return radius > 0 ? "" : "radius: above 0"; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnDisabled() override { SetState(State::Disabled); }

private:
    void SetState(State state);
    void LeaveSurface();
    void PlayAt(ParticleSystem* particles, Vec3 position, Vec3 normal);
    void PlaySound(const Sound* sound);
    void StopSound();

    Ref<AudioSource> m_audio;
    Ref<Actor> m_actor;
    State m_state = State::Disabled;
    double m_lastLandTime = 0;
};

} // namespace vantrel
