#include "tools/bake/sounds/Voice.h"

#include "engine/system/Files.h"
#include "engine/system/Lists.h"

#include <filesystem>

namespace engine {

FIELDS(Tone, start, in, length, attack, release, decay, endless, wave, pitch, volume, level, lowpass, highpass,
       resonance, harmonics, plucked, modulator, modulation, vibratoRate, vibratoDepth, detune, glide, breath, hand,
       drive, pan, vowels, throat, drift, driftRate, room, notes, above, close, strum, beat, gate, accents, loops,
       until, transpose, echo, echoAfter, repeat, every, repeatPitch, repeatVolume, scatter)
FIELDS(SoundRecipe, loudness, tempo, length, stereo, chords, chordBeats, form, wraps, room, roomTime, seed, variants)

namespace {

constexpr float Rate = AudioSamples::Rate;
// Room for what rings on.
constexpr float LongestTail = 5;

using Samples = std::vector<float>;

class Mix {
public:
    explicit Mix(const SoundRecipe& recipe)
        : m_recipe(recipe),
          m_noise{uint32_t(recipe.seed) * 7919},
          m_beat(60 / double(recipe.tempo)),
          m_length(size_t(std::lround(recipe.length * m_beat * Rate)))
    {
        for (std::string_view chord : Split(recipe.chords, ' '))
            if (!chord.empty() && chord != "|")
                m_chords.push_back(chord);
        ReadForm();
        m_samples.resize((m_length + size_t(LongestTail * Rate)) * 2);
        m_send.resize(recipe.room > 0 ? m_samples.size() / 2 : 0);
    }

    void Add(const Tone& tone)
    {
        if (tone.in.empty())
            return AddTone(tone);
        for (const Part& part : PartsOf(tone)) {
            Tone there = tone;
            there.start += part.start;
            // What begins before the first part is heard at the end of the loop, which leads into it.
            if (there.start < 0)
                there.start += m_recipe.length;
            there.until = part.end + std::min(tone.until, 0.0f);
            AddTone(there);
        }
    }

    AudioSamples Finish()
    {
        AddRoom();
        if (m_recipe.wraps)
            for (size_t i = m_length * 2; i < m_samples.size(); i++)
                m_samples[i % (m_length * 2)] += m_samples[i];
        else if (m_length == 0)
            m_length = AudibleLength();
        m_samples.resize(m_length * 2);
        RemoveOffset();

        float scale = std::pow(10.0f, m_recipe.loudness / 20) / std::max(Loudness(m_samples), 1e-6f);
        AudioSamples out{m_recipe.stereo ? 2 : 1, {}};
        for (size_t i = 0; i < m_length; i++) {
            // The very end is always silent, unless it goes on at the start.
            float fade = m_recipe.wraps ? 1 : Clamp01(float(m_length - i) / (0.01f * Rate));
            float left = m_samples[i * 2] * scale * fade, right = m_samples[i * 2 + 1] * scale * fade;
            if (!m_recipe.stereo)
                out.values.push_back(ToInteger((left + right) / 2));
            else
                out.values.insert(out.values.end(), {ToInteger(left), ToInteger(right)});
        }
        return out;
    }

private:
    // Beats.
    struct Part {
        std::string_view name;
        float start = 0, end = 0;
    };

    void ReadForm()
    {
        std::vector<std::string_view> words = Split(m_recipe.form, ' ');
        float at = 0;
        for (size_t i = 0; i + 1 < words.size(); i += 2) {
            float end = at + float(ParseInteger(words[i + 1]).value_or(0)) * m_recipe.chordBeats;
            m_form.push_back({words[i], std::exchange(at, end), end});
        }
        if (at != 0 && at != m_recipe.length)
            throw ContentError(Concat("the form has ", at, " beats"));
    }

    std::vector<Part> PartsOf(const Tone& tone) const
    {
        std::vector<std::string_view> names = Split(tone.in, ' ');
        for (std::string_view name : names)
            if (std::none_of(m_form.begin(), m_form.end(), [&](const Part& part) { return part.name == name; }))
                throw ContentError(Concat("the form has no part called \"", name, "\""));
        std::vector<Part> parts;
        for (const Part& part : m_form) {
            if (!Contains(names, part.name))
                continue;
            if (tone.loops && !parts.empty() && parts.back().end == part.start)
                parts.back().end = part.end;
            else
                parts.push_back(part);
        }
        return parts;
    }

