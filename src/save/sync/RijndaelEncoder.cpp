#include "save/sync/RijndaelEncoder.h"

#include "engine/system/SecureBytes.h"
#include "save/sync/SimpleGrowableBuffer.h"

#include <cstring>
#include <openssl/evp.h>
#include <stdexcept>

namespace Orwick::Rimvale::Sync {

using Block = Rijndael256::Block;
constexpr size_t BlockSize = Rijndael256::BlockSize;

namespace {

using Byte = unsigned char;

constexpr Byte Twice(Byte value) { return Byte((value << 1) ^ (value & 0x80 ? 0x1b : 0)); }

// In the field of 256 elements that the cipher calculates in.
constexpr Byte Product(Byte a, Byte b)
{
    Byte product = 0;
    for (; b; b >>= 1, a = Twice(a))
        product ^= b & 1 ? a : 0;
    return product;
}

struct Boxes {
    std::array<Byte, 256> substitute{};
    std::array<Byte, 256> restore{};
    // Products with 9, 11, 13 and 14.
    std::array<std::array<Byte, 4>, 256> restoringProducts{};
};

constexpr Boxes MakeBoxes()
{
    Boxes boxes;
    // p runs through all elements as powers of 3, q through their inverses.
    Byte p = 1, q = 1;
    do {
        p = Byte(p ^ Twice(p));
        q = Byte(q ^ (q << 1));
        q = Byte(q ^ (q << 2));
        q = Byte(q ^ (q << 4));
        q = Byte(q ^ (q & 0x80 ? 0x09 : 0));
        auto rotated = [&](int bits) { return (q << bits) | (q >> (8 - bits)); };
        boxes.substitute[p] = Byte(q ^ rotated(1) ^ rotated(2) ^ rotated(3) ^ rotated(4) ^ 0x63);
    } while (p != 1);
    boxes.substitute[0] = 0x63;
    for (size_t i = 0; i < 256; i++) {
        boxes.restore[boxes.substitute[i]] = Byte(i);
        boxes.restoringProducts[i] = {Product(Byte(i), 9), Product(Byte(i), 11), Product(Byte(i), 13),
                                      Product(Byte(i), 14)};
    }
    return boxes;
}

constexpr Boxes s_boxes = MakeBoxes();

// A block stands in columns of four bytes. Each row is shifted by this many columns.
constexpr size_t RowShifts[4] = {0, 1, 3, 4};

void Add(Block& block, const Block& other)
{
    for (size_t i = 0; i < BlockSize; i++)
        block[i] ^= other[i];
}

Block KeyFrom(const Byte* salt)
{
    Block key;
    std::string_view password = RijndaelEncoder::Password;
    if (PKCS5_PBKDF2_HMAC_SHA1(password.data(), int(password.size()), salt, BlockSize, 1000, BlockSize, key.data()) !=
        1)
        throw std::runtime_error("no key can be made");
    return key;
}

Byte* BytesFor(size_t count)
{
    static SimpleGrowableBuffer buffer(size_t(100) << 10, size_t(1) << 20);
    auto bytes = buffer.GetBytes(count);
    if (bytes.size() < count)
        throw std::length_error("too many bytes for the encoder");
    return bytes.data();
}

std::string_view AsText(const Byte* bytes, size_t count) { return {reinterpret_cast<const char*>(bytes), count}; }

} // namespace

Rijndael256::Rijndael256(const Block& key)
{
    constexpr size_t words = BlockSize / 4;
    std::array<std::array<Byte, 4>, words*(Rounds + 1)> schedule;
    std::memcpy(schedule.data(), key.data(), BlockSize);
    Byte round = 1;
    for (size_t i = words; i < schedule.size(); i++) {
        auto word = schedule[i - 1];
        if (i % words == 0)
            word = {word[1], word[2], word[3], word[0]};
        if (i % 4 == 0)
            for (Byte& one : word)
                one = s_boxes.substitute[one];
        if (i % words == 0) {
            word[0] ^= round;
            round = Twice(round);
        }
        for (size_t k = 0; k < 4; k++)
            schedule[i][k] = schedule[i - words][k] ^ word[k];
    }
    std::memcpy(m_roundKeys.data(), schedule.data(), sizeof m_roundKeys);
}

void Rijndael256::Encipher(Block& block) const
{
    Add(block, m_roundKeys[0]);
    for (size_t round = 1; round <= Rounds; round++) {
        Block shifted;
        for (size_t i = 0; i < BlockSize; i++)
            shifted[i] = s_boxes.substitute[block[(i + 4 * RowShifts[i % 4]) % BlockSize]];
        block = shifted;
        // The last round mixes no columns.
        for (size_t at = 0; at < BlockSize && round < Rounds; at += 4) {
            const Byte* a = &shifted[at];
            for (size_t i = 0; i < 4; i++)
                block[at + i] = Byte(Twice(a[i] ^ a[(i + 1) % 4]) ^ a[(i + 1) % 4] ^ a[(i + 2) % 4] ^ a[(i + 3) % 4]);
        }
        Add(block, m_roundKeys[round]);
    }
}

void Rijndael256::Decipher(Block& block) const
{
    for (size_t round = Rounds; round > 0; round--) {
        Add(block, m_roundKeys[round]);
        Block mixed = block;
        for (size_t at = 0; at < BlockSize && round < Rounds; at += 4) {
            auto product = [&](size_t i, size_t factor) {
                return s_boxes.restoringProducts[block[at + i % 4]][factor];
            };
            for (size_t i = 0; i < 4; i++)
                mixed[at + i] = product(i, 3) ^ product(i + 1, 1) ^ product(i + 2, 2) ^ product(i + 3, 0);
        }
        for (size_t i = 0; i < BlockSize; i++)
            block[(i + 4 * RowShifts[i % 4]) % BlockSize] = s_boxes.restore[mixed[i]];
    }
    Add(block, m_roundKeys[0]);
}

std::string_view RijndaelEncoder::EncodeBytes(std::string_view bytes)
{
    // Always some padding, which names its own length.
    size_t padding = BlockSize - bytes.size() % BlockSize;
    size_t count = 2 * BlockSize + bytes.size() + padding;
    Byte* output = BytesFor(count);
    engine::SecureBytes(output, 2 * BlockSize);
    Rijndael256 cipher(KeyFrom(output));
    Byte* text = output + 2 * BlockSize;
    std::memcpy(text, bytes.data(), bytes.size());
    std::memset(text + bytes.size(), int(padding), padding);
    Block last;
    std::memcpy(last.data(), output + BlockSize, BlockSize);
    for (Byte* at = text; at < output + count; at += BlockSize) {
        Block block;
        std::memcpy(block.data(), at, BlockSize);
        Add(last, block);
        cipher.Encipher(last);
        std::memcpy(at, last.data(), BlockSize);
    }
    return AsText(output, count);
}

std::string_view RijndaelEncoder::DecodeBytes(std::string_view input)
{
    if (input.size() < 3 * BlockSize || input.size() % BlockSize != 0)
        throw std::runtime_error("this is no enciphered file");
    auto* bytes = reinterpret_cast<const Byte*>(input.data());
    size_t count = input.size() - 2 * BlockSize;
    Byte* output = BytesFor(count);
    Rijndael256 cipher(KeyFrom(bytes));
    for (size_t at = 0; at < count; at += BlockSize) {
        Block block, before;
        std::memcpy(before.data(), bytes + BlockSize + at, BlockSize);
        std::memcpy(block.data(), bytes + 2 * BlockSize + at, BlockSize);
        cipher.Decipher(block);
        Add(block, before);
        std::memcpy(output + at, block.data(), BlockSize);
    }
    Byte padding = output[count - 1];
    if (padding == 0 || padding > BlockSize ||
        !std::all_of(output + count - padding, output + count, [&](Byte one) { return one == padding; }))
        throw std::runtime_error("the password is another one, or the file is damaged");
    return AsText(output, count - padding);
}

} // namespace Orwick::Rimvale::Sync
