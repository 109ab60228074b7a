#include "tools/bake/sounds/Tone.h"

namespace engine {

FIELDS(Tone, start, length, attack, release, wave, pitch, volume, lowpass, highpass, resonance, harmonics, modulator,
       modulation, vibratoRate, vibratoDepth, detune, drive, pan, notes, beat, gate, loops, transpose, repeat, every,
       repeatPitch, repeatVolume)
FIELDS(SoundRecipe, length, volume, stereo, wraps, room, roomTime, seed)

namespace {

constexpr float Rate = AudioSamples::Rate;

// Pitches and cutoffs go by ratios, so that halfway between 200 and 800 is 400.
float CurveAt(const std::vector<float>& values, float share, bool byRatio)
{
    if (values.size() < 2)
        return values.empty() ? 0 : values[0];
    float place = Clamp01(share) * float(values.size() - 1);
    size_t low = std::min(size_t(place), values.size() - 2);
    float t = place - float(low), a = values[low], b = values[low + 1];
    return byRatio && a > 0 && b > 0 ? a * std::pow(b / a, t) : a + (b - a) * t;
}

struct Noise {
    uint32_t state;
    float Next()
    {
        state = state * 1664525 + 1013904223;
        return float(state >> 8) / float(1 << 23) - 1;
    }
};

// Low, band and high pass in one, steady also while its cutoff moves.
struct Filter {
    float first = 0, second = 0;
    void Step(float in, float cutoff, float resonance, float& low, float& high)
    {
        float g = std::tan(Pi * Clamp(cutoff, 20.0f, Rate * 0.45f) / Rate);
        float k = 2 - 1.9f * resonance;
        float a = 1 / (1 + g * (g + k));
        float v3 = in - second;
        float band = a * first + g * a * v3;
        low = second + g * a * first + g * g * a * v3;
        first = 2 * band - first;
        second = 2 * low - second;
        high = in - k * band - low;
    }
};

float Wave(Tone::Wave wave, float phase, Noise& noise)
{
    phase -= std::floor(phase);
    switch (wave) {
    case Tone::Wave::Sine: return std::sin(phase * 2 * Pi);
    case Tone::Wave::Triangle: return 4 * std::fabs(phase - 0.5f) - 1;
    case Tone::Wave::Square: return phase < 0.5f ? 0.8f : -0.8f;
    case Tone::Wave::Saw: return 1 - 2 * phase;
    case Tone::Wave::Noise: return noise.Next();
    }
    return 0;
}

class Mix {
public:
    Mix(const SoundRecipe& recipe) : m_recipe(recipe), m_noise{uint32_t(recipe.seed) * 7919}
    {
        // Room for what rings on.
        m_samples.resize(size_t((recipe.length + 4) * Rate) * 2);
    }

    void Add(const Tone& tone)
    {
        for (int i = 0; i < tone.repeat; i++) {
            float pitch = std::pow(tone.repeatPitch, float(i));
            float volume = std::pow(tone.repeatVolume, float(i));
            float start = tone.start + tone.every * float(i);
            if (tone.notes.empty())
                AddNote(tone, start, tone.length, pitch, volume);
            else
                AddNotes(tone, start, pitch, volume);
        }
    }

    AudioSamples Finish()
    {
        AddRoom();
        size_t length = size_t(m_recipe.length * Rate);
        if (m_recipe.wraps)
            for (size_t i = length * 2; i < m_samples.size(); i++)
                m_samples[i % (length * 2)] += m_samples[i];
        float loudest = 0.0001f;
        for (size_t i = 0; i < length * 2; i++)
            loudest = std::max(loudest, std::fabs(m_samples[i]));
        AudioSamples out{m_recipe.stereo ? 2 : 1, {}};
        for (size_t i = 0; i < length; i++) {
            // The very end is always silent, unless it goes on at the start.
            float fade = m_recipe.wraps ? 1 : Clamp01(float(length - i) / (0.005f * Rate));
            float scale = m_recipe.volume / loudest * 32000 * fade;
            float left = m_samples[i * 2] * scale, right = m_samples[i * 2 + 1] * scale;
            if (m_recipe.stereo) {
                out.values.push_back(int16_t(left));
                out.values.push_back(int16_t(right));
            } else {
                out.values.push_back(int16_t((left + right) / 2));
            }
        }
        return out;
    }

private:
    static float PitchOf(std::string_view name)
    {
        // Half tones above C.
        constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};
        if (name.size() < 2 || name[0] < 'A' || name[0] > 'G')
            throw ContentError(Concat("there is no note called \"", name, "\""));
        int note = steps[name[0] - 'A'];
        size_t octave = 1;
        if (name[1] == '#' || name[1] == 'b') {
            note += name[1] == '#' ? 1 : -1;
            octave = 2;
        }
        auto number = ParseInteger(name.substr(octave));
        if (!number)
            throw ContentError(Concat("there is no note called \"", name, "\""));
        return 440 * std::pow(2.0f, float(note - 9) / 12 + float(*number - 4));
    }

