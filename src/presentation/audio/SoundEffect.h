// The sounds that things in the world make by themselves.
#pragma once

#include "engine/figures/AnimationClip.h"
#include "engine/sound/AudioSource.h"
#include "presentation/audio/Sound.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

class SoundEffect : public Component {
    COMPONENT(SoundEffect, Component)
public:
    Ref<AudioSourceSettings> audioSourceSettings;
    Ref<Sound> sound;
    bool playOnAwake = true;
    bool loop = false;
    bool startAtRandomPos = false;
    float volume = 1;
    // Of all sounds with the same group only one begins in a frame. The others wait for the next ones.
    std::string frameUniqueGroup;

    AudioSource* GetAudioSource() const { return m_audio; }
    void PlaySound() { PlaySound(sound); }
    // While a loop plays, the sound is heard over it. Anything else is cut off.
    void PlaySound(const Sound* soundInstance);
    void PlayRandomSound(const std::vector<Ref<Sound>>& sounds);
    void StopSound() { m_audio->Stop(); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnStopSFX() { m_audio->StopAll(); }
    void PlayOwnSound() { PlaySound(); }
    void Begin(const Sound& soundInstance);
    Routine PlaySoundFrameUnique(Ref<const Sound> soundInstance);

    Ref<AudioSource> m_audio;
};

// One of several, once, each time that it is switched on.
class RandomSoundEffect : public Component {
    COMPONENT(RandomSoundEffect, Component)
public:
    Ref<AudioSourceSettings> audioSourceSettings;
    std::vector<Ref<Sound>> sounds;
    bool playOnAwake = true;
    float volume = 1;

    void PlayRandomSound();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    void OnStopSFX() { m_audio->StopAll(); }

    Ref<AudioSource> m_audio;
    bool m_played = false;
};

// One of several, a moment after it is switched on.
class DelayedSoundEffect : public Component {
    COMPONENT(DelayedSoundEffect, Component)
public:
    Ref<AudioSourceSettings> audioSourceSettings;
    std::vector<Ref<Sound>> sounds;
    float volume = 1;
    float delay = 0.1f;

    void PlayRandomSound();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { CancelInvokes(); }

private:
    void OnStopSFX() { m_audio->StopAll(); }

    Ref<AudioSource> m_audio;
};

// Keeps its object's source silent until Play is called, or a clip raises the event "play".
class PreloadedAudioSource : public Component, public AnimationEventReceiver {
    COMPONENT(PreloadedAudioSource, Component)
public:
    void Play();

protected:
    void HandleEvent(const std::string& name) override;
    void OnCreated() override;

private:
    Ref<AudioSource> m_audio;
    float m_volume = 1;
};

} // namespace vantrel
