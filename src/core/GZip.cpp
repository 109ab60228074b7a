#include "core/GZip.h"

#include "core/DataUtils.h"

#include <algorithm>
#include <bit>
#include <stdexcept>
#include <zlib.h>

namespace vantrel {

// Windows of 32 kB, with a gzip header and trailer.
constexpr int GzipWindow = 15 + 16;
constexpr size_t SmallestBuffer = 256;
constexpr size_t Step = size_t(64) << 10;

static Bytef* ToInput(std::string_view data) { return reinterpret_cast<Bytef*>(const_cast<char*>(data.data())); }

std::string CompressionUtils::Compress(std::string_view data, size_t most, bool fast)
{
    z_stream stream{};
    int level = fast ? Z_BEST_SPEED : Z_DEFAULT_COMPRESSION;
    if (deflateInit2(&stream, level, Z_DEFLATED, GzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::runtime_error("no memory for packing");
    std::string packed(std::min(size_t(deflateBound(&stream, uLong(data.size()))), most), '\0');
    stream.next_in = ToInput(data);
    stream.avail_in = uInt(data.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    int result = deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    if (result != Z_STREAM_END)
        throw std::length_error("it has become too long");
    return packed;
}

std::string CompressionUtils::CompressBinaryGzip(std::string_view data)
{
    std::string packed = Compress(data, std::string::npos, false);
    packed.resize(std::max(std::bit_ceil(packed.size()), SmallestBuffer));
    return packed;
}

std::optional<std::string> CompressionUtils::DecompressTextGzip(std::string_view compressedData, size_t most)
{
    z_stream stream{};
    if (inflateInit2(&stream, GzipWindow) != Z_OK)
        throw std::runtime_error("no memory for unpacking");
    stream.next_in = ToInput(compressedData);
    stream.avail_in = uInt(compressedData.size());
    std::string text;
    int result = Z_OK;
    while (result == Z_OK && text.size() <= most) {
        size_t filled = text.size();
        text.resize(filled + Step);
        stream.next_out = reinterpret_cast<Bytef*>(text.data() + filled);
        stream.avail_out = uInt(Step);
        result = inflate(&stream, Z_NO_FLUSH);
        text.resize(text.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    if (result != Z_STREAM_END || text.size() > most)
        return {};
    // Only a text that begins with a byte-order mark has to be converted.
    return text.empty() || text[0] >= 0 ? text : StringUtils::FromBytes(text);
}

} // namespace vantrel
