#include "engine/sound/OggFile.h"

#include "engine/content/Node.h"
#include "engine/sound/AudioClip.h"
#include "engine/system/Text.h"

#include <cstring>
#include <fstream>
#include <map>
#include <mutex>
#include <vorbis/codec.h>

namespace engine {

namespace {

// Blocks. What takes up to 24 seconds is decoded once.
constexpr size_t LongestKept = 256;
// Values. The noise of a chaser fits, and stays while it is heard; of music there is only what some voices hear at the
// moment.
constexpr size_t LongestWhole = 4'000'000;

// To make the tables takes longer than to decode a short sound, so that all whose heads are the same share them.
class Tables {
public:
    using Heads = std::array<std::string, 3>;

    explicit Tables(const Heads& heads)
    {
        vorbis_info_init(&m_info);
        vorbis_comment comment;
        vorbis_comment_init(&comment);
        m_areSound = true;
        for (size_t i = 0; i < heads.size(); i++) {
            ogg_packet packet{};
            packet.packet = reinterpret_cast<unsigned char*>(const_cast<char*>(heads[i].data()));
            packet.bytes = long(heads[i].size());
            packet.b_o_s = i == 0;
            packet.packetno = ogg_int64_t(i);
            m_areSound = m_areSound && vorbis_synthesis_headerin(&m_info, &comment, &packet) == 0;
        }
        vorbis_comment_clear(&comment);
        // The first to use them makes them: from now on threads only read them.
        vorbis_dsp_state first;
        m_areSound = m_areSound && vorbis_synthesis_init(&first, &m_info) == 0;
        if (m_areSound)
            vorbis_dsp_clear(&first);
    }
    ~Tables() { vorbis_info_clear(&m_info); }
    Tables(const Tables&) = delete;
    Tables& operator=(const Tables&) = delete;

    // Null when they are no sound's.
    static vorbis_info* Find(const Heads& heads)
    {
        static std::mutex s_mutex;
        static std::map<std::string, Tables> s_tables;
        std::lock_guard lock(s_mutex);
        // The second head holds comments alone.
        Tables& tables = s_tables.try_emplace(heads[0] + heads[2], heads).first->second;
        return tables.m_areSound ? &tables.m_info : nullptr;
    }

private:
    vorbis_info m_info;
    bool m_areSound;
};

} // namespace

class OggFile::Decoder {
public:
    explicit Decoder(std::string_view bytes) : m_bytes(bytes)
    {
        ogg_stream_init(&m_stream, 0);
        Tables::Heads heads;
        for (std::string& head : heads)
            if (ogg_packet packet; ReadPacket(packet))
                head.assign(reinterpret_cast<const char*>(packet.packet), size_t(packet.bytes));
        m_start = m_place;
        m_info = Tables::Find(heads);
        if (!m_info)
            return;
        vorbis_synthesis_init(&m_state, m_info);
        vorbis_block_init(&m_state, &m_block);
    }
    ~Decoder()
    {
        if (m_info) {
            vorbis_block_clear(&m_block);
            vorbis_dsp_clear(&m_state);
        }
        ogg_stream_clear(&m_stream);
    }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    // Null when it isn't one.
    const vorbis_info* Info() const { return m_info; }

    // As the last page says.
    size_t Length() const
    {
        ogg_page page;
        size_t last = m_bytes.rfind(PageMark);
        bool isWhole = last != m_bytes.npos && FindPage(last, page);
        return isWhole ? size_t(std::max(ogg_page_granulepos(&page), ogg_int64_t(0))) : 0;
    }

