#include "presentation/effects/FXWaterEffects.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "player/Actor.h"
#include "presentation/audio/Sound.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/effects/FXTrail.h"
#include "world/scenery/Ocean.h"
#include "world/scenery/River.h"

namespace vantrel {

FIELDS(FXWaterEffects, radius, underwaterSubmergedRatio, underwaterParticles, underwaterTrail, skimParticles,
       enterSplashParticles, exitSplashParticles, dripParticles, surfacePivot, audioSourceSettings, jumpSound,
       landSound, skimSound, splashSound, underwaterSound, minTimeBetweenLands)

// Along the normal of the surface, into it or out of it.
static constexpr float MinSplashSpeed = 10;

void FXWaterEffects::OnCreated()
{
    if (audioSourceSettings)
        m_audio = &audioSourceSettings->CreateSource(GetObject());
}

void FXWaterEffects::OnEnabled()
{
    m_lastLandTime = 0;
    if (underwaterTrail)
        underwaterTrail->GetObject().SetActive(false);
    Listen(SoundManager::StopSFX, &FXWaterEffects::StopSound);
}

void FXWaterEffects::SetActor(Actor* actor) { m_actor = actor; }

void FXWaterEffects::StopSound()
{
    if (m_audio)
        m_audio->Stop();
}

void FXWaterEffects::PlaySound(const Sound* sound)
{
    if (m_audio && sound && sound->clip)
        m_audio->PlayOneShot(sound->clip, 1);
}

void FXWaterEffects::PlayAt(ParticleSystem* particles, Vec3 position, Vec3 normal)
{
    if (!particles)
        return;
    surfacePivot->SetWorldPose(position, GeometryUtils::QuaternionFromUp(normal.XY()));
    particles->Play();
}

void FXWaterEffects::Skim(Vec3 position, Vec3 normal)
{
    PlaySound(skimSound);
    PlayAt(skimParticles, position, normal);
}

void FXWaterEffects::Splash(Vec3 position, Vec3 normal, float normalSpeed)
{
    if (normalSpeed < MinSplashSpeed)
        return;
    PlaySound(splashSound);
    PlayAt(enterSplashParticles, position, normal);
}

void FXWaterEffects::Jump() { PlaySound(jumpSound); }

void FXWaterEffects::Land()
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
    float submerged = m_actor->InWater() ? Clamp01(m_actor->LastWaterDepth() / radius) : 0;
    SetState(submerged <= 0                          ? State::Disabled
             : submerged >= underwaterSubmergedRatio ? State::Underwater
                                                     : State::Surface);
}

void FXWaterEffects::SetState(State state)
{
    if (m_state == state)
        return;
    bool isUnderwater = state == State::Underwater;
    if (isUnderwater || m_state == State::Underwater) {
        if (underwaterParticles)
            isUnderwater ? underwaterParticles->Play() : underwaterParticles->Stop();
        if (underwaterTrail)
            underwaterTrail->GetObject().SetActive(isUnderwater);
    }
    if (m_state == State::Underwater)
        LeaveSurface();
    if (isUnderwater && m_audio && underwaterSound && underwaterSound->clip) {
        m_audio->clip = underwaterSound->clip;
        m_audio->loops = true;
        m_audio->Play();
    }
    if (state == State::Disabled)
        StopSound();
    m_state = state;
}

void FXWaterEffects::LeaveSurface()
{
    if (!m_actor || !m_actor->IsActiveAndEnabled())
        return;
    Vec3 position = GetTransform().WorldPosition();
    float height = 0, riverHeight = 0;
    Vec2 normal{0, 1}, riverNormal;
    if (Ocean::Instance())
        Ocean::Instance()->GetHeightAndNormal(position.x, height, normal);
    if (River::Instance() && River::Instance()->GetHeightAndNormal(position.x, riverHeight, riverNormal) &&
        riverHeight > height) {
        height = riverHeight;
        normal = riverNormal;
    }
    if (Dot(m_actor->Velocity(), normal) < MinSplashSpeed)
        return;
    PlaySound(splashSound);
    PlayAt(exitSplashParticles, {position.x, height, position.z}, Vec3(normal));
    if (dripParticles)
        dripParticles->Play();
}

} // namespace vantrel
