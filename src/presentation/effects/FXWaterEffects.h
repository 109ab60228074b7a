// What is seen and heard when a body meets water.
#pragma once

#include "core/Common.h"
#include "engine/picture/ParticleSystem.h"

namespace vantrel {

class SoundEffect;

class FXWaterEffects : public Component {
    COMPONENT(FXWaterEffects, Component)
public:
    Ref<SoundEffect> skimSound;
    Ref<SoundEffect> splashSound;
    Ref<ParticleSystem> skimParticles;
    Ref<ParticleSystem> splashParticles;

    void Skim(Vec3 position, Vec3 normal);
    // Slow entries make none.
    void Splash(Vec3 position, Vec3 normal, float normalSpeed);
};

} // namespace vantrel
