#include "core/AppInfo.h"

#include "platform/Device.h"

namespace vantrel {

std::string AppInfo::Version() { return platform::Device::AppVersion(); }
int AppInfo::VersionCode() { return platform::Device::AppVersionCode(); }
bool PlatformUtils::IsAndroidTV() { return platform::Device::IsTelevision(); }
std::string WiFiUtils::GetSSID() { return platform::Device::NetworkName(); }

std::string WiFiUtils::GetWifiIPs()
{
    std::string lines;
    for (const std::string& address : platform::Device::NetworkAddresses())
        lines += address + "\n";
    return lines;
}

} // namespace vantrel
