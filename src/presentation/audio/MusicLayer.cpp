#include "presentation/audio/MusicLayer.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(MusicLayer)
FIELDS(MusicTrack, displayName, bundles)

void MusicLayer::OnCreated()
{
    m_source = GetComponent<AudioSource>();
    if (!m_source)
        m_source = &GetObject().AddComponent<AudioSource>();
}

bool MusicLayer::IsStopped() const { return m_state == State::None || m_state >= State::FadingOutToStop; }

void MusicLayer::Preload(AudioClip* clip, bool loop, float targetVolume)
{
    m_volume = targetVolume;
    m_startVolume = 0;
    m_numberOfPlays = 0;
    m_lastSamples = 0;
    m_source->Stop();
    m_source->volume = 0;
    m_source->clip = clip;
    m_source->loops = loop;
    m_source->Play();
    m_state = State::WaitingToPlay;
}

void MusicLayer::SetVolume(float volume)
{
    m_volume = volume;
    if (IsFadingInOrPlaying())
        m_source->volume = volume;
}

void MusicLayer::BeginFade(float duration, State state)
{
    m_fadeDuration = duration;
    m_fadeStartTime = Time::RealSinceStart();
    m_state = state;
}

void MusicLayer::Play(float fadeDuration, int timeInSamples)
{
    int length = std::max(GetClip() ? GetClip()->LengthInSamples() : 0, 1);
    m_source->SetTimeSamples(timeInSamples % length);
    m_numberOfPlays = timeInSamples < length / 2 ? 1 : 0;
    m_lastSamples = timeInSamples;
    Play(fadeDuration);
}

void MusicLayer::Play(float fadeDuration) { BeginFade(fadeDuration, State::FadingIn); }

void MusicLayer::Stop(float fadeDuration)
{
    m_startVolume = m_source->volume;
    BeginFade(fadeDuration, State::FadingOutToStop);
}

void MusicLayer::Pause(float fadeDuration)
{
    if (!IsFadingInOrPlaying())
        return;
    m_startVolume = m_source->volume;
    BeginFade(fadeDuration, State::FadingOutToPause);
}

void MusicLayer::Duck(float fadeDuration, float duckVolume)
{
    if (!IsFadingInOrPlaying())
        return;
    m_startVolume = m_source->volume;
    m_volume = duckVolume;
    BeginFade(fadeDuration, State::FadingOutToDuck);
}

void MusicLayer::Mute()
{
    m_state = State::Muted;
    m_source->volume = 0;
}

bool MusicLayer::UpdateFade(float targetVolume)
{
    auto elapsed = float(Time::RealSinceStart() - m_fadeStartTime);
    if (elapsed > m_fadeDuration || m_fadeDuration <= 0) {
        m_source->volume = targetVolume;
        return true;
    }
    // Fast at first: half way through, three quarters of it are done.
    m_source->volume = Lerp(m_startVolume, targetVolume, std::log10(Lerp(1, 10, elapsed / m_fadeDuration)));
    return false;
}

void MusicLayer::CheckLoop()
{
    int samples = m_source->TimeSamples();
    if (GetClip() && samples < m_lastSamples - GetClip()->LengthInSamples() / 2)
        m_numberOfPlays++;
    m_lastSamples = samples;
}

void MusicLayer::OnFrame()
{
    switch (m_state) {
    case State::FadingIn:
        if (UpdateFade(m_volume))
            m_state = State::Playing;
        CheckLoop();
        break;
    case State::Playing:
        if (m_source->IsPlaying() || m_source->loops)
            CheckLoop();
        else
            m_state = State::None;
        break;
    case State::FadingOutToStop:
        if (UpdateFade(0)) {
            m_source->Stop();
            m_source->clip = nullptr;
            m_state = State::None;
        }
        break;
    case State::FadingOutToPause:
        if (UpdateFade(0))
            m_state = State::WaitingToPlay;
        break;
    case State::FadingOutToDuck:
        if (UpdateFade(m_volume))
            m_state = State::WaitingToPlay;
        break;
    case State::None:
    case State::WaitingToPlay:
    case State::Muted: break;
    }
}

} // namespace vantrel