    void AddNotes(const Tone& tone, float start, float pitch, float volume)
    {
        std::vector<std::string_view> names;
        for (std::string_view name : Split(tone.notes, ' '))
            if (!name.empty() && name != "|")
                names.push_back(name);
        float base = tone.pitch.empty() ? 440 : tone.pitch[0];
        for (float time = start; time < m_recipe.length - 0.001f; time += tone.beat * float(names.size())) {
            for (size_t i = 0; i < names.size(); i++) {
                if (names[i] == "-" || names[i] == "_")
                    continue;
                size_t held = 1;
                while (i + held < names.size() && names[i + held] == "_")
                    held++;
                float factor = names[i] == "x" ? 1 : PitchOf(names[i]) / base;
                float length = names[i] == "x" ? tone.length : tone.beat * float(held) * tone.gate;
                float at = time + tone.beat * float(i);
                if (at < m_recipe.length - 0.001f)
                    AddNote(tone, at, length, factor * pitch * std::pow(2.0f, float(tone.transpose) / 12), volume);
            }
            if (!tone.loops)
                break;
        }
    }

    void AddNote(const Tone& tone, float start, float length, float pitchFactor, float volume)
    {
        for (int voice = 0; voice < (tone.detune > 0 ? 2 : 1); voice++) {
            float beside = tone.detune > 0 ? std::pow(2.0f, (voice == 0 ? 1.0f : -1.0f) * tone.detune / 1200) : 1;
            float pan = Clamp(tone.pan + (tone.detune > 0 ? (voice == 0 ? 0.5f : -0.5f) : 0), -1.0f, 1.0f);
            AddVoice(tone, start, length, pitchFactor * beside, volume * (tone.detune > 0 ? 0.6f : 1), pan);
        }
    }

    void AddVoice(const Tone& tone, float start, float length, float pitchFactor, float volume, float pan)
    {
        double phase = m_noise.Next() * 0.5, modulator = 0;
        if (tone.repeat == 1 && tone.notes.empty())
            phase = 0;
        Filter low, high;
        auto count = size_t((length + tone.release) * Rate);
        auto first = size_t(std::max(start, 0.0f) * Rate);
        for (size_t i = 0; i < count && (first + i) * 2 + 1 < m_samples.size(); i++) {
            float time = float(i) / Rate;
            float share = time / length;
            float pitch = CurveAt(tone.pitch, share, true) * pitchFactor;
            if (tone.vibratoDepth > 0)
                pitch *= 1 + tone.vibratoDepth * std::sin(time * tone.vibratoRate * 2 * Pi);
            phase += pitch / Rate;
            modulator += pitch * tone.modulator / Rate;
            float bent = float(phase - std::floor(phase));
            if (tone.modulator > 0)
                bent += CurveAt(tone.modulation, share, false) *
                        std::sin(float(modulator - std::floor(modulator)) * 2 * Pi);
            float value = 0;
            if (tone.harmonics.empty())
                value = Wave(tone.wave, bent, m_noise);
            else
                for (size_t n = 0; n < tone.harmonics.size(); n++)
                    if (pitch * float(n + 1) < Rate * 0.45f)
                        value += tone.harmonics[n] * std::sin(bent * float(n + 1) * 2 * Pi);
            float lowPart, highPart;
            if (!tone.lowpass.empty()) {
                low.Step(value, CurveAt(tone.lowpass, share, true), tone.resonance, lowPart, highPart);
                value = lowPart;
            }
            if (!tone.highpass.empty()) {
                high.Step(value, CurveAt(tone.highpass, share, true), tone.resonance, lowPart, highPart);
                value = highPart;
            }
            if (tone.drive > 0)
                value = std::tanh(value * (1 + tone.drive * 4)) / std::tanh(1 + tone.drive * 4);
            float loud = volume * CurveAt(tone.volume, share, false);
            loud *= Clamp01(time / std::max(tone.attack, 0.0005f));
            if (time > length)
                loud *= 1 - (time - length) / std::max(tone.release, 0.0005f);
            m_samples[(first + i) * 2] += value * loud * std::min(1.0f, 1 - pan);
            m_samples[(first + i) * 2 + 1] += value * loud * std::min(1.0f, 1 + pan);
        }
    }

    void AddRoom()
    {
        if (m_recipe.room <= 0)
            return;
        std::vector<float> wet(m_samples.size());
        constexpr float lengths[] = {0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0617f};
        for (size_t side = 0; side < 2; side++)
            for (float seconds : lengths) {
                std::vector<float> line(size_t((seconds + float(side) * 0.0007f) * Rate));
                float feedback = std::pow(0.001f, seconds / m_recipe.roomTime);
                float damped = 0;
                for (size_t i = side, at = 0; i < m_samples.size(); i += 2, at = (at + 1) % line.size()) {
                    damped += (line[at] - damped) * 0.5f;
                    wet[i] += line[at];
                    line[at] = m_samples[i] + damped * feedback;
                }
            }
        for (size_t i = 0; i < m_samples.size(); i++)
            m_samples[i] += wet[i] * m_recipe.room / 6;
    }

    const SoundRecipe& m_recipe;
    Noise m_noise;
    std::vector<float> m_samples;
};

} // namespace

AudioSamples BakeSound(const Node& node)
{
    Node settings = node;
    std::erase_if(settings.children, [](const Node& child) { return child.key == "Tone"; });
    ReadingContext context;
    SoundRecipe recipe;
    ReadFields(&recipe, SoundRecipe::StaticType(), settings, context);
    Mix mix(recipe);
    for (const Node& child : node.children) {
        if (child.key != "Tone")
            continue;
        Tone tone;
        ReadFields(&tone, Tone::StaticType(), child, context);
        mix.Add(tone);
    }
    if (context.problems > 0)
        throw ContentError(Concat(node.Where(), ": this sound can't be made"));
    return mix.Finish();
}

} // namespace engine
