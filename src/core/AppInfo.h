// The installed game and the device under it.
#pragma once

#include "core/Common.h"

namespace vantrel {

enum class Platform { None, iOS, GooglePlay, Amazon, Nook, tvOS };

struct AppInfo {
    static std::string Version();
    static int VersionCode();
    static std::string StoreName() { return "google_play"; }
};

struct PlatformUtils {
    static constexpr Platform TargetPlatform = Platform::GooglePlay;
    static bool IsAndroidTV();
    static bool IsTV() { return IsAndroidTV(); }
    static bool IsGamepadEnabledByDefault() { return IsAndroidTV(); }
    static bool IsAntiAliasingSupported() { return true; }
};

struct WiFiUtils {
    // Phones hear broadcasts only while they hold this lock, desktops always.
    static void AcquireMulticastLock() {}
    static void ReleaseMulticastLock() {}
    static std::string GetSSID();
    // One address a line.
    static std::string GetWifiIPs();
};

} // namespace vantrel
