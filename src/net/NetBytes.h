// Values as bytes, low ones first. Whatever is read comes from strangers: each length is held against what is there.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace vantrel {

using NetBytes = std::vector<uint8_t>;

class ByteWriter {
public:
    void Byte(uint8_t value) { m_bytes.push_back(value); }
    void Bool(bool value) { Byte(value ? 1 : 0); }
    void Int(int32_t value);
    void Float(float value);
    // Its length in groups of seven bits, then UTF-8.
    void Text(std::string_view value);
    // One byte up to 254; else 255 and four more.
    void CompactInt(int32_t value);
    void Raw(const NetBytes& bytes) { m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end()); }

    const NetBytes& Bytes() const { return m_bytes; }
    NetBytes Take() { return std::move(m_bytes); }

private:
    NetBytes m_bytes;
};

// Throws std::runtime_error where the bytes end before the value does.
class ByteReader {
public:
    explicit ByteReader(const NetBytes& bytes) : ByteReader(bytes.data(), bytes.size()) {}
    ByteReader(const uint8_t* bytes, size_t count) : m_next(bytes), m_left(count) {}

    uint8_t Byte() { return *Take(1); }
    bool Bool() { return Byte() != 0; }
    int32_t Int();
    float Float();
    std::string Text();
    int32_t CompactInt();
    // How many items a list has. Throws where fewer bytes than that are left, as each item has one at least.
    size_t Count();
    NetBytes Raw(size_t count);

    size_t Left() const { return m_left; }

private:
    const uint8_t* Take(size_t count);

    const uint8_t* m_next;
    size_t m_left;
};

} // namespace vantrel
