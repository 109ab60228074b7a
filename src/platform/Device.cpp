#include "platform/Device.h"

#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/SecureBytes.h"
#include "engine/system/Time.h"

#include <algorithm>
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>

extern char** environ;

namespace platform {

using namespace engine;

std::string Device::AppVersion() { return "1.0.0"; }
int Device::AppVersionCode() { return 100; }
bool Device::IsTelevision() { return false; }

std::string Device::UniqueId()
{
    std::string path = Files::InData("device-id");
    std::string id(Trimmed(Files::Read(path, 100).value_or("")));
    bool isWhole = id.size() == 32 && id.find_first_not_of("0123456789abcdef") == id.npos;
    if (isWhole)
        return id;
    unsigned char bytes[16];
    SecureBytes(bytes, sizeof bytes);
    id.clear();
    for (unsigned char byte : bytes)
        id += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    Files::Write(path, id + "\n");
    return id;
}

std::string Device::Model() { return "Desktop"; }

std::string Device::OperatingSystem()
{
    utsname system;
    return uname(&system) == 0 ? Concat(system.sysname, " ", system.release) : "Linux";
}

std::vector<std::string> Device::NetworkAddresses()
{
    // The usual names of cards come before bridges and tunnels.
    std::vector<std::pair<bool, std::string>> found;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0)
        return {};
    for (ifaddrs* one = interfaces; one; one = one->ifa_next) {
        bool isRunning =
            (one->ifa_flags & IFF_UP) && (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
        if (!isRunning || !one->ifa_addr || one->ifa_addr->sa_family != AF_INET)
            continue;
        char text[INET_ADDRSTRLEN];
        inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(one->ifa_addr)->sin_addr, text, sizeof text);
        std::string_view name = one->ifa_name;
        found.emplace_back(!(name.starts_with("en") || name.starts_with("eth") || name.starts_with("wl")), text);
    }
    freeifaddrs(interfaces);
    std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.first < b.first; });
    std::vector<std::string> addresses;
    for (auto& [isOther, address] : found)
        addresses.push_back(address);
    return addresses;
}

std::string Device::NetworkName() { return {}; }

bool Device::OpenWebAddress(const std::string& address)
{
    if (!address.starts_with("https://") && !address.starts_with("http://"))
        return false;
    // As an argument of its own: no shell ever sees the address.
    std::string program = "xdg-open", copy = address;
    char* arguments[] = {program.data(), copy.data(), nullptr};
    pid_t process;
    return posix_spawnp(&process, program.c_str(), nullptr, nullptr, arguments, environ) == 0;
}

void Analytics::Write(const std::string& event, const std::vector<std::pair<std::string, std::string>>& values)
{
    std::string line = Concat(int64_t(Time::WallClock()), " ", event);
    for (const auto& [key, value] : values)
        line += Concat(" ", key, "=", value);
    std::replace(line.begin(), line.end(), '\n', ' ');
    Files::Append(Files::InData("analytics.log"), line + "\n");
}

} // namespace platform
