// All voices, mixed into one stream. For the sound room itself.
//
// The device's thread mixes; the game changes voices between two blocks. Without a device the same voices go on in the
// game's time, so that whatever waits for a sound to end waits as long.
#pragma once

#include "engine/sound/AudioClip.h"
#include "engine/system/Maths.h"

#include <array>
#include <mutex>
#include <string>

namespace engine {

struct Voice {
    // The source that it belongs to, 0 once that is gone, and whether it is the source's own clip or one of its
    // one-shots.
    uint64_t source = 0;
    bool isOwn = false;
    std::shared_ptr<const AudioSamples> samples;
    double position = 0;
    float pitch = 1;
    // How much higher or lower it is this time. Its source's pitch comes on top.
    float tuning = 1;
    bool loops = false;
    bool isPaused = false;
    // Fades out and goes.
    bool isEnding = false;
    int group = -1;
    float reverb = 1;
    // A share of its source's loudness.
    float share = 1;
    // What is heard now moves towards what is asked for, without a click.
    float left = 0, right = 0;
    float wantedLeft = 0, wantedRight = 0;
    // When it began, by Mixing::FrameClock.
    uint64_t frame = 0;
};

class Mixing {
public:
    struct Group {
        float volume = 1;
        float heardVolume = 1;
        float lowpass = 22000;
        bool hasReverb = false;
        // What the filter remembers: two channels, two values each.
        std::array<std::array<float, 2>, 2> filter{};
    };

    static Mixing& Get();
    static void Begin();
    static void End();

    // Held while voices and groups are looked at or changed.
    std::unique_lock<std::mutex> Lock() { return std::unique_lock(m_mutex); }
    std::vector<Voice> voices;
    std::vector<Group> groups;
    // False without a device and without a recording: then only time passes for the voices.
    bool isHeard = false;
    float reverbMix = 0;
    float reverbDry = 1;
    // For all that is heard.
    void SetVolume(float volume)
    {
        auto lock = Lock();
        m_volume = volume;
    }

    // Stereo, on whatever thread wants it.
    void Mix(float* out, size_t frames);
    // Lets the same time pass for all voices, without a sound.
    void Skip(size_t frames);
    // Samples that have passed since the frame began.
    double SinceFrame() const { return double(m_clock - m_frameClock); }
    void BeginFrame();
    // What has passed until the frame began, in samples. Voices that begin at the same number are heard from the same
    // moment on.
    uint64_t FrameClock() const { return m_frameClock; }

private:
    static constexpr size_t Block = 256;

    void MixBlock(float* out, size_t frames);
    void Limit(float* out, size_t frames);
    bool MixVoice(Voice& voice, float* out, float* send, size_t frames);
    void Filter(Group& group, float* buffer, size_t frames) const;
    void AddReverb(const float* send, float* out, size_t frames);

    std::mutex m_mutex;
    float m_volume = 1;
    float m_limit = 1;
    uint64_t m_clock = 0;
    uint64_t m_frameClock = 0;

    struct Echo {
        std::vector<float> line;
        size_t at = 0;
        float damped = 0;
    };
    std::array<std::array<Echo, 4>, 2> m_echoes;
    std::vector<float> m_groupBuffer;
    std::vector<float> m_send;
};

} // namespace engine
