// What the game asks of the computer that it runs on.
#pragma once

#include <string>
#include <vector>

namespace platform {

struct Device {
    static std::string AppVersion();
    static int AppVersionCode();
    static bool IsTelevision();
    // Made at the first start and kept in the data folder; a copy of the folder gets another one. Says nothing about
    // the computer or its owner.
    static std::string UniqueId();
    // The id that this file holds. Where there is no file the id is drawn and written there.
    static std::string KeptId(const std::string& path);
    static std::string Model();
    static std::string OperatingSystem();

    // IPv4 addresses by which others can reach this computer: those of cable and radio, or, where there are none, of
    // tunnels, or of bridges to machines inside this one. Empty without a network.
    static std::vector<std::string> NetworkAddresses();
    // From now on others reach this computer by this address only.
    static void UseNetworkAddress(const std::string& address);
    // The name of the radio network. Cables have none.
    static std::string NetworkName();

    // While it may not, the screen doesn't go dark by itself.
    static void AllowScreenSleep(bool allow);

    // In the player's browser, or a letter in his mail program. False for anything but http, https and mailto.
    static bool OpenWebAddress(const std::string& address);
    // Puts a copy into the player's folder for pictures and opens that. Gives what went wrong, or nothing. A phone
    // would hand the texts on to the program that sends it.
    static std::string SharePicture(const std::string& path, const std::string& prompt, const std::string& title,
                                    const std::string& text);
};

// Events of use, as lines in a file of the data folder. They go nowhere else.
struct Analytics {
    static void Write(const std::string& event, const std::vector<std::pair<std::string, std::string>>& values);
};

} // namespace platform