    // What can't be read stays as it is.
    void Read(size_t first, std::span<int16_t> values)
    {
        if (!m_info)
            return;
        auto wanted = ogg_int64_t(first);
        if (m_frame != wanted)
            Seek(wanted);
        for (auto channels = size_t(m_info->channels); values.size() >= channels;) {
            float** ears;
            int count = vorbis_synthesis_pcmout(&m_state, &ears);
            // Until a page has ended nobody knows where after a leap.
            if (m_state.granulepos >= 0)
                m_frame = m_state.granulepos - count;
            if (count == 0) {
                if (!DecodePacket())
                    return;
                continue;
            }
            if (m_frame == Unknown || m_frame < wanted) {
                count = m_frame == Unknown ? count : int(std::min(ogg_int64_t(count), wanted - m_frame));
            } else {
                count = int(std::min(size_t(count), values.size() / channels));
                for (size_t ear = 0; ear < channels; ear++)
                    for (size_t i = 0; i < size_t(count); i++)
                        values[i * channels + ear] = Rounded(ears[ear][i]);
                values = values.subspan(size_t(count) * channels);
                wanted += count;
            }
            vorbis_synthesis_read(&m_state, count);
            if (m_frame != Unknown)
                m_frame += count;
        }
    }

private:
    static constexpr std::string_view PageMark = "OggS";
    static constexpr ogg_int64_t Unknown = -1;

    static int16_t Rounded(float value)
    {
        return int16_t(int(std::clamp(value * 32768 + 32768.5f, 0.0f, 65535.0f)) - 32768);
    }

    // False where no whole page begins.
    bool FindPage(size_t place, ogg_page& page) const
    {
        constexpr size_t fixed = 27;
        std::string_view left = m_bytes.substr(place);
        if (!left.starts_with(PageMark) || left.size() < fixed)
            return false;
        size_t head = fixed + uint8_t(left[fixed - 1]), body = 0;
        for (char part : left.substr(fixed, head - fixed))
            body += uint8_t(part);
        if (left.size() < head + body)
            return false;
        auto* bytes = reinterpret_cast<unsigned char*>(const_cast<char*>(left.data()));
        page = {bytes, long(head), bytes + head, long(body)};
        return true;
    }

    bool ReadPacket(ogg_packet& packet)
    {
        for (int found; (found = ogg_stream_packetout(&m_stream, &packet)) != 1;) {
            // Something is missing before the next one.
            if (found < 0)
                continue;
            ogg_page page;
            if (!FindPage(m_place, page))
                return false;
            m_place += size_t(page.header_len + page.body_len);
            if (ogg_page_bos(&page))
                ogg_stream_reset_serialno(&m_stream, ogg_page_serialno(&page));
            ogg_stream_pagein(&m_stream, &page);
        }
        return true;
    }

    bool DecodePacket()
    {
        ogg_packet packet;
        if (!ReadPacket(packet))
            return false;
        if (vorbis_synthesis(&m_block, &packet) == 0)
            vorbis_synthesis_blockin(&m_state, &m_block);
        return true;
    }

    // To the last page that ends before it: what follows is whole.
    void Seek(ogg_int64_t frame)
    {
        m_place = m_start;
        m_frame = 0;
        ogg_page page;
        for (size_t place = m_start; FindPage(place, page); place += size_t(page.header_len + page.body_len)) {
            ogg_int64_t end = ogg_page_granulepos(&page);
            if (end > frame)
                break;
            if (end == Unknown)
                continue;
            m_place = place;
            m_frame = Unknown;
        }
        ogg_stream_reset(&m_stream);
        vorbis_synthesis_restart(&m_state);
    }

    std::string_view m_bytes;
    // Of the next page, and of the first behind the heads.
    size_t m_place = 0, m_start = 0;
    ogg_stream_state m_stream;
    vorbis_info* m_info = nullptr;
    vorbis_dsp_state m_state;
    vorbis_block m_block;
    // What comes next.
    ogg_int64_t m_frame = 0;
};

OggFile::OggFile(const std::string& path) : m_file(path)
{
    // With an end for the number that is read from it.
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
    values.assign(BlockLength * channels, 0);
    m_decoder->Read(index * BlockLength, values);
    if (index > 0 || m_decoder->Length() <= m_length)
        return;
    // A loop's end goes on here, and fades into what was its beginning.
    std::vector<int16_t> after(std::min(m_decoder->Length() - m_length, BlockLength) * channels);
    m_decoder->Read(m_length, after);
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
