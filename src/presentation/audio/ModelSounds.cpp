#include "presentation/audio/ModelSounds.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "presentation/models/ModelPhysics.h"

namespace vantrel {

FIELDS(EngineSounds, audioSourceSettings, groundLoopSound, airLoopSound, groundVolumeFilter, groundPitchMin,
       groundPitchMax, groundVolumeMin, groundVolumeMax, airLoopDelay, airPitchMin, airPitchMax, airHeightMin,
       airHeightMax, airPitchFilter, modelEventEngineStart)
FIELDS(ModelIdleSound, audioSourceSettings, sound, volume, modelEventIdleStart)

void EngineSounds::OnCreated()
{
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    m_audio->loops = true;
    m_modelPhysicsList = GetObject().GetComponents<ModelPhysics>();
    if (m_modelPhysicsList.empty())
        Log::Error("EngineSounds needs at least one ModelPhysics component to detect if it's on the ground");
}

void EngineSounds::OnEnabled()
{
    m_airTimer = 0;
    m_lastGroundLoopSamples = 0;
    Listen(SoundManager::StopSFX, &EngineSounds::StopSound);
}

void EngineSounds::OnDisabled()
{
    m_isEngineStarted = false;
    StopSound();
}

void EngineSounds::OnModelEvent(const ModelMesh::ModelEvent& ev)
{
    m_isEngineStarted |= ev.name == modelEventEngineStart;
}

bool EngineSounds::PlayLoop(const Sound* loop, int timeSamples)
{
    AudioClip* clip = loop ? loop->clip.Get() : nullptr;
    if (m_audio->clip == clip && m_audio->IsPlaying())
        return false;
    m_audio->clip = clip;
    m_audio->Play();
    m_audio->SetTimeSamples(timeSamples);
    return true;
}

float EngineSounds::HeightAboveGround() const
{
    Vec3 position = GetTransform().WorldPosition();
    PhysicsManager* physics = PhysicsManager::Instance();
    return position.y - (physics ? physics->GetGroundHeight(position.x).value_or(0) : 0);
}

void EngineSounds::OnFrame()
{
    if (!SoundManager::Instance() || !m_isEngineStarted) {
        StopSound();
        return;
    }
    bool isOnGround = std::any_of(m_modelPhysicsList.begin(), m_modelPhysicsList.end(),
                                  [](const ModelPhysics* physics) { return physics->IsOnGround(); });
    m_airTimer = isOnGround ? 0 : m_airTimer + Time::Delta();

    if (isOnGround || m_airTimer < airLoopDelay) {
        // After a long jump it goes on where it was.
        if (PlayLoop(groundLoopSound, m_lastGroundLoopSamples))
            m_lastGroundLoopSamples = 0;
        float share = airLoopDelay > 0 ? m_airTimer / airLoopDelay : 0;
        m_audio->pitch = isOnGround ? groundPitchMin : Lerp(1, groundPitchMax, share);
        m_audio->volume = isOnGround ? Lerp(m_audio->volume, groundVolumeMax, groundVolumeFilter * Time::Delta())
                                     : Lerp(1, groundVolumeMin, share);
        return;
    }

    if (groundLoopSound && m_audio->clip == groundLoopSound->clip && m_audio->IsPlaying())
        m_lastGroundLoopSamples = m_audio->TimeSamples();
    if (!airLoopSound) {
        StopSound();
        return;
    }
    if (PlayLoop(airLoopSound, 0))
        m_audio->pitch = m_audio->volume = 1;
    float pitch = Lerp(airPitchMin, airPitchMax, InverseLerp(airHeightMin, airHeightMax, HeightAboveGround()));
    m_audio->pitch = Lerp(m_audio->pitch, pitch, airPitchFilter * Time::Delta());
}

void ModelIdleSound::OnCreated()
{
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    m_audio->loops = true;
    m_audio->volume = volume;
}

void ModelIdleSound::OnDisabled()
{
    m_isStarted = false;
    StopSound();
}

void ModelIdleSound::OnFrame()
{
    if (!SoundManager::Instance() || !m_isStarted) {
        StopSound();
    } else if (!m_audio->IsPlaying()) {
        m_audio->clip = sound ? sound->clip.Get() : nullptr;
        m_audio->Play();
    }
}

} // namespace vantrel
