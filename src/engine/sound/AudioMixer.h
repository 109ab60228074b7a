// The groups that sources play in, and the settings of each by the names that the game gives them.
#pragma once

#include "engine/object/Asset.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct MixerGroup {
    RECORD(MixerGroup)

    std::string name;
    // In decibels: 0 leaves it as it is, -80 is silence.
    std::string volumeParameter;
    // The cutoff in Hz; 22000 lets everything through.
    std::string lowpassParameter;
    bool hasReverb = false;
};

class AudioMixer : public Asset {
    ASSET(AudioMixer, Asset)
public:
    std::vector<MixerGroup> groups;
    // What comes back from the walls, in decibels.
    std::string reverbMixParameter;
    // What is still heard directly, in hundredths of a decibel.
    std::string reverbDryParameter;

    // False when there is no such setting.
    bool SetFloat(std::string_view name, float value);
    bool GetFloat(std::string_view name, float& value) const;
    // Also tells the mixing about all groups, so that a voice can play in one. -1 for none.
    int FindGroup(std::string_view name) const;
};

} // namespace engine
