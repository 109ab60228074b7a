#include "platform/Notifications.h"

#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/PerGame.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"
#include "platform/DesktopTimer.h"

#include <nlohmann/json.hpp>

namespace platform {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Notification, id, date, title, text, icon, data, wasShown)

using namespace engine;

namespace {

using List = std::vector<Notification>;

constexpr const char* LastIdKey = "last_notification_id";

struct NoticesState {
    std::optional<List> list;
    bool isChanged = false;
    // When notices are next shown, in seconds since the start. Until the first time the game can follow those that are
    // due already, which then needn't be shown any more.
    double nextLook = 5;
    // At each start, also when no notice changes: the game may lie elsewhere since last time.
    bool isTimerDue = true;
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

void Save()
{
    if (!std::exchange(s_notices->isChanged, false))
        return;
    // The preferences first: they hold the numbers by which notices are cancelled. A notice whose number is lost would
    // promise a present in vain.
    Preferences::Save();
    Files::Write(Path(), nlohmann::json(Waiting()).dump(1, ' ', false, nlohmann::json::error_handler_t::replace));
}

void SetTimer()
{
    std::vector<double> dates;
    for (const Notification& one : Waiting())
        if (one.date > Time::WallClock())
            dates.push_back(one.date);
    s_notices->isTimerDue = !App::IsHeadless() && DesktopTimer::IsAvailable() && !DesktopTimer::Set(dates);
}

void ShowOnDesktop(const Notification& one)
{
    if (App::IsHeadless())
        Log::Info("The desktop would show: ", one.title, " ", one.text);
    else if (!DesktopTimer::ShowNotice(one.title, one.text))
        Log::Info("This desktop shows no notices");
}

void LookAfterNotices()
{
    s_notices->isTimerDue |= s_notices->isChanged;
    Save();
    if (Time::RealSinceStart() < s_notices->nextLook)
        return;
    s_notices->nextLook = Time::RealSinceStart() + 1;
    if (s_notices->isTimerDue)
        SetTimer();
    Notifications::ShowDue(ShowOnDesktop);
}

const FrameJoin s_joinNotices{Stage::End, 10, LookAfterNotices};
const GameService s_noticesService{100, [] {},
                                   [] {
                                       if (s_notices->isChanged) {
                                           Save();
                                           SetTimer();
                                       }
                                   }};

} // namespace

bool Notifications::AreAvailable() { return App::IsHeadless() || DesktopTimer::IsAvailable(); }

int Notifications::Schedule(Notification notification)
{
    // Never the same twice: somebody may still hold the number of one that is gone.
    notification.id = Preferences::GetInt(LastIdKey) + 1;
    Preferences::SetInt(LastIdKey, notification.id);
    // Desktops want a title, and cut off what doesn't fit on its one line.
    if (notification.text.empty())
        notification.text = std::exchange(notification.title, {});
    if (notification.title.empty())
        notification.title = "Vantrel";
    s_notices->isChanged = true;
    return Waiting().emplace_back(std::move(notification)).id;
}

template <class Predicate>
static void Forget(Predicate predicate)
{
    s_notices->isChanged |= std::erase_if(Waiting(), predicate) > 0;
}

void Notifications::Cancel(int id)
{
    Forget([&](const Notification& one) { return one.id == id && one.date > Time::WallClock(); });
}

void Notifications::CancelAll()
{
    Forget([](const Notification& one) { return one.date > Time::WallClock(); });
}

std::vector<Notification> Notifications::Due()
{
    std::vector<Notification> due;
    for (const Notification& one : Waiting())
        if (one.date <= Time::WallClock())
            due.push_back(one);
    std::stable_sort(due.begin(), due.end(), [](auto& a, auto& b) { return a.date < b.date; });
    return due;
}

void Notifications::Finish(const std::string& data)
{
    Forget([&](const Notification& one) { return one.data == data; });
}

void Notifications::ShowDue(const std::function<void(const Notification&)>& show)
{
    double now = Time::WallClock();
    // After days without the computer several may call to the same present. The latest is enough.
    auto isOutdated = [now](const Notification& one) {
        return std::ranges::any_of(Waiting(), [&](const Notification& other) {
            return other.data == one.data && other.date > one.date && other.date <= now;
        });
    };
    for (Notification& one : Waiting())
        if (one.date <= now && !std::exchange(one.wasShown, true)) {
            if (!isOutdated(one))
                show(one);
            s_notices->isChanged = true;
        }
    Save();
}

void Notifications::ReadAgain() { s_notices->list.reset(); }

} // namespace platform
