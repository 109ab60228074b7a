#include "engine/sound/AudioMixer.h"

#include "engine/content/Fields.h"
#include "engine/sound/Mixing.h"

namespace engine {

FIELDS(MixerGroup, name, volumeParameter, lowpassParameter, hasReverb)
FIELDS(AudioMixer, groups, reverbMixParameter, reverbDryParameter)

static float FromDecibels(float decibels) { return decibels <= -80 ? 0 : std::pow(10.0f, decibels / 20); }
static float ToDecibels(float share) { return share <= 0.0001f ? -80 : 20 * std::log10(share); }

// The mixing has the same groups under the same numbers. The caller holds its lock.
static void ShareGroups(const std::vector<MixerGroup>& groups, Mixing& mixing)
{
    mixing.groups.resize(groups.size());
    for (size_t i = 0; i < groups.size(); i++)
        mixing.groups[i].hasReverb = groups[i].hasReverb;
}

int AudioMixer::FindGroup(std::string_view name) const
{
    Mixing& mixing = Mixing::Get();
    auto lock = mixing.Lock();
    ShareGroups(groups, mixing);
    for (size_t i = 0; i < groups.size(); i++)
        if (groups[i].name == name)
            return int(i);
    return -1;
}

bool AudioMixer::SetFloat(std::string_view name, float value)
{
    Mixing& mixing = Mixing::Get();
    auto lock = mixing.Lock();
    ShareGroups(groups, mixing);
    for (size_t i = 0; i < groups.size(); i++) {
        if (!name.empty() && groups[i].volumeParameter == name) {
            mixing.groups[i].volume = FromDecibels(value);
            return true;
        }
        if (!name.empty() && groups[i].lowpassParameter == name) {
            mixing.groups[i].lowpass = value;
            return true;
        }
    }
    if (name == reverbMixParameter)
        mixing.reverbMix = FromDecibels(value);
    else if (name == reverbDryParameter)
        mixing.reverbDry = FromDecibels(value / 100);
    else
        return false;
    return true;
}

bool AudioMixer::GetFloat(std::string_view name, float& value) const
{
    Mixing& mixing = Mixing::Get();
    auto lock = mixing.Lock();
    ShareGroups(groups, mixing);
    for (size_t i = 0; i < groups.size(); i++) {
        if (groups[i].volumeParameter == name) {
            value = ToDecibels(mixing.groups[i].volume);
            return true;
        }
        if (groups[i].lowpassParameter == name) {
            value = mixing.groups[i].lowpass;
            return true;
        }
    }
    if (name == reverbMixParameter)
        value = ToDecibels(mixing.reverbMix);
    else if (name == reverbDryParameter)
        value = ToDecibels(mixing.reverbDry) * 100;
    else
        return false;
    return true;
}

} // namespace engine