    void AddTone(const Tone& tone)
    {
        Waves waves(tone);
        if (tone.endless) {
            // The end fades into the beginning.
            Tone endless = tone;
            endless.attack = endless.release = std::min(0.5f, float(m_length) / Rate / 3);
            AddNote(endless, waves, {0, float(m_length) / Rate});
            return;
        }
        for (int i = 0; i < tone.repeat; i++) {
            Note note{(tone.start + tone.every * float(i)) * m_beat, tone.length, std::pow(tone.repeatPitch, float(i)),
                      std::pow(tone.repeatVolume, float(i)), tone.pan};
            if (tone.scatter > 0) {
                note.start = std::max(0.0, note.start + m_noise.Next() * tone.scatter * tone.every * m_beat);
                note.pitch *= std::exp2(m_noise.Next() * tone.scatter * 0.5f);
                note.volume *= 1 - tone.scatter * (m_noise.Next() * 0.4f + 0.4f);
            }
            if (tone.notes.empty())
                AddNote(tone, waves, note);
            else
                AddNotes(tone, waves, note);
        }
    }

    // Louder than full is bent, not cut.
    static int16_t ToInteger(float value)
    {
        float size = std::fabs(value);
        if (size > 0.7f)
            value = std::copysign(0.7f + 0.28f * std::tanh((size - 0.7f) / 0.28f), value);
        return int16_t(std::lround(value * 32767));
    }

    // A wave that is bent on one side only has its middle away from 0. No ear hears that, but it takes room from the
    // bass.
    void RemoveOffset()
    {
        constexpr float share = 2 * Pi * 10 / Rate;
        for (size_t side = 0; side < 2; side++) {
            float middle = 0;
            // A loop has to begin with the middle that its end has left, so it is run through once before.
            if (m_recipe.wraps)
                for (size_t i = side; i < m_samples.size(); i += 2)
                    middle += (m_samples[i] - middle) * share;
            for (size_t i = side; i < m_samples.size(); i += 2) {
                middle += (m_samples[i] - middle) * share;
                m_samples[i] -= middle;
            }
        }
    }

    size_t AudibleLength() const
    {
        float loudest = 0;
        for (float value : m_samples)
            loudest = std::max(loudest, std::fabs(value));
        size_t end = m_samples.size();
        while (end > 0 && std::fabs(m_samples[end - 1]) <= loudest * 0.001f)
            end--;
        return end / 2 + size_t(0.01f * Rate);
    }

    // The loudest 0.1 s. An ear hears less of what is low, and more of what is shrill.
    static float Loudness(const Samples& samples)
    {
        Samples heard(samples.size() / 2);
        for (size_t side = 0; side < 2; side++) {
            double shelf1 = 0, shelf2 = 0, high1 = 0, high2 = 0;
            for (size_t i = 0; i < heard.size(); i++) {
                double value = samples[i * 2 + side] + 1.66365511 * shelf1 - 0.71259543 * shelf2;
                double risen = 1.53084123 * value - 2.65097999 * shelf1 + 1.16907992 * shelf2;
                shelf2 = std::exchange(shelf1, value);
                value = risen + 1.98916967 * high1 - 0.98919904 * high2;
                double out = value - 2 * high1 + high2;
                high2 = std::exchange(high1, value);
                heard[i] += float(out * out) / 2;
            }
        }
        constexpr auto window = size_t(0.1f * Rate);
        double sum = 0, loudest = 0;
        for (size_t i = 0; i < heard.size(); i++) {
            sum += heard[i] - (i >= window ? heard[i - window] : 0);
            loudest = std::max(loudest, sum);
        }
        return float(std::sqrt(loudest / window));
    }

    // Half tones above C0.
    static int NumberOf(std::string_view name)
    {
        constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};
        std::optional<int64_t> octave;
        int note = 0;
        if (name.size() >= 2 && name[0] >= 'A' && name[0] <= 'G') {
            bool isBent = name[1] == '#' || name[1] == 'b';
            note = steps[name[0] - 'A'] + (name[1] == '#' ? 1 : isBent ? -1 : 0);
            octave = ParseInteger(name.substr(isBent ? 2 : 1));
        }
        if (!octave)
            throw ContentError(Concat("there is no note called \"", name, "\""));
        return note + 12 * int(*octave);
    }

    int ChordStep(const Tone& tone, int step, double time) const
    {
        if (m_chords.empty() || step < 1)
            throw ContentError("numbers among the notes need chords and begin at 1");
        std::string_view chord = m_chords[size_t(time / m_beat / m_recipe.chordBeats + 0.01) % m_chords.size()];
        bool isMinor = chord.ends_with('m');
        int root = NumberOf(Concat(chord.substr(0, chord.size() - (isMinor ? 1 : 0)), "0"));
        int lowest = NumberOf(tone.above);
        const int scale[] = {0, 2, isMinor ? 3 : 4, 5, 7, 9, isMinor ? 10 : 11};
        int place = (step - 1) % 7, octaves = 12 * ((step - 1) / 7);
        auto nearest = [&](int within) { return lowest + (root + within - lowest % 12 + 12) % 12; };
        if (!tone.close)
            return nearest(0) + scale[place] + octaves;
        std::array<int, 3> triad{nearest(0), nearest(scale[2]), nearest(scale[4])};
        std::sort(triad.begin(), triad.end());
        return (place % 2 == 0 && place < 6 ? triad[size_t(place) / 2] : nearest(scale[place])) + octaves;
    }

