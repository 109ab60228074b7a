#include "core/AppInfo.h"

#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "platform/Device.h"

namespace vantrel {

FIELDS(PlatformImage, material, testImageName, iOSImageName, googlePlayImageName, amazonImageName, nookImageName)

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

void PlatformImage::OnEnabled()
{
    if (!GetImageName().empty() && material)
        material->texture = AssetManager::LoadAsset<Texture>(GetImageName());
}

void PlatformImage::OnDisabled()
{
    if (material)
        material->texture = nullptr;
}

} // namespace vantrel

namespace Quenlow {

using namespace engine;

FIELDS(AndroidUtilsManager)

void AndroidUtilsManager::RequestStarted(const std::string& permission)
{
    if (std::find(m_requestedPermissions.begin(), m_requestedPermissions.end(), permission) !=
        m_requestedPermissions.end())
        return;
    m_requestedPermissions.push_back(permission);
    m_permissionPollFrameDelay = PermissionPollFrameWait;
}

void AndroidUtilsManager::OnFrame()
{
    if (m_permissionPollFrameDelay == 0 || --m_permissionPollFrameDelay > 0)
        return;
    // Those that come while these are answered wait for their own turn.
    for (const std::string& permission : std::exchange(m_requestedPermissions, {}))
        (AndroidPermission::IsGranted(permission) ? AndroidPermission::Granted : AndroidPermission::Denied)
            .Raise(permission);
}

} // namespace Quenlow
