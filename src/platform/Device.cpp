#include "platform/Device.h"

#include "engine/object/App.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/PerGame.h"
#include "engine/system/SecureBytes.h"
#include "engine/system/Time.h"
#include "platform/Programs.h"

#include <SDL_video.h>
#include <algorithm>
#include <arpa/inet.h>
#include <cctype>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/utsname.h>
#include <unistd.h>
// Needs types from the headers above.
#include <linux/wireless.h>

namespace platform {

using namespace engine;

static Option<bool> s_television{"--television", "play as on a television: by controller"};
static Option<std::string> s_networkAddress{"--network-address", "ADDRESS",
                                            "use this one of the computer's addresses for matches"};

std::string Device::AppVersion() { return "1.0.0"; }
int Device::AppVersionCode() { return 100; }
bool Device::IsTelevision() { return s_television.IsGiven(); }

std::string Device::KeptId(const std::string& path)
{
    auto kept = Files::Read(path, 100);
    std::string id(Trimmed(kept.value_or("")));
    if (id.size() == 32 && std::all_of(id.begin(), id.end(), [](unsigned char c) { return std::isxdigit(c); }))
        return id;
    id = SecureHex(32);
    // An id that is there and can't be read just now isn't replaced.
    if (kept || !Files::Exists(path))
        Files::Write(path, id + "\n");
    return id;
}

// Where the data lies: on which computer, and in which folder there.
static std::string DataPlace()
{
    std::error_code error;
    std::string folder = std::filesystem::canonical(Files::DataFolder(), error).string();
    return Concat(std::hash<std::string>()(folder + Files::Read("/etc/machine-id", 100).value_or("")), "\n");
}

std::string Device::UniqueId()
{
    // Remembered, so that it stays the same while the game runs even where it can't be written down.
    static PerGame<std::string> id;
    if (!id->empty())
        return *id;
    std::string path = Files::InData("device-id"), placePath = Files::InData("device-place"), place = DataPlace();
    auto known = Files::Read(placePath, 100);
    // The data was copied from elsewhere, where somebody may play on. It needs another id: of one device only the
    // higher earnings count.
    if (known && *known != place)
        Files::Remove(path);
    if (known != place)
        Files::Write(placePath, place);
    *id = KeptId(path);
    return *id;
}

std::string Device::Model() { return "Desktop"; }

std::string Device::OperatingSystem()
{
    utsname system;
    return uname(&system) == 0 ? Concat(system.sysname, " ", system.release) : "Linux";
}

static std::string NetworkFolder(const std::string& name) { return "/sys/class/net/" + name; }
static bool IsBridge(const std::string& name) { return Files::Exists(NetworkFolder(name) + "/bridge/bridge_id"); }

// Whether it is a card for cable or radio: by its usual name, or because there is a thing behind it that one could
// touch. A bridge that has a card inside counts as one.
static bool IsNetworkCard(const std::string& name)
{
    if (IsBridge(name)) {
        std::error_code error;
        for (const auto& port : std::filesystem::directory_iterator(NetworkFolder(name) + "/brif", error))
            if (IsNetworkCard(port.path().filename()))
                return true;
        return false;
    }
    return name.starts_with("en") || name.starts_with("eth") || name.starts_with("wl") ||
           (!name.starts_with("ww") && Files::Exists(NetworkFolder(name) + "/device"));
}

std::vector<std::string> Device::NetworkAddresses()
{
    if (s_networkAddress.IsGiven())
        return {s_networkAddress.Get()};
    // Tunnels count only where there is no card, and bridges, which mostly lead to machines inside this one, only where
    // there isn't even that.
    enum Kind { Card, Other, Bridge };
    std::vector<std::pair<Kind, std::string>> found;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0)
        return {};
    for (ifaddrs* one = interfaces; one; one = one->ifa_next) {
        if (!(one->ifa_flags & IFF_UP) || !(one->ifa_flags & IFF_RUNNING) || one->ifa_flags & IFF_LOOPBACK ||
            !one->ifa_addr || one->ifa_addr->sa_family != AF_INET)
            continue;
        char text[INET_ADDRSTRLEN];
        inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(one->ifa_addr)->sin_addr, text, sizeof text);
        std::string name = one->ifa_name;
        found.emplace_back(IsNetworkCard(name) ? Card : IsBridge(name) ? Bridge : Other, text);
    }
    freeifaddrs(interfaces);
    // Of several cards the one with a home network's address is the likeliest.
    std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) {
        return std::pair(a.first, !a.second.starts_with("192.")) < std::pair(b.first, !b.second.starts_with("192."));
    });
    std::vector<std::string> addresses;
    for (auto& [kind, address] : found)
        if (kind == found[0].first)
            addresses.push_back(address);
    return addresses;
}

