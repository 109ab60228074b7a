#include "presentation/effects/FXBurnEffects.h"

#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(FXBurnEffects, flameParticles, smokeParticles, identityRotationPivot, audioSourceSettings, singeSounds,
       audioVolume)

void FXBurnEffects::OnCreated() { m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings); }

void FXBurnEffects::OnEnabled()
{
    m_lastSingeSoundTime = 0;
    m_audio->volume = 1;
    Listen(SoundManager::StopSFX, &FXBurnEffects::OnStopSFX);
}

void FXBurnEffects::OnStopSFX() { m_audio->StopAll(); }

void FXBurnEffects::SetBurnAmount(float burnPercent)
{
    for (ParticleSystem* particles : {flameParticles.Get(), smokeParticles.Get()})
        if (particles)
            particles->SetEmitting(burnPercent > 0);
    if (burnPercent < 1 || Time::Now() - m_lastSingeSoundTime < TimeBetweenSingeSounds)
        return;
    m_lastSingeSoundTime = Time::Now();
    const Sound* sound = Random::Pick(singeSounds);
    if (m_audio && sound && sound->clip)
        m_audio->PlayOneShot(sound->clip, audioVolume);
}

void FXBurnEffects::OnFixedStep()
{
    if (identityRotationPivot)
        identityRotationPivot->SetWorldRotation({});
}

} // namespace vantrel
