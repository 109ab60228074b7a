#include "presentation/models/AnimatorEventHandler.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/Animator.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(AnimatorEventHandler::SoundEvent, name, sounds, volumeParameter, enableParameter)
FIELDS(AnimatorEventHandler::FootstepEvent, name, footstepType)
FIELDS(AnimatorEventHandler::ModelLookEvent, name, enabled)
FIELDS(AnimatorEventHandler, soundEvents, footstepEvents, modelLookEvents, audioSourceSettings)

void AnimatorEventHandler::OnCreated()
{
    m_animator = GetComponent<Animator>();
    if (!m_animator)
        Log::Warning("[Anim] Missing Animator component");
    if (audioSourceSettings)
        m_audio = &audioSourceSettings->CreateSource(GetObject());
}

template <class T>
static const T* FindEvent(const std::vector<T>& events, const std::string& name)
{
    auto found = std::find_if(events.begin(), events.end(), [&](const T& event) { return event.name == name; });
    return found == events.end() ? nullptr : &*found;
}

void AnimatorEventHandler::HandleEvent(const std::string& eventName)
{
    // Two clips that blend tell the same step twice.
    double now = Time::Now();
    if (eventName == m_lastEventName && now == m_lastEventTime)
        return;
    m_lastEventName = eventName;
    m_lastEventTime = now;

    if (const SoundEvent* event = FindEvent(soundEvents, eventName))
        HandleSound(*event);
    if (const FootstepEvent* event = FindEvent(footstepEvents, eventName)) {
        if (!Footstepped.HasListeners())
            Log::Warning("[Anim] Missing footstep callback for anim event ", eventName, " on ",
                         TransformUtils::GetPath(GetTransform()));
        Footstepped.Raise(event->footstepType);
    }
    if (const ModelLookEvent* event = FindEvent(modelLookEvents, eventName))
        ModelLookChanged.Raise(event->enabled);
}

void AnimatorEventHandler::HandleSound(const SoundEvent& event)
{
    if (!m_audio || (m_animator && !event.enableParameter.empty() && !m_animator->GetBool(event.enableParameter)))
        return;
    const Sound* sound = Random::Pick(event.sounds);
    if (!sound || !sound->clip)
        return;
    m_audio->volume =
        m_animator && !event.volumeParameter.empty() ? Clamp01(m_animator->GetFloat(event.volumeParameter)) : 1;
    // One mouth: a new yell cuts the last one off.
    m_audio->Stop();
    m_audio->clip = sound->clip;
    m_audio->Play();
}

} // namespace vantrel
