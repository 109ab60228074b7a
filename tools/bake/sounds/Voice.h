// A single note of a tone, sample by sample.
#pragma once

#include "tools/bake/sounds/Tone.h"

#include <map>

namespace engine {

// Pitches and cutoffs go by ratios, so that halfway between 200 and 800 is 400.
float CurveAt(const std::vector<float>& values, float share, bool byRatio);

struct Noise {
    uint32_t state;
    // -1..1
    float Next()
    {
        state = state * 1664525 + 1013904223;
        return float(state >> 8) / float(1 << 23) - 1;
    }
};

// Low, band and high pass in one, steady also while its cutoff moves.
class Filter {
public:
    // A damping of 2 doesn't ring, one near 0 does for a long time.
    void Set(float cutoff, float damping);
    void Step(float in);
    float Low() const { return m_low; }
    float Band() const { return m_band * m_damping; }
    float High() const { return m_high; }

private:
    float m_gain = 0, m_damping = 2, m_scale = 0;
    float m_first = 0, m_second = 0;
    float m_low = 0, m_band = 0, m_high = 0;
};

// One round of each wave. High notes get one with fewer harmonics, so that none of them folds back.
class Waves {
public:
    static constexpr size_t Size = 2048;
    explicit Waves(const Tone& tone) : m_tone(tone) {}
    const std::vector<float>& For(float highestPitch);

private:
    float Strength(size_t harmonic) const;

    const Tone& m_tone;
    std::map<size_t, std::vector<float>> m_tables;
};

struct Note {
    // Seconds.
    double start = 0;
    float length = 0;
    float pitch = 1;
    float volume = 1;
    float pan = 0;
    // How hard it is played: 1 is written.
    float force = 1;
    // Where it slides from, as a multiple of its pitch.
    float from = 1;
};

class Voice {
public:
    Voice(const Tone& tone, const Note& note, Waves& waves, Noise& noise);
    size_t Length() const;
    float Next();

private:
    // What changes slowly is worked out for some samples at once.
    static constexpr size_t Block = 16;
    static constexpr size_t Formants = 4;

    void BeginBlock(float time);
    float Source();
    float Drift();
    float Loudness(float time) const;
    void Pluck(float pitch);

    const Tone& m_tone;
    const Note& m_note;
    Noise& m_noise;
    // Nobody finds a note twice at quite the same place, or trembles like his neighbour.
    float m_tuning = 1;
    float m_vibratoRate, m_vibratoAfter = 0;
    const std::vector<float>* m_wave = nullptr;
    size_t m_at = 0;
    double m_phase = 0;
    double m_modulator = 0;
    float m_pitch = 0;
    float m_modulation = 0;
    Filter m_low, m_high;
    std::array<Filter, Formants> m_mouth;
    float m_driftFrom = 0, m_driftTo = 0, m_driftTime = 1;
    float m_drift = 0;
    float m_loudness = 0, m_loudnessAfter = 0;

    struct {
        std::vector<float> line;
        size_t at = 0;
        float tuning = 0, loss = 0;
        float last = 0, in = 0, out = 0;
    } m_string;
};

} // namespace engine
