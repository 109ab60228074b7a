// One voice of a sound, as its recipe describes it. content/sounds/README.md shows how recipes are written.
#pragma once

#include "engine/content/Fields.h"
#include "engine/sound/AudioClip.h"

namespace engine {

struct Tone {
    RECORD(Tone)

    enum class Wave { Sine, Triangle, Square, Saw, Noise };

    // Seconds.
    float start = 0;
    float length = 0.3f;
    float attack = 0.004f;
    float release = 0.01f;

    // Lists are spread evenly over the length.
    Wave wave = Wave::Sine;
    std::vector<float> pitch{440};
    std::vector<float> volume{1, 0};
    std::vector<float> lowpass;
    std::vector<float> highpass;
    // A ringing at the cutoff, 0..1.
    float resonance = 0;
    // Strength of each multiple of the pitch, instead of one plain wave.
    std::vector<float> harmonics;
    // Another sine that bends this one: its pitch as a multiple, and how much.
    float modulator = 0;
    std::vector<float> modulation{0};
    float vibratoRate = 0;
    float vibratoDepth = 0;
    // Two voices a little beside each other, in cents.
    float detune = 0;
    float drive = 0;
    float pan = 0;

    // Played once for each: names like F#4, "x" for the pitch above, "-" for a rest, "_" holds the last one on.
    std::string notes;
    float beat = 0.25f;
    // As long as a note is held, times this.
    float gate = 1;
    // Starts again until the sound ends.
    bool loops = false;
    int transpose = 0;

    int repeat = 1;
    float every = 0.1f;
    float repeatPitch = 1;
    float repeatVolume = 1;
};

struct SoundRecipe {
    RECORD(SoundRecipe)

    float length = 0.5f;
    float volume = 0.8f;
    bool stereo = false;
    // What rings on after the end is heard at the start: for loops.
    bool wraps = false;
    // Share that comes back from a room, and how long it stays.
    float room = 0;
    float roomTime = 0.4f;
    int seed = 1;
};

AudioSamples BakeSound(const Node& recipe);

} // namespace engine
