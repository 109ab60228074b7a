// Sounds in a tenth of their size, as Ogg Vorbis: decoded in blocks while they are heard.
#pragma once

#include "engine/system/MappedFile.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct AudioSamples;

class OggFile {
public:
    // Frames.
    static constexpr size_t BlockLength = 4096;

    // Looks at its beginning alone: most sounds of a game are never played. Throws ContentError.
    explicit OggFile(const std::string& path);
    // Decodes for itself.
    OggFile(const OggFile& other);
    ~OggFile();

    int Channels() const { return m_channels; }
    size_t Length() const { return m_length; }
    const MappedFile& File() const { return m_file; }

    // Frames from `index * BlockLength` on. They stay until many others were asked for.
    const int16_t* Block(size_t index);
    // Nobody hears it now.
    void Rest();

private:
    class Decoder;

    std::vector<int16_t> Decode(size_t index);

    MappedFile m_file;
    int m_channels = 1;
    size_t m_length = 0;
    std::unique_ptr<Decoder> m_decoder;
    std::vector<std::vector<int16_t>> m_blocks;
    // The indices of those that are there, the oldest first.
    std::deque<size_t> m_decoded;
};

// A loop goes on from its end to its beginning without a step.
std::string WriteOgg(const AudioSamples& samples, bool loops);

} // namespace engine
