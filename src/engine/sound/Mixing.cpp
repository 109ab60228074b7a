#include "engine/sound/Mixing.h"

#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/sound/OggFile.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/Time.h"

#include <SDL.h>

namespace engine {

namespace {

Option<std::string> s_record{"--record-sound", "FILE", "save the sound as a WAV, even without a sound card"};

std::unique_ptr<Mixing> s_mixing;
SDL_AudioDeviceID s_device;
// SDL's name for what the device plays through; empty where no device was found at the start.
std::string s_driver;
AudioSamples s_recorded;
double s_owed;

void Play(void*, uint8_t* bytes, int size)
{
    auto* out = reinterpret_cast<float*>(bytes);
    s_mixing->Mix(out, size_t(size) / (2 * sizeof(float)));
}

SDL_AudioDeviceID Open()
{
    SDL_AudioSpec wanted{};
    wanted.freq = AudioSamples::Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = Play;
    return SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
}

void OpenDevice()
{
    if (App::IsHeadless() || s_record.IsGiven())
        return;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        s_device = Open();
    if (!s_device)
        return Log::Warning("No sound: ", SDL_GetError());
    s_driver = SDL_GetCurrentAudioDriver();
    SDL_PauseAudioDevice(s_device, 0);
}

// Headphones are pulled out, and the sound server begins anew. SDL would go on without a sound.
void ReplaceLostDevice()
{
    constexpr double pause = 2;
    static PerGame<double> s_nextTry;
    if (s_driver.empty() || SDL_GetAudioDeviceStatus(s_device) != SDL_AUDIO_STOPPED ||
        Time::RealSinceStart() < *s_nextTry)
        return;
    *s_nextTry = Time::RealSinceStart() + pause;
    // All of it begins anew, or some versions would ask the server that is gone. It keeps its driver: another one could
    // take the card away from a server that is about to begin.
    s_device = SDL_AudioInit(s_driver.c_str()) == 0 ? Open() : 0;
    if (s_device)
        SDL_PauseAudioDevice(s_device, 0);
}

// The compiler takes several values at a time only where it is told to, or knows how many there are.
#define SEVERAL_AT_A_TIME [[gnu::optimize("tree-vectorize", "vect-cost-model=dynamic")]]

SEVERAL_AT_A_TIME void Round(const float* __restrict values, size_t count, int16_t* __restrict out)
{
    for (size_t i = 0; i < count; i++)
        out[i] = int16_t(std::min(std::max(values[i], -1.0f), 1.0f) * 32767);
}

// Where no device asks for samples, the game's own time does.
void GoOnWithoutDevice()
{
    if (s_device)
        return;
    s_owed += double(Time::UnscaledDelta()) * AudioSamples::Rate;
    auto frames = size_t(s_owed);
    s_owed -= double(frames);
    if (!s_record.IsGiven())
        return s_mixing->Skip(frames);
    std::vector<float> out(frames * 2);
    s_mixing->Mix(out.data(), frames);
    size_t before = s_recorded.values.size();
    s_recorded.values.resize(before + out.size());
    Round(out.data(), out.size(), &s_recorded.values[before]);
}

const GameService s_mixingService{40, Mixing::Begin, Mixing::End};
const FrameJoin s_begin{Stage::Events, -50, [] { s_mixing->BeginFrame(); }};
const FrameJoin s_end{Stage::End, 0, GoOnWithoutDevice};
const FrameJoin s_replace{Stage::End, 0, ReplaceLostDevice};

} // namespace

Mixing& Mixing::Get() { return *s_mixing; }

void Mixing::Begin()
{
    s_mixing = std::make_unique<Mixing>();
    // Lengths without a common measure, a little apart between the ears.
    constexpr int lengths[] = {1557, 1617, 1491, 1422};
    for (size_t side = 0; side < 2; side++)
        for (size_t i = 0; i < 4; i++)
            s_mixing->m_echoes[side][i].line.resize(size_t(lengths[i]) + side * 23);
    s_recorded = {2, {}};
    s_owed = 0;
    OpenDevice();
    s_mixing->isHeard = s_device || s_record.IsGiven();
}

void Mixing::End()
{
    if (!s_driver.empty()) {
        SDL_CloseAudioDevice(std::exchange(s_device, 0));
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        s_driver.clear();
    }
    if (s_record.IsGiven() && !s_recorded.values.empty())
        Files::Write(s_record.Get(), WriteWav(s_recorded));
    s_mixing.reset();
}

void Mixing::BeginFrame()
{
    auto lock = Lock();
    m_frameClock = m_clock;
}

// Only time passes for the voice, and nothing of it is heard. False when it is over.
static bool GoOn(Voice& voice, size_t frames)
{
    if (voice.isEnding || !voice.samples || voice.samples->Length() == 0)
        return false;
    if (voice.isPaused)
        return true;
    voice.position += double(frames) * voice.pitch;
    auto length = double(voice.samples->Length());
    if (voice.position >= length && voice.loops)
        voice.position = std::fmod(voice.position, length);
    return voice.position < length;
}

void Mixing::Skip(size_t frames)
{
    auto lock = Lock();
    m_clock += frames;
    std::erase_if(voices, [&](Voice& voice) { return !GoOn(voice, frames); });
}

void Mixing::Mix(float* out, size_t frames)
{
    auto lock = Lock();
    for (size_t done = 0; done < frames; done += Block) {
        size_t count = std::min(Block, frames - done);
        MixBlock(out + done * 2, count);
        Limit(out + done * 2, count);
    }
    m_clock += frames;
}

// What is too loud for a moment is turned down as a whole, and comes back within a second: no wave is cut.
void Mixing::Limit(float* out, size_t frames)
{
    constexpr float Loudest = 0.8f;
    float peak = 0;
    for (size_t i = 0; i < frames * 2; i++)
        peak = std::max(peak, std::fabs(out[i] *= m_volume));
    float wanted = peak > Loudest ? Loudest / peak : 1;
    if (wanted == 1 && m_limit == 1)
        return;
    for (size_t i = 0; i < frames; i++) {
        m_limit = wanted < m_limit ? std::max(wanted, m_limit - 0.01f) : std::min(wanted, m_limit + 0.00003f);
        for (float* value : {&out[i * 2], &out[i * 2 + 1]}) {
            *value *= m_limit;
            // To turn it down takes a moment. Until then waves that are too high are bent.
            if (float size = std::fabs(*value); size > Loudest)
                *value = std::copysign(Loudest + (1 - Loudest) * std::tanh((size - Loudest) / (1 - Loudest)), *value);
        }
    }
}

template <size_t Channels>
SEVERAL_AT_A_TIME static void Add(const int16_t* __restrict values, size_t frames, float left, float right,
                                  float* __restrict out)
{
    for (size_t i = 0; i < frames; i++) {
        out[i * 2] += float(values[i * Channels]) * left;
        out[i * 2 + 1] += float(values[i * Channels + Channels - 1]) * right;
    }
}

// At another pitch a voice has its values between the frames. The first one lies `place` frames behind `values`.
template <size_t Channels>
static void AddBetween(const int16_t* values, double place, double pitch, size_t frames, float left, float right,
                       float* __restrict out)
{
    for (size_t i = 0; i < frames; i++, place += pitch) {
        auto index = ptrdiff_t(place);
        auto t = float(place - double(index));
        const int16_t *here = values + size_t(index) * Channels, *next = here + Channels;
        out[i * 2] += (float(here[0]) + float(next[0] - here[0]) * t) * left;
        out[i * 2 + 1] += (float(here[Channels - 1]) + float(next[Channels - 1] - here[Channels - 1]) * t) * right;
    }
}

SEVERAL_AT_A_TIME static void AddAll(const float* __restrict values, size_t count, float gain, float* __restrict out)
{
    for (size_t i = 0; i < count; i++)
        out[i] += values[i] * gain;
}

void Mixing::MixBlock(float* out, size_t frames)
{
    std::fill_n(out, frames * 2, 0.0f);
    m_groupBuffer.resize(Block * 2);
    m_send.assign(Block * 2, 0.0f);
    for (int group = -1; group < int(groups.size()); group++) {
        std::fill(m_groupBuffer.begin(), m_groupBuffer.end(), 0.0f);
        Group* settings = group >= 0 ? &groups[size_t(group)] : nullptr;
        bool hasVoices = false;
        for (size_t i = 0; i < voices.size();) {
            if (voices[i].group != group) {
                i++;
                continue;
            }
            hasVoices = true;
            float* send = settings && settings->hasReverb && reverbMix > 0.0002f ? m_send.data() : nullptr;
            if (MixVoice(voices[i], m_groupBuffer.data(), send, frames)) {
                i++;
                continue;
            }
            std::shared_ptr<const AudioSamples> over = std::exchange(voices[i], voices.back()).samples;
            voices.pop_back();
            if (over && over->file && std::ranges::find(voices, over, &Voice::samples) == voices.end())
                over->file->Rest();
        }
        if (!settings) {
            std::copy_n(m_groupBuffer.begin(), frames * 2, out);
            continue;
        }
        if (!hasVoices) {
            settings->heardVolume = settings->volume;
            settings->filter = {};
            continue;
        }
        Filter(*settings, m_groupBuffer.data(), frames);
        float dry = settings->hasReverb ? reverbDry : 1;
        if (std::fabs(settings->volume - settings->heardVolume) < 0.0001f) {
            settings->heardVolume = settings->volume;
            AddAll(m_groupBuffer.data(), frames * 2, settings->volume * dry, out);
            continue;
        }
        for (size_t i = 0; i < frames; i++) {
            settings->heardVolume += (settings->volume - settings->heardVolume) * 0.003f;
            out[i * 2] += m_groupBuffer[i * 2] * settings->heardVolume * dry;
            out[i * 2 + 1] += m_groupBuffer[i * 2 + 1] * settings->heardVolume * dry;
        }
    }
    AddReverb(m_send.data(), out, frames);
}

namespace {

// What a voice plays, from wherever it is at hand.
class FrameReader {
public:
    explicit FrameReader(const AudioSamples& samples) : m_samples(samples) {}

