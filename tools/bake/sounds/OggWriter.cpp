#include "tools/bake/sounds/OggWriter.h"

#include "engine/sound/AudioClip.h"
#include "engine/sound/OggFile.h"
#include "engine/system/Text.h"

#include <vorbis/vorbisenc.h>

namespace engine {

// What is decoded twice differs by a hair, and from a loop's end to its beginning that would be a step. So the end goes
// on into the beginning, and there one fades into the other.
static constexpr size_t Overlap = 441;

// Some 150 kbit a second for music.
static constexpr float Quality = 0.5f;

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
    vorbis_comment_add(&comment, Concat(OggFile::LengthKey, length).c_str());
    vorbis_analysis_init(&encoder, &info);
    vorbis_block_init(&encoder, &block);
    ogg_stream_init(&stream, 0);

    ogg_packet heads[3];
    vorbis_analysis_headerout(&encoder, &comment, &heads[0], &heads[1], &heads[2]);
    for (ogg_packet& head : heads)
        ogg_stream_packetin(&stream, &head);
    while (ogg_stream_flush(&stream, &page))
        write();

    // A last block without samples tells the encoder that this was all.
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