    float PitchOf(const Tone& tone, std::string_view name, double time) const
    {
        if (name == "x")
            return 1;
        auto step = ParseInteger(name);
        int number = step ? ChordStep(tone, int(*step), time) : NumberOf(name);
        constexpr int a4 = 9 + 12 * 4;
        return 440 * std::exp2(float(number - a4) / 12) / (tone.pitch.empty() ? 440 : tone.pitch[0]);
    }

    // Half tones above C0, 0 for what isn't a tune.
    static float MiddleOf(const std::vector<std::string_view>& names)
    {
        float sum = 0, count = 0;
        for (std::string_view name : names) {
            if (name == "-" || name == "_")
                continue;
            if (name[0] < 'A' || name[0] > 'G' || Contains(name, '+'))
                return 0;
            sum += float(NumberOf(name));
            count++;
        }
        return count > 1 ? sum / count : 0;
    }

    void AddNotes(const Tone& tone, Waves& waves, const Note& first)
    {
        std::vector<std::string_view> names;
        for (std::string_view name : Split(tone.notes, ' '))
            if (!name.empty() && name != "|")
                names.push_back(name);
        double step = tone.beat * m_beat;
        double end = (tone.until > 0 ? tone.until * m_beat : double(m_length) / Rate) - 0.001;
        float middle = tone.hand > 0 && tone.accents.empty() && !m_chords.empty() ? MiddleOf(names) : 0;
        // The pitch of the note before, 0 after a rest.
        float before = 0;
        for (size_t i = 0; i < names.size() || (tone.loops && first.start + step * double(i) < end); i++) {
            std::string_view name = names[i % names.size()];
            if (name == "-")
                before = 0;
            if (name == "-" || name == "_")
                continue;
            size_t held = 1;
            while (i % names.size() + held < names.size() && names[i % names.size() + held] == "_")
                held++;
            Note note = first;
            note.start += step * double(i);
            note.length = name == "x" ? tone.length : float(step * double(held)) * tone.gate;
            note.volume *= tone.accents.empty() ? 1 : tone.accents[i % tone.accents.size()];
            if (tone.hand > 0) {
                constexpr double late = 0.025;
                note.start = std::max(0.0, note.start + m_noise.Next() * tone.hand * late);
                note.force = std::exp2(m_noise.Next() * tone.hand);
                note.volume *= std::sqrt(note.force);
            }
            if (middle > 0) {
                // Nobody plays a tune evenly: he leans on what is high and on what bars and beats fall on, also when it
                // comes early, and each breath ends softer. One short rest only parts two notes.
                size_t after = i % names.size() + held;
                auto isRest = [&](size_t at) { return at >= names.size() || names[at] == "-"; };
                double beats = (first.start + step * double(i)) / m_beat - 0.1, over = beats + tone.beat * double(held);
                auto carries = [&](double every) { return std::floor(over / every) >= std::ceil(beats / every); };
                float lean = (float(NumberOf(name)) - middle) / 20;
                lean += carries(m_recipe.chordBeats) ? 0.15f : carries(1) ? 0.05f : -0.1f;
                lean -= isRest(after) && isRest(after + 1) ? 0.3f : 0;
                note.volume *= std::exp2(lean);
                note.force *= std::exp2(lean / 2);
                // The same note again needs a new breath.
                note.length *= after < names.size() && names[after] == name ? 0.85f : 1;
            }
            for (std::string_view one : Split(name, '+')) {
                note.pitch = first.pitch * std::exp2(float(tone.transpose) / 12) *
                             PitchOf(tone, one, first.start + step * double(i));
                note.from = before > 0 ? before / note.pitch : 0.96f;
                AddNote(tone, waves, note);
                AddEchoes(tone, waves, note);
                note.start += tone.strum;
            }
            before = note.pitch;
        }
    }

    void AddEchoes(const Tone& tone, Waves& waves, Note note)
    {
        for (int i = 0; i < 3 && tone.echo > 0; i++) {
            note.start += tone.echoAfter * m_beat;
            note.volume *= tone.echo;
            note.pan = i % 2 == 0 ? 0.6f : -0.6f;
            AddNote(tone, waves, note);
        }
    }