    size_t Channels() const { return size_t(m_samples.channels); }
    size_t Length() const { return m_samples.Length(); }
    // Good until another one is asked for.
    const int16_t* At(size_t frame)
    {
        if (frame - m_run.first >= m_run.length)
            m_run = m_samples.RunAround(frame);
        return m_run.values + (frame - m_run.first) * Channels();
    }
    // How many frames lie in memory one behind the other, from this one on. It must be the one that was asked for last.
    size_t AtHand(size_t frame) const { return std::min(m_run.first + m_run.length, Length()) - frame; }

private:
    const AudioSamples& m_samples;
    AudioRun m_run;
};

// The fast way for a voice that goes on as loud as before, as most do. Gives how many frames were added at once; 0
// where the next one lies elsewhere in memory.
size_t AddSteady(const Voice& voice, FrameReader& samples, size_t frames, float* out, float* send)
{
    auto index = size_t(voice.position);
    auto t = float(voice.position - double(index));
    const int16_t* here = samples.At(index);
    size_t atHand = samples.AtHand(index), count = 0;
    bool isStereo = samples.Channels() == 2;
    float left = voice.left / 32768, right = voice.right / 32768;
    if (t == 0 && voice.pitch == 1) {
        auto* add = isStereo ? Add<2> : Add<1>;
        count = std::min(frames, atHand);
        add(here, count, left, right, out);
        if (send)
            add(here, count, left * voice.reverb, right * voice.reverb, send);
    } else if (atHand > 1 && voice.pitch > 0) {
        auto* add = isStereo ? AddBetween<2> : AddBetween<1>;
        count = std::min(frames, size_t(std::ceil((double(atHand - 1) - t) / voice.pitch)));
        add(here, t, voice.pitch, count, left, right, out);
        if (send)
            add(here, t, voice.pitch, count, left * voice.reverb, right * voice.reverb, send);
    }
    return count;
}

void AddOne(const Voice& voice, FrameReader& samples, float* out, float* send)
{
    auto index = size_t(voice.position);
    auto t = float(voice.position - double(index));
    size_t other = samples.Channels() - 1;
    const int16_t* here = samples.At(index);
    float left = voice.left / 32768 * here[0], right = voice.right / 32768 * here[other];
    if (t > 0) {
        const int16_t* next = samples.At(index + 1 < samples.Length() ? index + 1 : voice.loops ? 0 : index);
        left += (next[0] * voice.left / 32768 - left) * t;
        right += (next[other] * voice.right / 32768 - right) * t;
    }
    out[0] += left;
    out[1] += right;
    if (send) {
        send[0] += left * voice.reverb;
        send[1] += right * voice.reverb;
    }
}

} // namespace

// False when it is over.
bool Mixing::MixVoice(Voice& voice, float* out, float* send, size_t frames)
{
    if (!voice.samples || voice.samples->Length() == 0)
        return false;
    bool fadesOut = voice.isEnding || voice.isPaused;
    float wantedLeft = fadesOut ? 0 : voice.wantedLeft, wantedRight = fadesOut ? 0 : voice.wantedRight;
    // What nobody hears isn't decoded.
    if (voice.left == 0 && voice.right == 0 && wantedLeft == 0 && wantedRight == 0)
        return GoOn(voice, frames);
    // About 5 ms from one loudness to another.
    constexpr float step = 1.0f / 220;
    FrameReader samples(*voice.samples);
    auto length = double(samples.Length());
    for (size_t i = 0, count; i < frames; i += count) {
        if (voice.isPaused && voice.left == 0 && voice.right == 0)
            return true;
        voice.left = MoveTowards(voice.left, wantedLeft, step);
        voice.right = MoveTowards(voice.right, wantedRight, step);
        if (voice.isEnding && voice.left == 0 && voice.right == 0)
            return false;
        bool isSteady = voice.left == wantedLeft && voice.right == wantedRight;
        float *here = out + i * 2, *sent = send ? send + i * 2 : nullptr;
        count = isSteady ? AddSteady(voice, samples, frames - i, here, sent) : 0;
        if (count == 0) {
            AddOne(voice, samples, here, sent);
            count = 1;
        }
        voice.position += double(voice.pitch) * double(count);
        if (voice.position >= length) {
            if (!voice.loops)
                return false;
            voice.position = std::fmod(voice.position, length);
        }
    }
    return true;
}

// Two poles: 12 dB less for each octave above the cutoff.
void Mixing::Filter(Group& group, float* buffer, size_t frames) const
{
    if (group.lowpass >= 20000) {
        // Remembers the last values, so that the filter can set in at any moment without a click.
        for (size_t side = 0; side < 2; side++)
            group.filter[side].fill(buffer[(frames - 1) * 2 + side]);
        return;
    }
    float share = 1 - std::exp(-2 * Pi * std::max(group.lowpass, 20.0f) / AudioSamples::Rate);
    for (size_t side = 0; side < 2; side++) {
        auto& [first, second] = group.filter[side];
        for (size_t i = 0; i < frames; i++) {
            first += (buffer[i * 2 + side] - first) * share;
            second += (first - second) * share;
            buffer[i * 2 + side] = second;
        }
    }
}

// Four echoes for each ear that feed themselves, a little duller with every round.
void Mixing::AddReverb(const float* send, float* out, size_t frames)
{
    if (reverbMix <= 0.0002f)
        return;
    for (size_t side = 0; side < 2; side++)
        for (size_t i = 0; i < frames; i++) {
            float sum = 0;
            for (Echo& echo : m_echoes[side]) {
                float value = echo.line[echo.at];
                sum += value;
                echo.damped += (value - echo.damped) * 0.55f;
                echo.line[echo.at] = send[i * 2 + side] * 0.4f + echo.damped * 0.8f;
                echo.at = (echo.at + 1) % echo.line.size();
            }
            out[i * 2 + side] += sum * 0.3f * reverbMix;
        }
}

} // namespace engine
