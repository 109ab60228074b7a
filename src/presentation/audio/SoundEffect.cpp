#include "presentation/audio/SoundEffect.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(SoundEffect, audioSourceSettings, sound, playOnAwake, loop, startAtRandomPos, volume, frameUniqueGroup)
FIELDS(RandomSoundEffect, audioSourceSettings, sounds, playOnAwake, volume)
FIELDS(DelayedSoundEffect, audioSourceSettings, sounds, volume, delay)
FIELDS(PreloadedAudioSource)

static AudioSource* MakeSource(Component& component, const AudioSourceSettings* settings, float volume)
{
    AudioSource& source = AudioSourceSettings::SourceOf(component, settings);
    source.volume *= volume;
    return &source;
}

static void PlayOneOf(const std::vector<Ref<Sound>>& sounds, AudioSource& source)
{
    if (const Sound* sound = Random::Pick(sounds)) {
        source.loops = false;
        source.PlayOneShot(sound->clip);
    }
}

void SoundEffect::OnCreated()
{
    m_audio = MakeSource(*this, audioSourceSettings, volume);
    m_audio->loops = loop;
}

void SoundEffect::OnEnabled()
{
    if (playOnAwake)
        Invoke(&SoundEffect::PlayOwnSound, 0);
    Listen(SoundManager::StopSFX, &SoundEffect::OnStopSFX);
}

void SoundEffect::OnDisabled()
{
    CancelInvokes();
    StopRoutines();
}

void SoundEffect::PlaySound(const Sound* soundInstance)
{
    if (!soundInstance || !soundInstance->clip || !SoundManager::Instance())
        return;
    if (m_audio->IsLooping()) {
        m_audio->PlayOneShot(soundInstance->clip);
    } else if (!frameUniqueGroup.empty()) {
        StartRoutine(PlaySoundFrameUnique(soundInstance));
    } else {
        Begin(*soundInstance);
        if (startAtRandomPos && soundInstance->clip->LengthInSamples() > 0)
            m_audio->SetTimeSamples(Random::Range(0, soundInstance->clip->LengthInSamples()));
    }
}

void SoundEffect::Begin(const Sound& soundInstance)
{
    m_audio->clip = soundInstance.clip;
    m_audio->Play();
}

Routine SoundEffect::PlaySoundFrameUnique(Ref<const Sound> soundInstance)
{
    const std::string name = sound ? sound->Name() : "";
    for (int attempt = 0; attempt < 200; attempt++) {
        if (SoundManager::Instance() && SoundManager::Instance()->ReserveFrameUniqueGroup(frameUniqueGroup)) {
            if (m_audio->loops || m_audio->IsPlaying()) {
                Log::Warning("[Audio] Sound effect [", name, "] in frame unique group [", frameUniqueGroup,
                             "] was already looping or playing");
                m_audio->loops = false;
            }
            Begin(*soundInstance);
            co_return;
        }
        co_await NextFrame();
    }
    Log::Warning("[Audio] Could not play sound [", name, "] in frame unique group [", frameUniqueGroup,
                 "], ran out of attempts");
}

void SoundEffect::PlayRandomSound(const std::vector<Ref<Sound>>& sounds) { PlaySound(Random::Pick(sounds)); }

void RandomSoundEffect::OnCreated() { m_audio = MakeSource(*this, audioSourceSettings, volume); }

void RandomSoundEffect::OnEnabled()
{
    m_played = false;
    Listen(SoundManager::StopSFX, &RandomSoundEffect::OnStopSFX);
}

void RandomSoundEffect::OnFrame()
{
    if (playOnAwake && !m_played)
        PlayRandomSound();
}

void RandomSoundEffect::PlayRandomSound()
{
    PlayOneOf(sounds, *m_audio);
    m_played = true;
}

void DelayedSoundEffect::OnCreated() { m_audio = MakeSource(*this, audioSourceSettings, volume); }

void DelayedSoundEffect::OnEnabled()
{
    Listen(SoundManager::StopSFX, &DelayedSoundEffect::OnStopSFX);
    Invoke(&DelayedSoundEffect::PlayRandomSound, delay);
}

void DelayedSoundEffect::PlayRandomSound() { PlayOneOf(sounds, *m_audio); }

void PreloadedAudioSource::OnCreated()
{
    m_audio = GetComponent<AudioSource>();
    if (m_audio)
        m_volume = std::exchange(m_audio->volume, 0.0f);
}

void PreloadedAudioSource::Play()
{
    if (!m_audio)
        return;
    m_audio->volume = m_volume;
    m_audio->Stop();
    m_audio->Play();
}

void PreloadedAudioSource::HandleEvent(const std::string& name)
{
    if (name == "play")
        Play();
}

} // namespace vantrel
