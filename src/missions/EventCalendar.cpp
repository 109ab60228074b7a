#include "missions/EventCalendar.h"

#include "core/DataUtils.h"
#include "core/HashtableUtils.h"
#include "core/TimeUtils.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"

#include <nlohmann/json.hpp>

namespace vantrel {

FIELDS(EventCalendar::Entry, id, day)
FIELDS(EventCalendar, firstDay, days, openDays, events)

std::string EventCalendar::FindFault() const
{
    if (!TimeUtils::Parse(firstDay))
        return "firstDay: expected a date like 2026-01-05";
    if (days < 1 || openDays < 1 || openDays > days)
        return "days, openDays: expected at least 1, and no event longer than a round";
    for (const Entry& entry : events)
        if (entry.day < 1 || entry.day > days)
            return "events: " + entry.id + " has a day outside of the round";
    return {};
}

Hashtable EventCalendar::EventsAt(double date) const
{
    constexpr double hour = 3600;
    Hashtable answer = Hashtable::array();
    double round = days * 24 * hour;
    for (const Entry& entry : events) {
        double sinceOpened = date - TimeUtils::Parse(firstDay).value_or(0) - (entry.day - 1) * 24 * hour;
        sinceOpened -= std::floor(sinceOpened / round) * round;
        double untilClose = openDays * 24 * hour - sinceOpened;
        bool isOpen = untilClose > 0;
        answer.push_back({{"id", entry.id},
                          {"is_open", isOpen},
                          {"hours_until_open", isOpen ? 0 : int(std::ceil((round - sinceOpened) / hour))},
                          {"hours_until_close", isOpen ? int(std::ceil(untilClose / hour)) : 0}});
    }
    return answer;
}

void OnlineEvent::FromHashtable(const Hashtable& data, const std::vector<Ref<Mission>>& eventMissions)
{
    m_id = HashtableUtils::GetString(data, "id");
    m_isOpen = HashtableUtils::GetBool(data, "is_open");
    m_hoursUntilClose = HashtableUtils::GetInt(data, "hours_until_close");
    m_mission = ListUtils::FindByName(eventMissions, m_id);
}

CalendarTask::CalendarTask(const EventCalendar& calendar, double date)
{
    m_resultObj = std::make_shared<Hashtable>(calendar.EventsAt(date));
    m_lastResult = OnlineClient::Result::OK;
}

} // namespace vantrel
