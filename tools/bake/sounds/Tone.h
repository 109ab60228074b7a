// One voice of a sound, as its recipe describes it. content/sounds/README.md shows how recipes are written.
#pragma once

#include "engine/content/Fields.h"
#include "engine/sound/AudioClip.h"

namespace engine {

// Lists are spread evenly over the length. Beats are seconds, unless the recipe has a tempo.
struct Tone {
    RECORD(Tone)

    enum class Wave { Sine, Triangle, Square, Saw, String, Noise };

    // Beats, from the beginning of the parts that it plays in.
    float start = 0;
    // Names of parts of the form: it begins with each of them. What loops goes on from one into the next.
    std::string in;
    // Seconds, as are all further times.
    float length = 0.3f;
    float attack = 0.004f;
    float release = 0.01f;
    // Rings away like a bell: after this long a third is left. 0 doesn't.
    float decay = 0;
    // For loops: all the time, without a beginning or an end.
    bool endless = false;

    Wave wave = Wave::Sine;
    std::vector<float> pitch{440};
    std::vector<float> volume{1};
    // All of it, in decibels: for mixing.
    float level = 0;
    std::vector<float> lowpass;
    std::vector<float> highpass;
    // A ringing at the cutoff, 0..1.
    float resonance = 0;
    // Strength of each multiple of the pitch, instead of one of the waves.
    std::vector<float> harmonics;
    // Where a string is plucked, as a share of its length: bright and thin near its end.
    float plucked = 0.2f;
    // Another sine that bends this one: its pitch as a multiple, and how much.
    float modulator = 0;
    std::vector<float> modulation{0};
    float vibratoRate = 0;
    float vibratoDepth = 0;
    // Played by two voices, one for each ear: one this many cents higher, the other lower.
    float detune = 0;
    // Slides over from the note before, or from a little below after a rest: the time until a third of the way is left.
    float glide = 0;
    // Air that is heard beside the wave.
    float breath = 0;
    // Played by hand: a little early or late, harder or softer, and brighter where it is struck harder. A glide ends a
    // little beside each note, and a tune leans on its heights and its beats. 0 is a machine, 1 a beginner.
    float hand = 0;
    float drive = 0;
    float pan = 0;
    // Formed by a mouth: "u o a". A small throat is a high number.
    std::string vowels;
    float throat = 1;
    // Loudness and cutoffs drift by themselves: how far, and how often in a second.
    float drift = 0;
    float driftRate = 1;
    // How much of this tone goes into the recipe's room.
    float room = 1;

    // Played once for each: names like F#4, "x" for the pitch above, "-" for a rest, "_" holds the last one on,
    // "C4+E4+G4" for several at once, "|" only for the eye. Plain numbers are steps of the present chord: 1 3 5 8.
    std::string notes;
    // The chord's first step is the nearest one from here on up.
    std::string above = "A3";
    // 1 3 5 are its notes in their order from there up, whichever is lowest, and 8 10 12 the next three: from chord to
    // chord every voice goes the shortest way.
    bool close = false;
    // Seconds from one note of a chord to the next.
    float strum = 0;
    // Beats from one to the next.
    float beat = 0.25f;
    // As long as a note is held, times this.
    float gate = 1;
    // Loudness of one note after another, over and over.
    std::vector<float> accents;
    // Starts again until the sound or its part ends, or until this beat; before the end of the part if below 0.
    bool loops = false;
    float until = 0;
    int transpose = 0;
    // Comes back softer from the other side, after these beats.
    float echo = 0;
    float echoAfter = 0.75f;

    int repeat = 1;
    // Beats.
    float every = 0.1f;
    float repeatPitch = 1;
    float repeatVolume = 1;
    // How far the repeats stray in time, pitch and loudness, 0..1.
    float scatter = 0;
};

struct SoundRecipe {
    RECORD(SoundRecipe)

    // How loud it seems to the ear where it is loudest, in decibels below full.
    float loudness = -22;
    // Beats in a minute.
    float tempo = 60;
    // Beats. 0: until it has died away.
    float length = 0;
    bool stereo = false;
    // What the harmony is, like "D A Bm G", and after how many beats it changes.
    std::string chords;
    float chordBeats = 4;
    // Names of its parts and how many chords each has, like "A 8 B 8 A 8".
    std::string form;
    // What rings on after the end is heard at the start: for loops.
    bool wraps = false;
    // Share that comes back from a room, and how long it stays.
    float room = 0;
    float roomTime = 0.4f;
    int seed = 1;
    // The same by another chance each time, for what is heard often: Land.sound becomes Land1.wav, Land2.wav...
    int variants = 1;
};

// One for each variant.
std::vector<AudioSamples> BakeSound(const Node& recipe);

} // namespace engine
