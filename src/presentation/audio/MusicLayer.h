// One voice of the music. It begins to run silently, and is heard from an exact sample on.
#pragma once

#include "core/BundleManager.h"
#include "engine/sound/AudioSource.h"

namespace vantrel {

class MusicLayer : public Component {
    COMPONENT(MusicLayer, Component)
public:
    enum class State {
        None,
        WaitingToPlay,
        FadingIn,
        Playing,
        FadingOutToStop,
        FadingOutToPause,
        FadingOutToDuck,
        Muted,
    };

    void Preload(AudioClip* clip, bool loop, float targetVolume);
    bool IsWaitingToPlay() const { return m_state == State::WaitingToPlay && m_source->IsPlaying(); }
    bool IsFadingIn() const { return m_state == State::FadingIn; }
    bool IsFadingInOrPlaying() const { return m_state == State::FadingIn || m_state == State::Playing; }
    bool IsStopped() const;
    AudioClip* GetClip() const { return m_source->clip; }
    int TimeSamples() const { return m_source->TimeSamples(); }
    float Volume() const { return m_volume; }
    void SetVolume(float volume);
    // How often the clip has begun or come round.
    int NumberOfPlays() const { return m_numberOfPlays; }

    void Play(float fadeDuration, int timeInSamples);
    void Play(float fadeDuration);
    void Stop(float fadeDuration);
    void Pause(float fadeDuration);
    void Duck(float fadeDuration, float duckVolume);
    void Mute();

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void BeginFade(float duration, State state);
    bool UpdateFade(float targetVolume);
    void CheckLoop();

    Ref<AudioSource> m_source;
    State m_state = State::None;
    float m_volume = 0;
    float m_startVolume = 0;
    float m_fadeDuration = 0;
    double m_fadeStartTime = 0;
    int m_numberOfPlays = 0;
    int m_lastSamples = 0;
};

// A piece of music that can be chosen for a run.
class MusicTrack : public Component {
    COMPONENT(MusicTrack, Component)
public:
    std::string displayName;
    BundleList bundles;
};

} // namespace vantrel
