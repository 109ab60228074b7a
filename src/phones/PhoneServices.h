// Content that is made for phones, too, names services that no desktop has. They stand here so that it can be read, and
// do nothing; what this computer does for the game stands in platform/.
#pragma once

#include "core/AnalyticsManager.h"
#include "core/FileManager.h"
#include "core/ReplayManager.h"
#include "engine/content/Unused.h"
#include "save/online/OnlineAccount.h"
#include "ui/core/NotificationManager.h"

namespace engine {
class Material;
}

namespace vantrel {

// Accounts that only phones have: none of them ever becomes the player's.

class OnlineAccount_Facebook : public OnlineAccount {
    COMPONENT(OnlineAccount_Facebook, OnlineAccount)
public:
    Unused<std::string> appUrl;
    Unused<std::string> webUrl;
};

class OnlineAccount_FacebookP31 : public OnlineAccount_Facebook {
    COMPONENT(OnlineAccount_FacebookP31, OnlineAccount_Facebook)
};

class OnlineAccount_GameCenter : public OnlineAccount {
    COMPONENT(OnlineAccount_GameCenter, OnlineAccount)
};

class OnlineAccount_GameCenterP31 : public OnlineAccount {
    COMPONENT(OnlineAccount_GameCenterP31, OnlineAccount)
};

class OnlineAccount_GooglePlayGamesP31 : public OnlineAccount {
    COMPONENT(OnlineAccount_GooglePlayGamesP31, OnlineAccount)
public:
    Unused<std::string> webUrl;
    Unused<std::string> iOSClientId;
};

// Where phones keep files elsewhere, too. Here they stay on this computer.

class FileManager_Amazon : public FileManager_Local {
    COMPONENT(FileManager_Amazon, FileManager_Local)
};

class FileManager_iCloud : public FileManager_Local {
    COMPONENT(FileManager_iCloud, FileManager_Local)
};

// Sends nothing.
class AnalyticsManager_Countly : public AnalyticsManager_None {
    COMPONENT(AnalyticsManager_Countly, AnalyticsManager_None)
public:
    Unused<std::string> appHost;
    Unused<std::string> appKey;
    Unused<int> updateInterval{60};
    Unused<int> eventSendThreshold{10};
    Unused<int> queueLimit{1024};
    Unused<bool> queueUsesStorage{true};
};

// Schedules nothing.
class NotificationManager_iOS : public NotificationManager {
    COMPONENT(NotificationManager_iOS, NotificationManager)
};

class ReplayManager_ReplayKitPlugin : public Quenlow::ReplayManager_None {
    COMPONENT(ReplayManager_ReplayKitPlugin, Quenlow::ReplayManager_None)
};

// Puts the platform's variant of a picture into a material.
class PlatformImage : public Component {
    COMPONENT(PlatformImage, Component)
public:
    Ref<Material> material;
    Unused<std::string> testImageName;
    Unused<std::string> iOSImageName;
    std::string googlePlayImageName;
    Unused<std::string> amazonImageName;
    Unused<std::string> nookImageName;

    const std::string& GetImageName() const { return googlePlayImageName; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

} // namespace vantrel

namespace Quenlow {

class ReplayManager_ReplayKit : public ReplayManager {
    COMPONENT(ReplayManager_ReplayKit, ReplayManager)
};

struct AndroidPermission {
    static constexpr const char* GET_ACCOUNTS = "android.permission.GET_ACCOUNTS";
    static inline engine::StaticEvent<const std::string&> Granted;
    static inline engine::StaticEvent<const std::string&> Denied;
    // Desktops ask for none of these.
    static bool IsGranted(const std::string&) { return true; }
};

// Answers requests for permissions three frames after the last one.
class AndroidUtilsManager : public Singleton<AndroidUtilsManager> {
    COMPONENT(AndroidUtilsManager, Singleton<AndroidUtilsManager>)
public:
    static constexpr int PermissionPollFrameWait = 3;

    void RequestStarted(const std::string& permission);

protected:
    void OnFrame() override;

private:
    std::vector<std::string> m_requestedPermissions;
    int m_permissionPollFrameDelay = 0;
};

} // namespace Quenlow
