#include "presentation/SoundEffect.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"

namespace vantrel {

FIELDS(SoundEffect, audioSourceSettings, sound, playOnAwake, loop, startAtRandomPos, volume, frameUniqueGroup)
FIELDS(RandomSoundEffect, audioSourceSettings, sounds, playOnAwake, volume)
FIELDS(DelayedSoundEffect, audioSourceSettings, sounds, volume, delay)

// Or the source that the object has already.
static AudioSource* MakeSource(Component& component, const AudioSourceSettings* settings, float volume)
{
    if (!settings)
        Log::Warning(component.GetType().Name(),
                     " needs audio source settings: ", TransformUtils::GetPath(component.GetTransform()));
    AudioSource* source =
        settings ? &settings->CreateSource(component.GetObject()) : component.GetComponent<AudioSource>();
    if (source)
        source->volume *= volume;
    return source;
}

static void PlayOneOf(const std::vector<Ref<Sound>>& sounds, AudioSource* source)
{
    const Sound* sound = sounds.empty() ? nullptr : sounds[size_t(Random::Range(0, int(sounds.size())))].Get();
    if (!sound || !sound->clip || !source)
        return;
    source->loops = false;
    source->PlayOneShot(sound->clip);
}

static void Stop(AudioSource* source)
{
    if (source)
        source->Stop();
}

void SoundEffect::OnCreated()
{
    m_audio = MakeSource(*this, audioSourceSettings, volume);
    if (m_audio)
        m_audio->loops = loop;
}

void SoundEffect::OnEnabled()
{
    if (playOnAwake)
        Invoke(&SoundEffect::PlayOwnSound, 0);
    Listen(SoundManager::StopSFX, &SoundEffect::StopSound);
}

void SoundEffect::OnDisabled()
{
    CancelInvokes();
    StopRoutines();
}

void SoundEffect::StopSound() { Stop(m_audio); }

void SoundEffect::PlaySound(const Sound* soundInstance)
{
    if (!soundInstance || !soundInstance->clip || !m_audio || !SoundManager::Instance())
        return;
    if (m_audio->loops && m_audio->IsPlaying()) {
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
    m_audio->Stop();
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

void SoundEffect::PlayRandomSound(const std::vector<Ref<Sound>>& sounds)
{
    if (!sounds.empty())
        PlaySound(sounds[size_t(Random::Range(0, int(sounds.size())))]);
}

void RandomSoundEffect::OnCreated() { m_audio = MakeSource(*this, audioSourceSettings, volume); }

void RandomSoundEffect::OnEnabled()
{
    m_played = false;
    Listen(SoundManager::StopSFX, &RandomSoundEffect::StopSound);
}

void RandomSoundEffect::OnFrame()
{
    if (playOnAwake && !m_played)
        PlayRandomSound();
}

void RandomSoundEffect::StopSound() { Stop(m_audio); }

void RandomSoundEffect::PlayRandomSound()
{
    PlayOneOf(sounds, m_audio);
    m_played = true;
}

void DelayedSoundEffect::OnCreated() { m_audio = MakeSource(*this, audioSourceSettings, volume); }

void DelayedSoundEffect::OnEnabled()
{
    Listen(SoundManager::StopSFX, &DelayedSoundEffect::StopSound);
    Invoke(&DelayedSoundEffect::PlayRandomSound, delay);
}

void DelayedSoundEffect::StopSound() { Stop(m_audio); }
void DelayedSoundEffect::PlayRandomSound() { PlayOneOf(sounds, m_audio); }

} // namespace vantrel
