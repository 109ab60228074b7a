#include "engine/sound/OggFile.h"

#include "engine/content/Node.h"
#include "engine/sound/AudioClip.h"
#include "engine/system/Text.h"

#include <cstring>
#include <fstream>
#include <vorbis/vorbisenc.h>
#include <vorbis/vorbisfile.h>

namespace engine {

namespace {

// A comment in the file. What follows after so many frames is the beginning once more.
constexpr std::string_view LengthKey = "LENGTH=";

// What is decoded twice differs by a hair, and from a loop's end to its beginning that would be a step. So the end goes
// on into the beginning, and there one fades into the other.
constexpr size_t Overlap = 441;

// Blocks. What takes up to 24 seconds is decoded once; of music there is only what some voices hear at the moment.
constexpr size_t LongestWhole = 256;

// Some 150 kbit a second for music.
constexpr float Quality = 0.5f;

} // namespace

class OggFile::Decoder {
public:
    explicit Decoder(std::string_view bytes) : m_left(bytes), m_bytes(bytes)
    {
        auto read = [](void* to, size_t size, size_t count, void* decoder) {
            std::string_view& left = static_cast<Decoder*>(decoder)->m_left;
            size_t length = std::min(size * count, left.size());
            // Of an empty file there is nothing to copy from.
            if (length > 0)
                std::memcpy(to, left.data(), length);
            left.remove_prefix(length);
            return length / size;
        };
        auto seek = [](void* decoder, ogg_int64_t offset, int from) {
            auto& self = *static_cast<Decoder*>(decoder);
            size_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? self.Place() : self.m_bytes.size();
            self.m_left = self.m_bytes.substr(std::min(start + size_t(offset), self.m_bytes.size()));
            return 0;
        };
        auto tell = [](void* decoder) { return long(static_cast<Decoder*>(decoder)->Place()); };
        m_isSound = ov_open_callbacks(this, &m_file, nullptr, 0, {read, seek, nullptr, tell}) == 0;
    }
    ~Decoder() { ov_clear(&m_file); }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    // Null when it isn't one.
    const vorbis_info* Info() { return m_isSound ? ov_info(&m_file, -1) : nullptr; }
    size_t Length() { return size_t(std::max(ov_pcm_total(&m_file, -1), ogg_int64_t(0))); }

    // What can't be read stays as it is.
    void Read(size_t first, std::span<int16_t> values)
    {
        auto place = ogg_int64_t(first);
        if (!m_isSound || (ov_pcm_tell(&m_file) != place && ov_pcm_seek(&m_file, place) != 0))
            return;
        auto* bytes = reinterpret_cast<char*>(values.data());
        size_t left = values.size_bytes();
        int section;
        for (long read; left > 0 && (read = ov_read(&m_file, bytes, int(left), 0, 2, 1, &section)) > 0;) {
            bytes += read;
            left -= size_t(read);
        }
    }

private:
    size_t Place() const { return m_bytes.size() - m_left.size(); }

    std::string_view m_left, m_bytes;
    OggVorbis_File m_file;
    bool m_isSound = false;
};

OggFile::OggFile(const std::string& path) : m_file(path)
{
    char head[512];
    std::ifstream file(path, std::ios::binary);
    file.read(head, sizeof head);
    std::string_view beginning(head, size_t(file.gcount()));
    constexpr size_t channels = 39;
    size_t length = beginning.find(LengthKey);
    if (beginning.starts_with("OggS") && length != beginning.npos) {
        m_channels = beginning[channels];
        m_length = std::strtoul(beginning.data() + length + LengthKey.size(), nullptr, 10);
    } else {
        Decoder decoder(m_file.Bytes());
        const vorbis_info* info = decoder.Info();
        if (!info || info->rate != AudioSamples::Rate)
            throw ContentError("expected a sound at 44100 Hz");
        m_channels = info->channels;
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
    if (m_blocks[index].empty()) {
        if (m_blocks.size() > LongestWhole && m_decoded.size() == mostOfLong) {
            m_blocks[m_decoded.front()] = {};
            m_decoded.pop_front();
        }
        m_blocks[index] = Decode(index);
        m_decoded.push_back(index);
    }
    return m_blocks[index].data();
}

std::vector<int16_t> OggFile::Decode(size_t index)
{
    if (!m_decoder)
        m_decoder = std::make_unique<Decoder>(m_file.Bytes());
    auto channels = size_t(m_channels);
    std::vector<int16_t> values(BlockLength * channels);
    m_decoder->Read(index * BlockLength, values);
    if (index > 0 || m_decoder->Length() <= m_length)
        return values;
    std::vector<int16_t> after(std::min(m_decoder->Length() - m_length, BlockLength) * channels);
    m_decoder->Read(m_length, after);
    for (size_t i = 0; i < after.size(); i++)
        values[i] = int16_t(std::lerp(float(after[i]), float(values[i]), float(i) / float(after.size())));
    return values;
}

void OggFile::Rest()
{
    m_decoder.reset();
    if (m_blocks.size() <= LongestWhole)
        return;
    m_blocks.clear();
    m_decoded.clear();
}

// Sounds that were baked before are kept until something in tools/bake/sounds changes, too.
std::string WriteOgg(const AudioSamples& samples, bool loops)
{
    std::vector<int16_t> values = samples.Values();
    size_t length = samples.Length(), channels = size_t(samples.channels);
    size_t overlap = loops ? std::min(Overlap, length) : 0;
    values.insert(values.end(), values.begin(), values.begin() + ptrdiff_t(overlap * channels));

    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state encoder;
    vorbis_block block;
    ogg_stream_state stream;
    ogg_packet packet;
    ogg_page page;
    std::string bytes;
    auto write = [&] {
        bytes.append(reinterpret_cast<const char*>(page.header), size_t(page.header_len));
        bytes.append(reinterpret_cast<const char*>(page.body), size_t(page.body_len));
    };

    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, samples.channels, AudioSamples::Rate, Quality);
    vorbis_comment_init(&comment);
    vorbis_comment_add(&comment, Concat(LengthKey, length).c_str());
    vorbis_analysis_init(&encoder, &info);
    vorbis_block_init(&encoder, &block);
    ogg_stream_init(&stream, 0);

    ogg_packet heads[3];
    vorbis_analysis_headerout(&encoder, &comment, &heads[0], &heads[1], &heads[2]);
    for (ogg_packet& head : heads)
        ogg_stream_packetin(&stream, &head);
    while (ogg_stream_flush(&stream, &page))
        write();

    // Nothing left is the sign of the end.
    size_t end = length + overlap;
    for (size_t first = 0, count = 1; count > 0; first += count) {
        count = std::min(size_t(4096), end - first);
        float** in = vorbis_analysis_buffer(&encoder, int(count));
        for (size_t i = 0; i < count * channels; i++)
            in[i % channels][i / channels] = float(values[first * channels + i]) / 32768;
        vorbis_analysis_wrote(&encoder, int(count));
        while (vorbis_analysis_blockout(&encoder, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            while (vorbis_bitrate_flushpacket(&encoder, &packet)) {
                ogg_stream_packetin(&stream, &packet);
                while (ogg_stream_pageout(&stream, &page))
                    write();
            }
        }
    }

    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return bytes;
}

} // namespace engine
