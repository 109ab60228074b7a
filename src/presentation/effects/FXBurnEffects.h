// Flames and smoke on a burning body. They rise straight up, however it turns.
#pragma once

#include "core/Common.h"
#include "presentation/audio/SoundKinds.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class FXBurnEffects : public Component {
    COMPONENT(FXBurnEffects, Component)
public:
    static constexpr float TimeBetweenSingeSounds = 0.3f;

    Ref<ParticleSystem> flameParticles;
    Ref<ParticleSystem> smokeParticles;
    Ref<Transform> identityRotationPivot;
    Ref<AudioSourceSettings> audioSourceSettings;
    // One of them is heard whenever somebody catches fire.
    std::vector<Ref<Sound>> singeSounds;
    float audioVolume = 1;

    // What is left of the fire: 1 has just begun, 0 is out.
    void SetBurnAmount(float burnPercent);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnStopSFX();

    Ref<AudioSource> m_audio;
    double m_lastSingeSoundTime = 0;
};

} // namespace vantrel
