#include "platform/Notifications.h"

#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/PerGame.h"
#include "engine/system/Preferences.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"

#include <nlohmann/json.hpp>
#include <spawn.h>
#include <sys/wait.h>

extern char** environ;

namespace platform {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Notification, id, date, title, text, icon, data, wasShown)

using namespace engine;

namespace {

using List = std::vector<Notification>;

constexpr const char* LastIdKey = "last_notification_id";

struct NoticesState {
    std::optional<List> list;
    // Those from before the start are asked for first.
    double nextLook = 5;
};

PerGame<NoticesState> s_notices;

std::string Path() { return Files::InData("notifications"); }

List& Waiting()
{
    auto& list = s_notices->list;
    if (!list) {
        list.emplace();
        auto json = nlohmann::json::parse(Files::Read(Path(), size_t(1) << 20).value_or("[]"), nullptr, false);
        if (json.is_array())
            for (const auto& one : json)
                try {
                    list->push_back(one.get<Notification>());
                } catch (const std::exception& error) {
                    Log::Warning("A notice for later can't be read: ", error.what());
                }
    }
    return *list;
}

bool Save()
{
    return Files::Write(Path(),
                        nlohmann::json(Waiting()).dump(1, ' ', false, nlohmann::json::error_handler_t::replace));
}

// As arguments of their own: no shell ever sees them.
void ShowOnDesktop(const Notification& notification)
{
    if (App::IsHeadless()) {
        Log::Info("The desktop would show: ", notification.title, " ", notification.text);
        return;
    }
    std::string program = "notify-send", name = "--app-name=Vantrel", end = "--";
    std::string icon = "--icon=" + notification.icon;
    // The first of the two must not be empty.
    std::string title = notification.title.empty() ? "Vantrel" : notification.title, text = notification.text;
    char* arguments[] = {program.data(), name.data(), icon.data(), end.data(), title.data(), text.data(), nullptr};
    static pid_t last = 0;
    if (last > 0)
        waitpid(last, nullptr, WNOHANG);
    if (posix_spawnp(&last, program.c_str(), nullptr, nullptr, arguments, environ) != 0) {
        last = 0;
        Log::Info("This desktop shows no notices");
    }
}

void ShowDue()
{
    if (Time::RealSinceStart() < s_notices->nextLook)
        return;
    s_notices->nextLook = Time::RealSinceStart() + 1;
    bool hasShown = false;
    for (Notification& one : Waiting())
        if (one.date <= Time::WallClock() && !one.wasShown) {
            ShowOnDesktop(one);
            one.wasShown = hasShown = true;
        }
    if (hasShown)
        Save();
}

const FrameJoin s_joinShowDue{Stage::End, 10, ShowDue};

} // namespace

int Notifications::Schedule(Notification notification)
{
    // Never the same twice: somebody may still hold the number of one that is gone.
    notification.id = Preferences::GetInt(LastIdKey) + 1;
    Preferences::SetInt(LastIdKey, notification.id);
    Waiting().push_back(notification);
    return Save() ? notification.id : 0;
}

void Notifications::Cancel(int id)
{
    if (std::erase_if(Waiting(), [&](const Notification& one) { return one.id == id; }) > 0)
        Save();
}

void Notifications::CancelAll()
{
    if (!std::exchange(Waiting(), {}).empty())
        Save();
}

std::optional<Notification> Notifications::TakeOpening()
{
    std::optional<Notification> latest;
    double start = Time::WallClock() - Time::RealSinceStart();
    for (const Notification& one : Waiting())
        if (one.date <= start && (!latest || one.date >= latest->date))
            latest = one;
    if (latest) {
        std::erase_if(Waiting(), [&](const Notification& one) { return one.date <= latest->date; });
        Save();
    }
    return latest;
}

} // namespace platform
