#include "engine/sound/AudioClip.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"

#include <fstream>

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

static const AssetLoader s_wav{".wav",
                               [](const std::string& path) -> std::shared_ptr<void> {
                                   try {
                                       return std::make_shared<AudioSamples>(OpenWav(path));
                                   } catch (const ContentError& error) {
                                       throw ContentError(Concat(path, ": ", error.message));
                                   }
                               },
                               [](const std::shared_ptr<void>& samples) -> Asset* {
                                   auto* clip = new AudioClip;
                                   clip->SetSamples(std::static_pointer_cast<AudioSamples>(samples));
                                   return clip;
                               }};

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

static WavHeader ReadHeader(std::string_view beginning)
{
    WavHeader header;
    if (beginning.size() < sizeof header)
        throw ContentError("is no sound that can be read");
    std::memcpy(static_cast<void*>(&header), beginning.data(), sizeof header);
    if (std::memcmp(header.riff, "RIFF", 4) != 0 || std::memcmp(header.data, "data", 4) != 0 || header.format != 1 ||
        header.bits != 16 || header.rate != AudioSamples::Rate || header.channels < 1 || header.channels > 2)
        throw ContentError("expected a plain WAV file of 16 bits at 44100 Hz");
    return header;
}

static std::span<const int16_t> FindValues(const WavHeader& header, std::string_view bytes)
{
    size_t length = std::min(size_t(header.dataSize), bytes.size() - sizeof header) / header.channels / 2;
    return {reinterpret_cast<const int16_t*>(bytes.data() + sizeof header), length * header.channels};
}

// Looks at nothing of what is mapped: most sounds of a game are never played, and each look costs memory and time.
AudioSamples OpenWav(const std::string& path)
{
    char beginning[sizeof(WavHeader)];
    std::ifstream file(path, std::ios::binary);
    file.read(beginning, sizeof beginning);
    WavHeader header = ReadHeader(std::string_view(beginning, size_t(file.gcount())));
    AudioSamples samples;
    samples.channels = header.channels;
    samples.file = MappedFile(path);
    if (samples.file.Bytes().size() < sizeof header)
        throw ContentError("is no sound that can be read");
    samples.inFile = FindValues(header, samples.file.Bytes());
    return samples;
}

} // namespace engine
