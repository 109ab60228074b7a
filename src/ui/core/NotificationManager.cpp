#include "ui/core/NotificationManager.h"

#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "platform/Notifications.h"
#include "ui/core/DeepLink.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(NotificationManager)
FIELDS(NotificationManager_Android)
FIELDS(NotificationManager_None)

namespace {

// Links of gifts that this game has promised in notices, one a line, the latest first.
struct ScheduledGifts {
    static constexpr const char* Key = "scheduled_gifts";
    static constexpr size_t Most = 50;

    static void Remember(const std::string& url)
    {
        if (Knows(url))
            return;
        std::string known = Preferences::GetString(Key), urls = url;
        auto lines = Split(known, '\n');
        for (size_t i = 0; i < std::min(lines.size(), Most - 1); i++)
            urls += Concat("\n", lines[i]);
        Preferences::SetString(Key, urls);
    }
    static bool Knows(const std::string& url)
    {
        std::string known = Preferences::GetString(Key);
        return Contains(Split(known, '\n'), std::string_view(url));
    }
};

} // namespace

NotificationManager::~NotificationManager() = default;

void NotificationManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(App::FocusChanged, &NotificationManager::OnFocusChanged);
    ListenForLife(App::Woken, &NotificationManager::CheckForNotifications);
}

void NotificationManager::OnFocusChanged(bool hasFocus)
{
    if (hasFocus)
        DoCheckForNotifications();
}

static bool IsWanted() { return Preferences::GetInt(NotificationManager::EnableKey) == 1; }

bool NotificationManager::CanEnableNotifications() { return Instance() && Instance()->m_isAuthorised; }
bool NotificationManager::AreNotificationsEnabled() { return CanEnableNotifications() && IsWanted(); }

void NotificationManager::TryEnableNotifications()
{
    if (!Instance())
        return;
    Preferences::SetInt(EnableKey, 1);
    if (!Instance()->m_isAuthorised)
        Instance()->DoAuthorise();
    Refreshed.Raise();
}

void NotificationManager::ToggleEnableNotifications()
{
    if (!AreNotificationsEnabled())
        return TryEnableNotifications();
    Preferences::SetInt(EnableKey, 0);
    // Those who have scheduled notices hear this, and take them back.
    Refreshed.Raise();
}

void NotificationManager::ScheduleNotification(const std::string& key, double date, const std::string& title,
                                               const std::string& body, const std::string& smallIcon,
                                               const std::string& largeIcon, const std::string& link)
{
    if (!Instance())
        return;
    if (link.starts_with(GiftAddress::Protocol))
        ScheduledGifts::Remember(link);
    Instance()->DoScheduleNotification(key, date, title, body, smallIcon, largeIcon, link);
}

void NotificationManager::ClearNotification(const std::string& key)
{
    if (Instance())
        Instance()->DoClearNotification(key);
}

void NotificationManager::ClearAllNotifications()
{
    if (Instance())
        Instance()->DoClearAllNotifications();
}

void NotificationManager::AppendDeviceData(std::map<std::string, std::string>& data)
{
    if (Instance())
        Instance()->DoAppendDeviceData(data);
}

void NotificationManager::SetIsAuthorised(bool isAuthorised)
{
    if (!isAuthorised)
        DoClearAllNotifications();
    m_isAuthorised = isAuthorised;
    Refreshed.Raise();
}

void NotificationManager::ProcessLink(const std::string& url)
{
    if (url == m_lastOpenedDeepLinkUrl || IsQueued(url))
        return;
    if (url.starts_with(GiftAddress::Protocol) && !ScheduledGifts::Knows(url)) {
        Log::Warning("Nobody here has promised this gift: ", url);
        return;
    }
    auto link = DeepLink::CreateFromUrl(url);
    // A link that still waits can't tell yet whether it leads anywhere.
    if (!link || !(link->IsWaiting() || link->IsValid()))
        return;
    m_lastOpenedDeepLinkUrl = url;
    m_deepLinks.push_back(std::move(link));
}

void NotificationManager::ProcessExtraData(const std::map<std::string, std::string>& data)
{
    if (auto url = data.find("url"); url != data.end())
        ProcessLink(url->second);
}

bool NotificationManager::IsQueued(const std::string& url) const
{
    return std::any_of(m_deepLinks.begin(), m_deepLinks.end(), [&](auto& one) { return one->Url() == url; });
}

static bool IsReady(DeepLink& link) { return !link.IsWaiting() && link.IsValid() && link.CanOpen(); }

bool NotificationManager::CanOpenDeepLink()
{
    return Instance() && std::any_of(Instance()->m_deepLinks.begin(), Instance()->m_deepLinks.end(),
                                     [](auto& one) { return IsReady(*one); });
}

bool NotificationManager::OpenNextDeepLink()
{
    if (!Instance() || GUIScreenManager::IsBlocked())
        return false;
    auto& links = Instance()->m_deepLinks;
    for (size_t i = 0; i < links.size();) {
        if (links[i]->IsWaiting()) {
            i++;
            continue;
        }
        std::unique_ptr<DeepLink> link = std::move(links[i]);
        links.erase(links.begin() + ptrdiff_t(i));
        bool canOpen = IsReady(*link);
        if (canOpen) {
            AnalyticsManager::SendEvent("open_deep_link", "type", link->TypeName());
            link->Open();
        }
        // Only now may its notice be forgotten: a gift that it promised is saved.
        Instance()->DoFinishLink(link->Url());
        if (canOpen)
            return true;
    }
    return false;
}

void NotificationManager_Android::OnCreated()
{
    Super::OnCreated();
    SetIsAuthorised(platform::Notifications::AreAvailable());
}

// Once all managers are there: links to items and worlds ask them whether there are such.
void NotificationManager_Android::OnStarted() { DoCheckForNotifications(); }

void NotificationManager_Android::DoScheduleNotification(const std::string& key, double date, const std::string& title,
                                                         const std::string& body, const std::string&,
                                                         const std::string& largeIcon, const std::string& link)
{
    int id = platform::Notifications::Schedule({.date = date,
                                                .title = GUIUtils::GetTermTranslation(title),
                                                .text = GUIUtils::GetTermTranslation(body),
                                                .icon = largeIcon,
                                                .data = link});
    if (!key.empty())
        Preferences::SetInt(key, id);
}

void NotificationManager_Android::DoClearNotification(const std::string& key)
{
    if (int id = key.empty() ? 0 : Preferences::GetInt(key)) {
        platform::Notifications::Cancel(id);
        Preferences::DeleteKey(key);
    }
}

void NotificationManager_Android::DoClearAllNotifications() { platform::Notifications::CancelAll(); }

// Each present that was promised comes. Of all else only the latest notice has brought the player back.
void NotificationManager_Android::DoCheckForNotifications()
{
    auto due = platform::Notifications::Due();
    for (const platform::Notification& one : due) {
        if (one.data.starts_with(GiftAddress::Protocol) || &one == &due.back())
            try {
                ProcessLink(one.data);
            } catch (const std::exception& error) {
                Log::Warning("The link of a notice is lost: ", error.what());
            }
        if (!IsQueued(one.data))
            DoFinishLink(one.data);
    }
}

void NotificationManager_Android::DoFinishLink(const std::string& url) { platform::Notifications::Finish(url); }

} // namespace vantrel