void Device::UseNetworkAddress(const std::string& address) { s_networkAddress.Set(address); }

std::string Device::NetworkName()
{
    std::string name;
    int asking = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    struct if_nameindex* cards = if_nameindex();
    for (auto* card = cards; card && card->if_name && name.empty(); card++) {
        char answer[IW_ESSID_MAX_SIZE + 1]{};
        iwreq request{};
        std::strncpy(request.ifr_name, card->if_name, sizeof request.ifr_name - 1);
        request.u.essid = {answer, IW_ESSID_MAX_SIZE, 0};
        if (ioctl(asking, SIOCGIWESSID, &request) == 0)
            name = answer;
    }
    if (cards)
        if_freenameindex(cards);
    close(asking);
    return name;
}

// A web address or a folder, with whatever program the player uses for it.
static bool Open(const std::string& address) { return Programs::Start({"xdg-open", address}) != 0; }

void Device::AllowScreenSleep(bool allow) { allow ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver(); }

bool Device::OpenWebAddress(const std::string& address)
{
    if (!address.starts_with("https://") && !address.starts_with("http://") && !address.starts_with("mailto:"))
        return false;
    if (App::IsHeadless()) {
        Log::Info("The browser would open ", address);
        return true;
    }
    return Open(address);
}

static std::string PicturesFolder()
{
    const char* home = std::getenv("HOME");
    if (App::IsHeadless() || !home)
        return Files::InData("Pictures");
    const char* settings = std::getenv("XDG_CONFIG_HOME");
    std::string folders =
        Files::Read(Concat(settings ? settings : Concat(home, "/.config"), "/user-dirs.dirs")).value_or("");
    constexpr std::string_view Key = "\nXDG_PICTURES_DIR=\"", Home = "$HOME";
    size_t start = ("\n" + folders).find(Key);
    if (start == std::string::npos)
        return Concat(home, "/Pictures");
    start += Key.size() - 1;
    std::string folder = folders.substr(start, folders.find('"', start) - start);
    return folder.starts_with(Home) ? Concat(home, folder.substr(Home.size())) : folder;
}

std::string Device::SharePicture(const std::string& path, const std::string& prompt, const std::string& title,
                                 const std::string& text)
{
    std::string folder = PicturesFolder();
    std::string copy = Concat(folder, path.substr(path.rfind('/')));
    Log::Info(prompt, ": ", copy, ", \"", title, "\", \"", text, "\"");
    auto bytes = Files::Read(path);
    if (!bytes)
        return Concat(path, " can't be read");
    if (!Files::MakeFolder(folder) || !Files::Write(copy, *bytes))
        return Concat(copy, " can't be written");
    // The picture has been saved, also where no program can show the folder.
    if (!App::IsHeadless() && !Open(folder))
        Log::Warning(folder, " can't be opened");
    return "";
}

void Analytics::Write(const std::string& event, const std::vector<std::pair<std::string, std::string>>& values)
{
    auto now = time_t(Time::WallClock());
    tm date{};
    char text[32]{};
    strftime(text, sizeof text, "%F %T", gmtime_r(&now, &date));
    std::string line = Concat(text, "  ", event);
    for (const auto& [key, value] : values)
        line += Concat(&value == &values[0].second ? ": " : ", ", key, " ", value);
    std::replace(line.begin(), line.end(), '\n', ' ');
    Files::Append(Files::InData("analytics.log"), line + "\n");
}

} // namespace platform
