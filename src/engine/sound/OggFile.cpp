#include "engine/sound/OggFile.h"

#include "engine/content/Node.h"
#include "engine/sound/AudioClip.h"
#include "engine/system/Text.h"

#include <fstream>

// Needs two thirds of the time that libvorbis does, for the same samples. It is compiled here, where the compiler may
// take several values at a time.
#define STB_VORBIS_NO_STDIO
#define STB_VORBIS_NO_PUSHDATA_API
#define STB_VORBIS_MAX_CHANNELS 2
#pragma GCC push_options
#pragma GCC optimize("O3", "no-trapping-math")
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb_vorbis.h>
#pragma GCC diagnostic pop
#pragma GCC pop_options

namespace engine {

namespace {

// Blocks. What takes up to 24 seconds is decoded once.
constexpr size_t LongestKept = 256;
// Values, which are 45 seconds in stereo. Up to here a sound stays decoded as a whole while it is heard. Of longer
// ones, as music, only the last few blocks stay.
constexpr size_t LongestWhole = 4'000'000;

} // namespace

class OggFile::Decoder {
public:
    explicit Decoder(std::string_view bytes)
        : m_stream(stb_vorbis_open_memory(reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()),
                                          nullptr, nullptr))
    {}
    ~Decoder() { stb_vorbis_close(m_stream); }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    bool IsSound() const { return m_stream && Info().sample_rate == AudioSamples::Rate; }
    int Channels() const { return Info().channels; }
    size_t Length() const { return m_stream ? stb_vorbis_stream_length_in_samples(m_stream) : 0; }

    // What can't be read is silent.
    void Read(size_t first, size_t channels, std::span<int16_t> values)
    {
        size_t count = 0;
        if (m_stream && (m_next == first || stb_vorbis_seek(m_stream, unsigned(first)))) {
            std::array<std::array<float, BlockLength>, 2> ears;
            float* heard[] = {ears[0].data(), ears[1].data()};
            count = size_t(stb_vorbis_get_samples_float(m_stream, int(channels), heard, int(values.size() / channels)));
            (channels == 2 ? Join<2> : Join<1>)(heard[0], heard[channels - 1], count, values.data());
            m_next = first + count;
        }
        std::ranges::fill(values.subspan(count * channels), 0);
    }

private:
    template <size_t Channels>
    [[gnu::optimize("tree-vectorize", "vect-cost-model=dynamic")]] static void
    Join(const float* __restrict left, const float* __restrict right, size_t count, int16_t* __restrict out)
    {
        auto rounded = [](float value) {
            return int16_t(int(std::min(std::max(value * 32768 + 32768.5f, 0.0f), 65535.0f)) - 32768);
        };
        for (size_t i = 0; i < count; i++) {
            out[i * Channels] = rounded(left[i]);
            if (Channels == 2)
                out[i * Channels + 1] = rounded(right[i]);
        }
    }

    stb_vorbis_info Info() const { return stb_vorbis_get_info(m_stream); }

    stb_vorbis* m_stream;
    size_t m_next = 0;
};

OggFile::OggFile(const std::string& path) : m_file(path)
{
    // The last byte stays 0, so that strtoul ends there.
    char head[512]{};
    std::ifstream file(path, std::ios::binary);
    file.read(head, sizeof head - 1);
    std::string_view beginning(head, size_t(file.gcount()));
    constexpr size_t channels = 39;
    size_t length = beginning.find(LengthKey);
    if (beginning.starts_with("OggS") && length != beginning.npos) {
        m_channels = beginning[channels];
        m_length = std::strtoul(beginning.data() + length + LengthKey.size(), nullptr, 10);
    } else {
        Decoder decoder(m_file.Bytes());
        if (!decoder.IsSound())
            throw ContentError("expected a sound at 44100 Hz");
        m_channels = decoder.Channels();
        m_length = decoder.Length();
    }
    if (m_channels < 1 || m_channels > 2)
        throw ContentError("expected one or two channels");
}

OggFile::OggFile(const OggFile& other) : m_file(other.m_file), m_channels(other.m_channels), m_length(other.m_length) {}
OggFile::~OggFile() = default;

const int16_t* OggFile::Block(size_t index)
{
    constexpr size_t mostOfLong = 8;
    m_blocks.resize((m_length + BlockLength - 1) / BlockLength);
    std::vector<int16_t>& block = m_blocks[index];
    if (block.empty()) {
        if (m_length * size_t(m_channels) > LongestWhole && m_decoded.size() == mostOfLong) {
            // The oldest makes room. New memory for each would take half as long as decoding it.
            block.swap(m_blocks[m_decoded.front()]);
            m_decoded.pop_front();
        }
        Decode(index, block);
        m_decoded.push_back(index);
        if (m_decoded.size() == m_blocks.size())
            m_decoder.reset();
    }
    return block.data();
}

void OggFile::Decode(size_t index, std::vector<int16_t>& values)
{
    if (!m_decoder) {
        m_file.ReadAhead();
        m_decoder = std::make_unique<Decoder>(m_file.Bytes());
    }
    auto channels = size_t(m_channels);
    values.resize(BlockLength * channels);
    m_decoder->Read(index * BlockLength, channels, values);
    if (index > 0 || m_decoder->Length() <= m_length)
        return;
    // The file goes on behind the end of a loop. That part is heard first, and fades into the beginning, so that there
    // is no seam.
    std::vector<int16_t> after(std::min(m_decoder->Length() - m_length, BlockLength) * channels);
    m_decoder->Read(m_length, channels, after);
    for (size_t i = 0; i < after.size(); i++)
        values[i] = int16_t(std::lerp(float(after[i]), float(values[i]), float(i) / float(after.size())));
}

void OggFile::Rest()
{
    if (m_blocks.size() <= LongestKept)
        return;
    m_decoder.reset();
    m_blocks.clear();
    m_decoded.clear();
}

} // namespace engine
