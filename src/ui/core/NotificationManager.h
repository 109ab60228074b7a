// Notices that call the player back, and the links that they bring: those wait in a row until a screen opens them.
#pragma once

#include "core/Singleton.h"

#include <deque>
#include <map>

namespace vantrel {

class DeepLink;

class NotificationManager : public Singleton<NotificationManager> {
    COMPONENT(NotificationManager, Singleton<NotificationManager>)
public:
    static constexpr const char* EnableKey = "enable_notifications";

    ~NotificationManager() override;

    // Whenever the platform or the player has said whether there may be any.
    static inline StaticEvent<> Refreshed;

    // Without an instance these do nothing and answer false.

    // Whether the platform has any.
    static bool CanEnableNotifications();
    static bool AreNotificationsEnabled();
    static void TryEnableNotifications();
    static void ToggleEnableNotifications();
    // The date in seconds since 1970, title and body as terms. Another one under the same key doesn't replace it.
    static void ScheduleNotification(const std::string& key, double date, const std::string& title,
                                     const std::string& body, const std::string& smallIcon,
                                     const std::string& largeIcon, const std::string& link);
    static void ClearNotification(const std::string& key);
    static void ClearAllNotifications();
    static void AppendDeviceData(std::map<std::string, std::string>& data);
    static bool CanOpenDeepLink();
    static bool OpenNextDeepLink();

    void SetIsAuthorised(bool isAuthorised);
    // Gifts only from notices that were scheduled here: a link names what it gives.
    void ProcessLink(const std::string& url);
    void ProcessExtraData(const std::map<std::string, std::string>& data);
    void CheckForNotifications() { DoCheckForNotifications(); }

protected:
    void OnCreated() override;

    virtual void DoAuthorise() {}
    virtual void DoScheduleNotification(const std::string&, double, const std::string&, const std::string&,
                                        const std::string&, const std::string&, const std::string&)
    {}
    virtual void DoClearNotification(const std::string&) {}
    virtual void DoClearAllNotifications() {}
    virtual void DoAppendDeviceData(std::map<std::string, std::string>&) {}
    virtual void DoCheckForNotifications() {}
    // The link was opened or leads nowhere: its notice can be forgotten.
    virtual void DoFinishLink(const std::string&) {}
    bool IsQueued(const std::string& url) const;

private:
    void OnFocusChanged(bool hasFocus);

    // The oldest first.
    std::deque<std::unique_ptr<DeepLink>> m_deepLinks;
    std::string m_lastOpenedDeepLinkUrl;
    bool m_isAuthorised = false;
};

// The platform's own service.
class NotificationManager_Android : public NotificationManager {
    COMPONENT(NotificationManager_Android, NotificationManager)
protected:
    void OnCreated() override;
    void OnStarted() override;
    void DoScheduleNotification(const std::string& key, double date, const std::string& title, const std::string& body,
                                const std::string& smallIcon, const std::string& largeIcon,
                                const std::string& link) override;
    void DoClearNotification(const std::string& key) override;
    void DoClearAllNotifications() override;
    void DoCheckForNotifications() override;
    void DoFinishLink(const std::string& url) override;
};

// For platforms without notices.
class NotificationManager_None : public NotificationManager {
    COMPONENT(NotificationManager_None, NotificationManager)
};

} // namespace vantrel
