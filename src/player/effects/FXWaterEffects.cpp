#include "player/effects/FXWaterEffects.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Time.h"
#include "player/Actor.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/FXTrail.h"

namespace vantrel {

FIELDS(FXWaterEffects, radius, underwaterSubmergedRatio, underwaterParticles, underwaterTrail, surfaceParticles,
       skimParticles, enterSplashParticles, exitSplashParticles, dripParticles, surfacePivot, audioSourceSettings,
       jumpSound, landSound, skimSound, splashSound, underwaterSound, minTimeBetweenLands)

void FXWaterEffects::OnCreated() { m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings); }

void FXWaterEffects::OnEnabled()
{
    m_lastLandTime = 0;
    if (underwaterTrail)
        underwaterTrail->GetObject().SetActive(false);
    if (surfaceParticles)
        surfaceParticles->SetEmitting(false);
    Listen(SoundManager::StopSFX, &FXWaterEffects::OnStopSFX);
}

void FXWaterEffects::OnStopSFX() { m_audio->StopAll(); }

void FXWaterEffects::PlaySound(const Sound* sound)
{
    if (sound && sound->clip)
        m_audio->PlayOneShot(sound->clip);
}

void FXWaterEffects::PlayLoopingSound(const Sound* sound)
{
    if (!sound || !sound->clip)
        return;
    m_audio->clip = sound->clip;
    m_audio->loops = true;
    m_audio->Play();
}

void FXWaterEffects::PlayAtSurface(ParticleSystem* particles, Vec3 position, Vec3 normal)
{
    if (!particles)
        return;
    if (surfacePivot)
        surfacePivot->SetWorldPose(position, GeometryUtils::QuaternionFromUp(normal.XY()));
    particles->Play();
}

void FXWaterEffects::SetActor(Actor& actor) { m_actor = &actor; }
void FXWaterEffects::Jump() { PlaySound(jumpSound); }

void FXWaterEffects::Skim(Vec3 waterPosition, Vec3 waterNormal)
{
    PlaySound(skimSound);
    PlayAtSurface(skimParticles, waterPosition, waterNormal);
    m_lastLandTime = Time::Now();
}

void FXWaterEffects::Splash(Vec3 waterPosition, Vec3 waterNormal, float normalSpeed)
{
    if (normalSpeed < MinSplashSpeed)
        return;
    PlaySound(splashSound);
    PlayAtSurface(enterSplashParticles, waterPosition, waterNormal);
    m_lastLandTime = Time::Now();
}

void FXWaterEffects::Land(float)
{
    if (Time::Now() - m_lastLandTime <= minTimeBetweenLands)
        return;
    PlaySound(landSound);
    m_lastLandTime = Time::Now();
}

void FXWaterEffects::OnFixedStep()
{
    if (!m_actor)
        return;
    // LastWaterDepth() stays as it was when the body has left the water.
    float depth = m_actor->InWater() ? m_actor->LastWaterDepth() : 0;
    float submerged = Clamp01(depth / radius);
    SetState(submerged >= underwaterSubmergedRatio ? State::Underwater
             : submerged > 0                       ? State::Surface
                                                   : State::Disabled);
}

void FXWaterEffects::LeaveUnderwater()
{
    if (underwaterParticles)
        underwaterParticles->Stop();
    if (underwaterTrail)
        underwaterTrail->GetObject().SetActive(false);
    Vec3 here = GetTransform().WorldPosition();
    float height = 0;
    Vec2 normal;
    FindSurface(here.x, height, normal);
    if (!m_actor || Dot(m_actor->Velocity(), normal) < MinSplashSpeed)
        return;
    PlaySound(splashSound);
    PlayAtSurface(exitSplashParticles, {here.x, height, here.z}, Vec3(normal));
    if (dripParticles)
        dripParticles->Play();
}

void FXWaterEffects::SetState(State state)
{
    State old = std::exchange(m_state, state);
    if (old == state)
        return;
    if (surfaceParticles)
        surfaceParticles->SetEmitting(state == State::Surface);
    if (state == State::Disabled)
        m_audio->Stop();
    if (old == State::Underwater)
        LeaveUnderwater();
    if (old == State::Disabled && m_actor)
        Land(-Dot(m_actor->Velocity(), m_actor->LastWaterNormal()));
    if (state == State::Underwater) {
        if (underwaterParticles)
            underwaterParticles->Play();
        if (underwaterTrail)
            underwaterTrail->GetObject().SetActive(true);
        PlayLoopingSound(underwaterSound);
    }
}

} // namespace vantrel
