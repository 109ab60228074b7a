// What somebody says when things happen to him.
#pragma once

#include "core/Common.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

class VOSource : public Component {
    COMPONENT(VOSource, Component)
public:
    struct VOEventData {
        RECORD(VOEventData)
        std::vector<Ref<Sound>> sounds;
        // How likely it is said at all, 0..1.
        float chance = 1;
    };
    struct VOEventMap {
        RECORD(VOEventMap)
        VOEventData select, initial, chatter, attachmentChatter, titleChatter, collide, ignite, attachmentIgnite, jump,
            land, badLand, attach, detach, mount, dismountWarning, autoDismount, addAttachment, tumbleTap,
            tumbleRecover, piledrive, piledriveTap, piledriveRecover, burn, knockOver;

        const VOEventData* GetVOEventData(VOEvent ev) const;
    };

    Ref<AudioSourceSettings> defaultAudioSourceSettings;
    VOEventMap voEvents;

    // What is said comes from this one's sounds. If there is a target, it is the one who says it.
    void HandleVOEvent(VOEvent ev, VOSource* target = nullptr);
    // From nowhere in particular.
    void HandleVOEvent2D(VOEvent ev, bool ignoreChance) const;
    bool HasVO(VOEvent ev) const;
    // Cuts off what is being said.
    static bool IsInterruptingVO(VOEvent ev);
    // Is heard together with what is being said.
    static bool IsOneShotVO(VOEvent ev);
    void PlayVO(const std::vector<Ref<Sound>>& sounds, bool interruptExistingVO, bool playOneShot);
    void PlayOneShotVO(const std::vector<Ref<Sound>>& sounds);
    void UpdateAudioSourceSettings(const AudioSourceSettings& settings);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnStopSFX();
    // Never what was said last, unless there is nothing else.
    const Sound* PickAnother(const std::vector<Ref<Sound>>& sounds);

    Ref<AudioSource> m_audio;
    Ref<const Sound> m_lastSound;
};

} // namespace vantrel
