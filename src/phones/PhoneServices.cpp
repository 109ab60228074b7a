#include "phones/PhoneServices.h"

#include "core/AssetManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "ui/core/DeepLink.h"

namespace vantrel {

FIELDS(OnlineAccount_Facebook, appUrl, webUrl)
FIELDS(OnlineAccount_FacebookP31)
FIELDS(OnlineAccount_GameCenter)
FIELDS(OnlineAccount_GameCenterP31)
FIELDS(OnlineAccount_GooglePlayGamesP31, webUrl, iOSClientId)
FIELDS(FileManager_Amazon)
FIELDS(FileManager_iCloud)
FIELDS(AnalyticsManager_Countly, appHost, appKey, updateInterval, eventSendThreshold, queueLimit, queueUsesStorage)
FIELDS(NotificationManager_iOS)
FIELDS(ReplayManager_ReplayKitPlugin)
FIELDS(PlatformImage, material, testImageName, iOSImageName, googlePlayImageName, amazonImageName, nookImageName)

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

FIELDS(ReplayManager_ReplayKit)
FIELDS(AndroidUtilsManager)

void AndroidUtilsManager::RequestStarted(const std::string& permission)
{
    if (Contains(m_requestedPermissions, permission))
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
