// Something to be heard. Baked sounds, *.ogg files and *.wav files (16 bits) are clips.
#pragma once

#include "engine/object/Asset.h"
#include "engine/object/Ref.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

class OggFile;

// Frames that lie in memory one behind the other. Each has a value for every channel.
struct AudioRun {
    size_t first = 0;
    size_t length = 0;
    const int16_t* values = nullptr;
};

// Never changed once it is made, so that the mixer can play it from its own thread.
struct AudioSamples {
    static constexpr int Rate = 44100;

    int channels = 1;
    std::vector<int16_t> values;
    // Instead of `values`. Its blocks belong to the mixer.
    std::shared_ptr<OggFile> file;

    size_t Length() const;
    // The frame with those that lie around it in memory, good until others are asked for. Only for the mixer.
    AudioRun RunAround(size_t frame) const;
    // All of them, wherever they are.
    std::vector<int16_t> Values() const;
};

class AudioClip : public Asset {
    ASSET(AudioClip, Asset)
public:
    int LengthInSamples() const { return m_samples ? int(m_samples->Length()) : 0; }
    float Length() const { return float(LengthInSamples()) / AudioSamples::Rate; }
    const std::shared_ptr<const AudioSamples>& Samples() const { return m_samples; }
    void SetSamples(std::shared_ptr<const AudioSamples> samples) { m_samples = std::move(samples); }
    // The recording to play when the sound begins now.
    virtual AudioClip& Take() { return *this; }

private:
    std::shared_ptr<const AudioSamples> m_samples;
};

// One sound in several recordings, for what is heard over and over: each time the next.
class AudioTakes : public AudioClip {
    ASSET(AudioTakes, AudioClip)
public:
    std::vector<Ref<AudioClip>> takes;
    // Played in place of the next take when the sound has rested for this many seconds.
    Ref<AudioClip> rested;
    float rest = 5;
    // It begins again no sooner than this many seconds after the last time. What would come earlier stays silent.
    float pause = 0;

    AudioClip& Take() override;

private:
    size_t m_next = 0;
    double m_lastTime = -1e9;
};

std::string WriteWav(const AudioSamples& samples);
// Throws ContentError for anything else than 16 bits, one or two channels and the rate above.
AudioSamples ReadWav(std::string_view bytes);

} // namespace engine