    void AddNote(const Tone& tone, Waves& waves, const Note& note)
    {
        if (tone.detune <= 0)
            return AddVoice(tone, waves, note);
        for (float side : {-1.0f, 1.0f}) {
            Note beside = note;
            beside.pitch *= std::exp2(side * tone.detune / 1200);
            beside.pan = Clamp(note.pan + side * 0.6f, -1.0f, 1.0f);
            beside.volume *= 0.7f;
            AddVoice(tone, waves, beside);
        }
    }

    void AddVoice(const Tone& tone, Waves& waves, const Note& note)
    {
        Voice voice(tone, note, waves, m_noise);
        auto first = size_t(std::lround(note.start * Rate));
        size_t end = std::min(first + voice.Length(), m_samples.size() / 2);
        float level = std::pow(10.0f, tone.level / 20);
        float left = std::min(1.0f, 1 - note.pan) * level, right = std::min(1.0f, 1 + note.pan) * level;
        float sent = m_send.empty() ? 0 : tone.room;
        for (size_t i = first; i < end; i++) {
            float value = voice.Next();
            m_samples[i * 2] += value * left;
            m_samples[i * 2 + 1] += value * right;
            if (sent > 0)
                m_send[i] += value * (left + right) / 2 * sent;
        }
    }

    // Echoes that feed themselves, a little duller with every round, then smeared until no single one is heard.
    // Wherever somebody stands, his echoes come from all around.
    void AddRoom()
    {
        constexpr float echoes[] = {0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0617f};
        constexpr float smears[] = {0.0126f, 0.0100f, 0.0077f};
        size_t length = m_send.size();
        for (size_t side = 0; side < 2 && length > 0; side++) {
            float apart = float(side) * 0.0007f;
            Samples wet(length);
            for (float seconds : echoes) {
                Samples line(size_t((seconds + apart) * Rate));
                float feedback = std::pow(0.001f, seconds / m_recipe.roomTime);
                float damped = 0;
                for (size_t i = 0, at = 0; i < length; i++, at = at + 1 < line.size() ? at + 1 : 0) {
                    wet[i] += line[at] / 6;
                    damped += (line[at] - damped) * 0.55f;
                    line[at] = m_send[i] + damped * feedback;
                }
            }
            for (float seconds : smears) {
                Samples line(size_t((seconds + apart) * Rate));
                for (size_t i = 0, at = 0; i < length; i++, at = at + 1 < line.size() ? at + 1 : 0) {
                    float in = wet[i] + line[at] * 0.5f;
                    wet[i] = line[at] - in * 0.5f;
                    line[at] = in;
                }
            }
            for (size_t i = 0; i < length; i++)
                m_samples[i * 2 + side] += wet[i] * m_recipe.room;
        }
    }

    const SoundRecipe& m_recipe;
    Noise m_noise;
    // Seconds.
    const double m_beat;
    size_t m_length;
    std::vector<std::string_view> m_chords;
    std::vector<Part> m_form;
    Samples m_samples;
    Samples m_send;
};

// Tones may begin with an instrument from the folder beside their recipe.
Node WithInstrument(const Node& tone)
{
    const Node* from = tone.Find("from");
    if (!from)
        return tone;
    auto folder = std::filesystem::path(*tone.file).parent_path() / "instruments";
    std::string path = (folder / (from->value + ".instrument")).string();
    auto text = Files::Read(path);
    if (!text)
        throw ContentError(Concat(from->Where(), ": there is no ", path));
    Node own = tone;
    std::erase_if(own.children, [](const Node& child) { return child.key == "from"; });
    return Merge(ParseNode(*text, path), own);
}

} // namespace

std::vector<AudioSamples> BakeSound(const Node& node)
{
    Node settings = node;
    std::erase_if(settings.children, [](const Node& child) { return child.key == "Tone"; });
    ReadingContext context;
    SoundRecipe recipe;
    ReadFields(&recipe, SoundRecipe::StaticType(), settings, context);
    std::vector<Tone> tones;
    for (const Node& child : node.children)
        if (child.key == "Tone")
            ReadFields(&tones.emplace_back(), Tone::StaticType(), WithInstrument(child), context);
    if (context.problems > 0)
        throw ContentError(Concat(node.Where(), ": this sound can't be made"));

    std::vector<AudioSamples> sounds;
    for (int i = 0; i < recipe.variants; i++) {
        Mix mix(recipe);
        for (const Tone& tone : tones)
            mix.Add(tone);
        sounds.push_back(mix.Finish());
        recipe.seed++;
    }
    return sounds;
}

} // namespace engine
