#include "net/NetUtilsTNet.h"

#include "core/AppInfo.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/PerGame.h"
#include "engine/system/Text.h"
#include "platform/Sockets.h"

#include <algorithm>
#include <cstdio>

namespace vantrel {

using platform::Address;

static PerGame<std::vector<NetUtilsTNet::AddressInfo>> s_localAddresses;

std::string NetUtilsTNet::GenerateGameCode(const std::string& address)
{
    if (auto parsed = Address::Parse(address))
        return Concat(parsed->number & 0xffff);
    Log::Warning("Cannot generate game code from non-IPv4 address");
    return {};
}

std::optional<std::string> NetUtilsTNet::LookupGameCode(const std::string& gameCode)
{
    // A copy: each call of LocalAddresses fills the same list anew.
    std::vector<AddressInfo> locals = LocalAddresses();
    if (locals.empty()) {
        Log::Warning("No local address; cannot lookup game code");
        return {};
    }
    auto number = ParseInteger(gameCode);
    if (!number || *number != int(*number)) {
        Log::Warning("Could not parse integer from game code: ", gameCode);
        return {};
    }
    if (*number > 0xffff) {
        char digits[9];
        std::snprintf(digits, sizeof digits, "%08X", unsigned(*number));
        Log::Warning("Game code 0x", digits, " is out of expected range");
    }
    std::string found;
    for (const auto& [local] : locals) {
        std::string address =
            Address{(Address::Parse(local)->number & 0xffff0000) | (uint32_t(*number) & 0xffff)}.Text();
        if (!Contains(Split(found, ' '), address))
            found += (found.empty() ? "" : " ") + address;
    }
    return found;
}

const std::vector<NetUtilsTNet::AddressInfo>& NetUtilsTNet::LocalAddresses()
{
    std::vector<AddressInfo>& addresses = *s_localAddresses;
    addresses.clear();
    std::string lines = WiFiUtils::GetWifiIPs();
    for (std::string_view line : Split(lines, '\n')) {
        if (line.empty())
            continue;
        if (Address::Parse(std::string(line)))
            addresses.push_back({std::string(line)});
        else
            Log::Warning("Failed to parse wifi IP [", line, "]");
    }
    return addresses;
}

std::optional<std::string> NetUtilsTNet::DefaultLocalAddress()
{
    const std::vector<AddressInfo>& addresses = LocalAddresses();
    return addresses.empty() ? std::nullopt : std::optional(addresses[0].address);
}

} // namespace vantrel
