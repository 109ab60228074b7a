// Sounds in a tenth of their size, as Ogg Vorbis: decoded in blocks while they are heard.
#pragma once

#include "engine/system/MappedFile.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class OggFile {
public:
    // Frames.
    static constexpr size_t BlockLength = 4096;
    // A comment in the file, which tells after how many frames a loop begins anew. What follows them in the file is
    // heard in place of the first frames, and fades into these.
    static constexpr std::string_view LengthKey = "LENGTH=";

    // Looks at its beginning alone: most sounds of a game are never played. Throws ContentError.
    explicit OggFile(const std::string& path);
    // Reads the same file, but keeps blocks of its own.
    OggFile(const OggFile& other);
    ~OggFile();

    int Channels() const { return m_channels; }
    size_t Length() const { return m_length; }

    // Frames from `index * BlockLength` on. They stay until many others were asked for. The first of all opens the
    // file; a short one stays open until all of it is decoded, a long one until nobody hears it.
    const int16_t* Block(size_t index);
    // To be called when the last voice that played it is over. Long sounds then give back their memory.
    void Rest();

private:
    class Decoder;

    void Decode(size_t index, std::vector<int16_t>& values);

    MappedFile m_file;
    int m_channels = 1;
    size_t m_length = 0;
    std::unique_ptr<Decoder> m_decoder;
    std::vector<std::vector<int16_t>> m_blocks;
    // The indices of those that are there, the oldest first.
    std::deque<size_t> m_decoded;
};

} // namespace engine
