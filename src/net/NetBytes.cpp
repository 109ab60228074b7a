#include "net/NetBytes.h"

#include <bit>
#include <stdexcept>

namespace vantrel {

void ByteWriter::Int(int32_t value)
{
    for (int shift = 0; shift < 32; shift += 8)
        Byte(uint8_t(uint32_t(value) >> shift));
}

void ByteWriter::Float(float value) { Int(std::bit_cast<int32_t>(value)); }

void ByteWriter::Text(std::string_view value)
{
    size_t size = value.size();
    for (; size >= 0x80; size >>= 7)
        Byte(uint8_t(size | 0x80));
    Byte(uint8_t(size));
    m_bytes.insert(m_bytes.end(), value.begin(), value.end());
}

void ByteWriter::CompactInt(int32_t value)
{
    if (value >= 0 && value < 255)
        return Byte(uint8_t(value));
    Byte(255);
    Int(value);
}

const uint8_t* ByteReader::Take(size_t count)
{
    if (count > m_left)
        throw std::runtime_error("the bytes end too early");
    m_left -= count;
    return std::exchange(m_next, m_next + count);
}

int32_t ByteReader::Int()
{
    const uint8_t* bytes = Take(4);
    uint32_t value = 0;
    for (int i = 3; i >= 0; i--)
        value = value << 8 | bytes[i];
    return int32_t(value);
}

float ByteReader::Float() { return std::bit_cast<float>(Int()); }

std::string ByteReader::Text()
{
    size_t size = 0;
    // What doesn't fit four groups is longer than any packet.
    for (int shift = 0;; shift += 7) {
        uint8_t group = Byte();
        size |= size_t(group & 0x7f) << shift;
        if (!(group & 0x80))
            break;
        if (shift >= 21)
            throw std::runtime_error("a text is too long");
    }
    auto* letters = reinterpret_cast<const char*>(Take(size));
    return {letters, size};
}

int32_t ByteReader::CompactInt()
{
    uint8_t first = Byte();
    return first == 255 ? Int() : first;
}

size_t ByteReader::Count()
{
    int32_t count = CompactInt();
    if (count < 0 || size_t(count) > m_left)
        throw std::runtime_error("a list is longer than what holds it");
    return size_t(count);
}

NetBytes ByteReader::Raw(size_t count)
{
    const uint8_t* bytes = Take(count);
    return {bytes, bytes + count};
}

} // namespace vantrel
