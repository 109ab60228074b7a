// Addresses of this device, and the short codes by which friends tell each other where a match is.
#pragma once

#include "net/NetBytes.h"

#include <optional>

namespace vantrel {

// What adverts begin with, so that nobody else's are taken for ours.
constexpr int32_t DiscoveryMagic = 0x1337BEEF;

enum PacketId : uint8_t {
    // By the line, both ways.
    PacketFromClient = 250,
    PacketFromHost = 251,
    // To the whole network.
    PacketAdvert = 240,
    PacketHostGone = 241,
};

struct NetUtilsTNet {
    struct AddressInfo {
        // Four numbers with dots.
        std::string address;
    };

    // The last two numbers of an address as one. Empty for anything else than an address.
    static std::string GenerateGameCode(const std::string& address);
    // The first two numbers are this device's own. With several networks there is an address in each, with blanks
    // between them.
    static std::optional<std::string> LookupGameCode(const std::string& gameCode);
    // Read anew, the likeliest first.
    static const std::vector<AddressInfo>& LocalAddresses();
    static std::optional<std::string> DefaultLocalAddress();
};

} // namespace vantrel
