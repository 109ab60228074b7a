#include "presentation/effects/FXWaterEffects.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "presentation/audio/SoundEffect.h"

namespace vantrel {

FIELDS(FXWaterEffects, skimSound, splashSound, skimParticles, splashParticles)

static void PlayAt(SoundEffect* sound, ParticleSystem* particles, Vec3 position, Vec3 normal)
{
    if (sound)
        sound->PlaySound();
    if (!particles)
        return;
    particles->GetTransform().SetWorldPose(position, GeometryUtils::QuaternionFromUp(normal.XY()));
    particles->Play();
}

void FXWaterEffects::Skim(Vec3 position, Vec3 normal) { PlayAt(skimSound, skimParticles, position, normal); }

void FXWaterEffects::Splash(Vec3 position, Vec3 normal, float normalSpeed)
{
    if (normalSpeed >= 10)
        PlayAt(splashSound, splashParticles, position, normal);
}

} // namespace vantrel
