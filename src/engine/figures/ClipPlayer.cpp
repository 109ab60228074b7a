#include "engine/figures/ClipPlayer.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(ClipPlayer, clips, playsAtStart, speed, usesUnscaledTime)

AnimationClip* ClipPlayer::Find(std::string_view name) const
{
    for (const Ref<AnimationClip>& clip : clips)
        if (clip && (name.empty() || clip->Name() == name))
            return clip;
    return nullptr;
}

void ClipPlayer::OnEnabled()
{
    m_isPlaying = false;
    if (playsAtStart)
        Play();
}

void ClipPlayer::Play(std::string_view name)
{
    if (AnimationClip* clip = Find(name))
        PlayClip(*clip);
}

void ClipPlayer::PlayClip(AnimationClip& clip)
{
    m_current = &clip;
    m_time = speed < 0 ? clip.length : 0;
    m_isPlaying = true;
}

float ClipPlayer::NormalisedTime() const { return m_current ? m_time / m_current->length : 0; }

void ClipPlayer::SetNormalisedTime(float time)
{
    if (m_current)
        m_time = time * m_current->length;
}

void ClipPlayer::Sample()
{
    if (!m_current || !m_puppet)
        return;
    m_puppet->Bind(*m_current);
    m_pose = m_puppet->Rest();
    m_puppet->Sample(*m_current, m_current->Wrapped(m_time), m_pose);
    m_puppet->Apply(m_pose);
}

void ClipPlayer::OnFrame()
{
    if (!m_isPlaying || !m_current)
        return;
    const AnimationClip& clip = *m_current;
    float before = m_time;
    m_time += speed * (usesUnscaledTime ? Time::UnscaledDelta() : Time::Delta());
    Sample();
    if (clip.wrap == Wrap::Once && (m_time < 0 || m_time > clip.length))
        m_isPlaying = false;
    // Last, as a receiver may go on with another clip.
    clip.TellEvents(GetObject(), before, m_time);
}

} // namespace engine
