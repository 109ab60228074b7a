// What the events of a figure's clips lead to: sounds, footsteps, a head that may turn.
#pragma once

#include "core/Common.h"
#include "engine/figures/AnimationClip.h"
#include "presentation/audio/SoundKinds.h"

namespace engine {
class Animator;
}

namespace vantrel {

// Bits.
enum class FootstepType { Front = 1, Back = 2, Any = 3 };

class AnimatorEventHandler : public Component, public AnimationEventReceiver {
    COMPONENT(AnimatorEventHandler, Component)
public:
    struct SoundEvent {
        RECORD(SoundEvent)
        std::string name;
        std::vector<Ref<Sound>> sounds;
        // Names of the animator's parameters that say how loud the sound is, and whether it is heard at all.
        std::string volumeParameter;
        std::string enableParameter;
    };
    struct FootstepEvent {
        RECORD(FootstepEvent)
        std::string name;
        FootstepType footstepType = FootstepType::Any;
    };
    struct ModelLookEvent {
        RECORD(ModelLookEvent)
        std::string name;
        bool enabled = false;
    };

    std::vector<SoundEvent> soundEvents;
    std::vector<FootstepEvent> footstepEvents;
    std::vector<ModelLookEvent> modelLookEvents;
    Ref<AudioSourceSettings> audioSourceSettings;

    Event<FootstepType> Footstepped;
    Event<bool> ModelLookChanged;

    void HandleEvent(const std::string& eventName) override;

protected:
    void OnCreated() override;

private:
    void HandleSound(const SoundEvent& event);

    Ref<AudioSource> m_audio;
    Ref<Animator> m_animator;
    std::string m_lastEventName;
    double m_lastEventTime = 0;
};

} // namespace vantrel
