#include "tools/bake/sounds/Voice.h"

namespace engine {

static constexpr float Rate = AudioSamples::Rate;

float CurveAt(const std::vector<float>& values, float share, bool byRatio)
{
    if (values.size() < 2)
        return values.empty() ? 0 : values[0];
    float place = Clamp01(share) * float(values.size() - 1);
    size_t low = std::min(size_t(place), values.size() - 2);
    float t = place - float(low), a = values[low], b = values[low + 1];
    return byRatio && a > 0 && b > 0 ? a * std::pow(b / a, t) : a + (b - a) * t;
}

void Filter::Set(float cutoff, float damping)
{
    m_gain = std::tan(Pi * Clamp(cutoff, 20.0f, Rate * 0.45f) / Rate);
    m_damping = damping;
    m_scale = 1 / (1 + m_gain * (m_gain + damping));
}

void Filter::Step(float in)
{
    m_band = (m_first + m_gain * (in - m_second)) * m_scale;
    m_low = m_second + m_gain * m_band;
    m_high = in - m_damping * m_band - m_low;
    m_first = 2 * m_band - m_first;
    m_second = 2 * m_low - m_second;
}

float Waves::Strength(size_t harmonic) const
{
    if (!m_tone.harmonics.empty())
        return harmonic <= m_tone.harmonics.size() ? m_tone.harmonics[harmonic - 1] : 0;
    auto n = float(harmonic);
    bool isOdd = harmonic % 2 == 1;
    switch (m_tone.wave) {
    case Tone::Wave::Triangle: return isOdd ? 0.81f / (n * n) * (harmonic % 4 == 1 ? 1.0f : -1.0f) : 0;
    case Tone::Wave::Square: return isOdd ? 1 / n : 0;
    case Tone::Wave::Saw: return 0.64f / n;
    default: return harmonic == 1 ? 1 : 0;
    }
}

const std::vector<float>& Waves::For(float highestPitch)
{
    size_t count = 1;
    while (count < 128 && float(count * 2) * highestPitch < Rate * 0.45f)
        count *= 2;
    std::vector<float>& table = m_tables[count];
    if (!table.empty())
        return table;
    table.resize(Size + 1);
    for (size_t harmonic = 1; harmonic <= count; harmonic++)
        if (float strength = Strength(harmonic))
            for (size_t i = 0; i <= Size; i++)
                table[i] += strength * std::sin(float(i * harmonic % Size) / Size * 2 * Pi);
    return table;
}

Voice::Voice(const Tone& tone, const Note& note, Waves& waves, Noise& noise)
    : m_tone(tone), m_note(note), m_noise(noise), m_vibratoRate(tone.vibratoRate)
{
    float highest = tone.pitch.empty() ? 440 : *std::max_element(tone.pitch.begin(), tone.pitch.end());
    if (tone.wave == Tone::Wave::String)
        Pluck(highest * note.pitch);
    else if (tone.wave != Tone::Wave::Noise || !tone.harmonics.empty())
        m_wave = &waves.For(highest * note.pitch);
    // Two voices that begin at the same point of their wave would sound like one.
    if (tone.detune > 0)
        m_phase = noise.Next() * 0.5 + 0.5;
    if (tone.glide > 0 && tone.hand > 0) {
        m_tuning = std::exp2(noise.Next() * tone.hand / 80);
        m_vibratoRate *= std::exp2(noise.Next() * tone.hand);
        m_vibratoAfter = 0.1f + 0.1f * noise.Next();
    }
}

size_t Voice::Length() const { return size_t((m_note.length + m_tone.release) * Rate); }

// A delay as long as one wave, in which the string's bend runs round: each round is a little softer and duller. A
// finger pulls it to a corner, and scratches a little as it lets go.
void Voice::Pluck(float pitch)
{
    float period = Rate / pitch;
    auto length = size_t(std::max(period - 0.6f, 2.0f));
    float rest = period - 0.5f - float(length);
    m_string.tuning = (1 - rest) / (1 + rest);
    m_string.loss = std::exp(-period / Rate / std::max(m_tone.decay, 0.01f));
    m_string.line.resize(length);
    float place = m_tone.plucked * std::exp2(m_noise.Next() * m_tone.hand);
    float average = 0, soft = 0;
    for (size_t i = 0; i < length; i++) {
        float bend = float(i) < place * float(length) ? 1 - place : -place;
        soft += (bend + m_noise.Next() * 0.2f - soft) * 0.6f;
        m_string.line[i] = soft;
        average += soft / float(length);
    }
    for (float& value : m_string.line)
        value -= average;
}

float Voice::Drift()
{
    if (m_tone.drift <= 0)
        return 0;
    m_driftTime += Block / Rate * m_tone.driftRate;
    if (m_driftTime >= 1) {
        m_driftTime -= std::floor(m_driftTime);
        m_driftFrom = m_driftTo;
        m_driftTo = m_noise.Next();
    }
    float t = m_driftTime * m_driftTime * (3 - 2 * m_driftTime);
    return (m_driftFrom + (m_driftTo - m_driftFrom) * t) * m_tone.drift;
}

void Voice::BeginBlock(float time)
{
    float share = time / m_note.length;
    m_drift = Drift();
    m_loudness = m_at == 0 ? Loudness(0) : m_loudnessAfter;
    m_loudnessAfter = Loudness(time + Block / Rate);
    m_pitch = CurveAt(m_tone.pitch, share, true) * m_note.pitch * m_tuning;
    // The vibrato comes in only when a note is held.
    float held = time - m_vibratoAfter;
    if (m_tone.vibratoDepth > 0 && held > 0)
        m_pitch *= 1 + m_tone.vibratoDepth * Clamp01(held * 5) * std::sin(held * m_vibratoRate * 2 * Pi);
    if (m_tone.glide > 0)
        m_pitch *= std::pow(m_note.from, std::exp(-time / m_tone.glide));
    m_modulation = CurveAt(m_tone.modulation, share, false) * m_note.force;
    float damping = 2 - 1.9f * m_tone.resonance;
    if (!m_tone.lowpass.empty())
        m_low.Set(CurveAt(m_tone.lowpass, share, true) * m_note.force * std::exp2(m_drift), damping);
    if (!m_tone.highpass.empty())
        m_high.Set(CurveAt(m_tone.highpass, share, true), damping);

    if (m_tone.vowels.empty())
        return;
    static const std::map<char, std::array<float, Formants>> vowels{
        {'a', {730, 1090, 2440, 3400}}, {'e', {530, 1840, 2480, 3500}}, {'i', {270, 2290, 3010, 3700}},
        {'o', {450, 840, 2410, 3300}},  {'u', {300, 700, 2240, 3200}},  {'m', {240, 1000, 2100, 3100}},
    };
    std::vector<const std::array<float, Formants>*> way;
    for (char letter : m_tone.vowels)
        if (letter != ' ') {
            auto found = vowels.find(letter);
            if (found == vowels.end())
                throw ContentError(Concat("there is no vowel called \"", std::string(1, letter), "\""));
            way.push_back(&found->second);
        }
    for (size_t i = 0; i < Formants; i++) {
        std::vector<float> pitches;
        for (const auto* vowel : way)
            pitches.push_back((*vowel)[i]);
        constexpr std::array<float, Formants> widths{90, 110, 170, 250};
        float pitch = CurveAt(pitches, share, true);
        m_mouth[i].Set(pitch * m_tone.throat, widths[i] / pitch);
    }
}

float Voice::Source()
{
    if (!m_string.line.empty()) {
        float& place = m_string.line[m_string.at];
        float value = place;
        float soft = (value + std::exchange(m_string.last, value)) / 2;
        m_string.out = m_string.tuning * (soft - m_string.out) + std::exchange(m_string.in, soft);
        place = m_string.out * m_string.loss;
        m_string.at = (m_string.at + 1) % m_string.line.size();
        return value;
    }
    if (!m_wave)
        return m_noise.Next();
    m_phase += m_pitch / Rate;
    double phase = m_phase;
    if (m_tone.modulator > 0) {
        m_modulator += m_pitch * m_tone.modulator / Rate;
        phase += m_modulation * std::sin(float(m_modulator - std::floor(m_modulator)) * 2 * Pi);
    }
    auto place = float((phase - std::floor(phase)) * Waves::Size);
    size_t index = std::min(size_t(place), Waves::Size - 1);
    float value = (*m_wave)[index] + ((*m_wave)[index + 1] - (*m_wave)[index]) * (place - float(index));
    return m_tone.breath > 0 ? value + m_tone.breath * m_noise.Next() : value;
}

float Voice::Loudness(float time) const
{
    float loudness = m_note.volume * CurveAt(m_tone.volume, time / m_note.length, false) * (1 + m_drift);
    if (m_tone.decay > 0 && m_tone.wave != Tone::Wave::String)
        loudness *= std::exp(-time / m_tone.decay);
    float rise = Clamp01(time * m_note.force / std::max(m_tone.attack, 0.0005f));
    float fall = Clamp01(1 - (time - m_note.length) / std::max(m_tone.release, 0.0005f));
    // Where the end of an endless noise overlaps its beginning, it is as loud as one when their squares add up to one.
    bool isEndlessNoise = m_tone.endless && m_tone.wave == Tone::Wave::Noise;
    return loudness * (isEndlessNoise ? std::sin(rise * Pi / 2) * std::sin(fall * Pi / 2) : rise * fall);
}

float Voice::Next()
{
    size_t inBlock = m_at % Block;
    if (inBlock == 0)
        BeginBlock(float(m_at) / Rate);
    m_at++;
    float value = Source();
    if (!m_tone.vowels.empty()) {
        constexpr std::array<float, Formants> strengths{1, 0.6f, 0.25f, 0.12f};
        float formed = 0;
        for (size_t i = 0; i < Formants; i++) {
            m_mouth[i].Step(value);
            formed += m_mouth[i].Band() * strengths[i];
        }
        value = formed;
    }
    if (!m_tone.lowpass.empty()) {
        m_low.Step(value);
        value = m_low.Low();
    }
    if (!m_tone.highpass.empty()) {
        m_high.Step(value);
        value = m_high.High();
    }
    if (m_tone.drive > 0)
        value = std::tanh(value * (1 + m_tone.drive * 4)) / std::tanh(1 + m_tone.drive * 4);
    return value * (m_loudness + (m_loudnessAfter - m_loudness) * float(inBlock) / Block);
}

} // namespace engine
