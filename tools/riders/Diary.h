// What a player has had for the first time, and how long he waited for it.
#pragma once

#include <set>
#include <string>

namespace vantrel {

class Diary {
public:
    bool Knows(const std::string& thing) const { return m_things.contains(thing); }
    void Add(const std::string& thing);
    // Called after each ride: all that it has brought is one day of the diary.
    void CloseDay(double hours, int rides);
    // The longest waits, then a line for each ride that brought something.
    std::string Text() const;

private:
    std::set<std::string> m_things;
    std::string m_today;
    std::string m_days;
    // Hours. Waits in the first hour are kept apart.
    double m_lastNews = 0;
    double m_longestWaitAtFirst = 0;
    double m_longestWait = 0;
};

} // namespace vantrel
