#include "presentation/audio/SnowballRumbleSounds.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"

namespace vantrel {

FIELDS(SnowballRumbleSounds, audioSourceSettings, rumbleSound, minVolumeOnGround, maxVolumeOnGround, volumeInAir,
       increaseVolumeDuration, decreaseVolumeDuration)

void SnowballRumbleSounds::OnCreated()
{
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    m_audio->loops = true;
}

void SnowballRumbleSounds::OnEnabled()
{
    Listen(SoundManager::StopSFX, &SnowballRumbleSounds::StopSound);
    GrowPercentage = 0;
    IsOnGround = false;
    m_snapVolumeNextUpdate = true;
    m_audio->volume = 0;
    m_audio->clip = rumbleSound ? rumbleSound->clip.Get() : nullptr;
    m_audio->Play();
}

void SnowballRumbleSounds::OnFixedStep()
{
    float target = IsOnGround ? LerpUnclamped(minVolumeOnGround, maxVolumeOnGround, GrowPercentage) : volumeInAir;
    float duration = m_audio->volume < target ? increaseVolumeDuration : decreaseVolumeDuration;
    bool isSnapping = std::exchange(m_snapVolumeNextUpdate, false) || duration <= 0;
    m_audio->volume = isSnapping ? target : MoveTowards(m_audio->volume, target, Time::Delta() / duration);
}

} // namespace vantrel
