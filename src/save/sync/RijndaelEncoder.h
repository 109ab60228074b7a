// Enciphers whole files: 32 bytes of salt, 32 of an initialisation vector, then the text in blocks of 32. The key comes
// from a password and the salt. It only keeps out the curious: the password is in the program.
#pragma once

#include <array>
#include <string_view>

namespace Orwick::Rimvale::Sync {

// The cipher with a key and blocks of 256 bits each.
class Rijndael256 {
public:
    static constexpr size_t BlockSize = 32;
    using Block = std::array<unsigned char, BlockSize>;

    explicit Rijndael256(const Block& key);
    void Encipher(Block& block) const;
    void Decipher(Block& block) const;

private:
    static constexpr size_t Rounds = 14;

    std::array<Block, Rounds + 1> m_roundKeys;
};

struct RijndaelEncoder {
    static constexpr std::string_view Password = "t7#Kv!9qLw4&";

    // What these return is valid until the next call of either. They throw when the bytes are too many, too few or were
    // written with another password.
    static std::string_view EncodeBytes(std::string_view bytes);
    static std::string_view DecodeBytes(std::string_view input);
};

} // namespace Orwick::Rimvale::Sync
