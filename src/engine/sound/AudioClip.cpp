#include "engine/sound/AudioClip.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/sound/OggFile.h"
#include "engine/system/Files.h"
#include "engine/system/Time.h"

namespace engine {

FIELDS(AudioClip)
FIELDS(AudioTakes, takes, rested, rest, pause)

AudioClip& AudioTakes::Take()
{
    double silence = Time::Now() - m_lastTime;
    if (silence >= 0 && silence < pause)
        return *this;
    m_lastTime = Time::Now();
    if (rested && silence > rest)
        return *rested;
    AudioClip* take = takes.empty() ? nullptr : takes[m_next++ % takes.size()].Get();
    return take ? *take : *this;
}

size_t AudioSamples::Length() const { return file ? file->Length() : values.size() / size_t(channels); }

AudioRun AudioSamples::RunAround(size_t frame) const
{
    if (!file)
        return {0, Length(), values.data()};
    size_t block = frame / OggFile::BlockLength;
    return {block * OggFile::BlockLength, OggFile::BlockLength, file->Block(block)};
}

std::vector<int16_t> AudioSamples::Values() const
{
    if (!file)
        return values;
    OggFile whole = *file;
    std::vector<int16_t> all;
    for (size_t first = 0; first < Length(); first += OggFile::BlockLength) {
        const int16_t* block = whole.Block(first / OggFile::BlockLength);
        all.insert(all.end(), block, block + std::min(OggFile::BlockLength, Length() - first) * size_t(channels));
    }
    return all;
}

static Asset* MakeClip(const std::shared_ptr<void>& samples)
{
    auto* clip = new AudioClip;
    clip->SetSamples(std::static_pointer_cast<AudioSamples>(samples));
    return clip;
}

template <AudioSamples Read(const std::string& path)>
static std::shared_ptr<void> Decode(const std::string& path)
{
    try {
        return std::make_shared<AudioSamples>(Read(path));
    } catch (const ContentError& error) {
        throw ContentError(Concat(path, ": ", error.message));
    }
}

static AudioSamples ReadWavFile(const std::string& path) { return ReadWav(Files::Read(path).value_or("")); }

static AudioSamples OpenOgg(const std::string& path)
{
    auto file = std::make_shared<OggFile>(path);
    return {file->Channels(), {}, file};
}

static const AssetLoader s_wav{".wav", Decode<ReadWavFile>, MakeClip};
static const AssetLoader s_ogg{".ogg", Decode<OpenOgg>, MakeClip};

namespace {

struct WavHeader {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t size = 0;
    char wave[4] = {'W', 'A', 'V', 'E'};
    char fmt[4] = {'f', 'm', 't', ' '};
    uint32_t formatSize = 16;
    uint16_t format = 1;
    uint16_t channels = 1;
    uint32_t rate = AudioSamples::Rate;
    uint32_t bytesPerSecond = 0;
    uint16_t bytesPerFrame = 0;
    uint16_t bits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataSize = 0;
};
static_assert(sizeof(WavHeader) == 44);

} // namespace

std::string WriteWav(const AudioSamples& samples)
{
    WavHeader header;
    header.channels = uint16_t(samples.channels);
    header.bytesPerFrame = uint16_t(samples.channels * 2);
    header.bytesPerSecond = header.rate * header.bytesPerFrame;
    header.dataSize = uint32_t(samples.values.size() * 2);
    header.size = header.dataSize + 36;
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    bytes.append(reinterpret_cast<const char*>(samples.values.data()), header.dataSize);
    return bytes;
}

AudioSamples ReadWav(std::string_view bytes)
{
    WavHeader header;
    if (bytes.size() < sizeof header)
        throw ContentError("isn't a sound that can be read");
    std::memcpy(static_cast<void*>(&header), bytes.data(), sizeof header);
    if (std::memcmp(header.riff, "RIFF", 4) != 0 || std::memcmp(header.data, "data", 4) != 0 || header.format != 1 ||
        header.bits != 16 || header.rate != AudioSamples::Rate || header.channels < 1 || header.channels > 2)
        throw ContentError("expected a plain WAV file of 16 bits at 44100 Hz");
    bytes.remove_prefix(sizeof header);
    AudioSamples samples{header.channels, {}};
    samples.values.resize(std::min(size_t(header.dataSize), bytes.size()) / header.channels / 2 * header.channels);
    std::memcpy(samples.values.data(), bytes.data(), samples.values.size() * 2);
    return samples;
}

} // namespace engine
