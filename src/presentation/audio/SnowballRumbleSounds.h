// The rumble of a rolling snowball: louder as it grows, and silent in the air.
#pragma once

#include "engine/sound/AudioSource.h"
#include "presentation/audio/Sound.h"
#include "presentation/audio/SoundKinds.h"

namespace vantrel {

class SnowballRumbleSounds : public Component {
    COMPONENT(SnowballRumbleSounds, Component)
public:
    Ref<AudioSourceSettings> audioSourceSettings;
    Needed<Sound> rumbleSound;
    float minVolumeOnGround = 0.2f;
    float maxVolumeOnGround = 1;
    float volumeInAir = 0;
    // Seconds from silent to full, and back.
    float increaseVolumeDuration = 0.4f;
    float decreaseVolumeDuration = 1;

    // Written by the snowball.
    float GrowPercentage = 0;
    bool IsOnGround = false;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnDisabled() override { StopSound(); }

private:
    void StopSound() { m_audio->Stop(); }

    Ref<AudioSource> m_audio;
    bool m_snapVolumeNextUpdate = false;
};

} // namespace vantrel
