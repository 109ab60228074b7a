// Packing and unpacking of bytes.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace vantrel {

struct CompressionUtils {
    static constexpr size_t MostText = size_t(64) << 20;

    // One gzip member. More than `most` bytes of it are an exception.
    static std::string Compress(std::string_view data, size_t most, bool fast);
    // The same, then zero bytes up to a power of two, 256 at least.
    static std::string CompressBinaryGzip(std::string_view data);
    // Without its byte-order mark. Whatever follows the first gzip member is ignored. Nothing for damaged bytes and for
    // a text of more than `most` bytes, however little the packed form looks.
    static std::optional<std::string> DecompressTextGzip(std::string_view compressedData, size_t most = MostText);
};

} // namespace vantrel
