// When which event is open. It comes round again and again.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "save/online/OnlineRecords.h"

namespace vantrel {

class Mission;

class EventCalendar : public Asset {
    ASSET(EventCalendar, Asset)
public:
    struct Entry {
        RECORD(Entry)
        // The name of an event mission.
        std::string id;
        // 1 is the first day of a round.
        int day = 1;
    };
    // "2026-01-05": it begins at midnight in universal time.
    std::string firstDay;
    int days = 14;
    // For how many days each event is open.
    int openDays = 3;
    std::vector<Entry> events;

    std::string FindFault() const override;
    // What a server would answer at that date: a list of all events, open or not.
    Hashtable EventsAt(double date) const;
};

// A mission that is open for some hours.
class OnlineEvent {
public:
    // Finds its mission among these: it is named as the event's id.
    void FromHashtable(const Hashtable& data, const std::vector<Ref<Mission>>& eventMissions);

    const std::string& Id() const { return m_id; }
    bool IsOpen() const { return m_isOpen; }
    int HoursUntilClose() const { return m_hoursUntilClose; }
    // Null when there is none.
    Ref<Mission> GetMission() const { return m_mission; }

private:
    std::string m_id;
    bool m_isOpen = false;
    int m_hoursUntilClose = 0;
    Ref<Mission> m_mission;
};

// Answers at once.
class CalendarTask : public OnlineTask {
public:
    CalendarTask(const EventCalendar& calendar, double date);
};

} // namespace vantrel
