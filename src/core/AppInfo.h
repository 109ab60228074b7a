// The installed game and the device under it.
#pragma once

#include "core/Singleton.h"
#include "engine/picture/Material.h"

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
    // Desktops receive broadcasts without asking.
    static void AcquireMulticastLock() {}
    static void ReleaseMulticastLock() {}
    static std::string GetSSID();
    // One address a line.
    static std::string GetWifiIPs();
};

// Puts the platform's variant of a picture into a material.
class PlatformImage : public Component {
    COMPONENT(PlatformImage, Component)
public:
    Ref<Material> material;
    std::string testImageName;
    std::string iOSImageName;
    std::string googlePlayImageName;
    std::string amazonImageName;
    std::string nookImageName;

    const std::string& GetImageName() const { return googlePlayImageName; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

} // namespace vantrel

namespace Quenlow {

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
