#include "tools/riders/Diary.h"

#include "engine/system/Text.h"

namespace vantrel {

void Diary::Add(const std::string& thing)
{
    if (m_things.insert(thing).second)
        m_today += " " + thing;
}

void Diary::CloseDay(double hours, int rides)
{
    double& longest = hours < 1 ? m_longestWaitAtFirst : m_longestWait;
    longest = std::max(longest, hours - m_lastNews);
    if (m_today.empty())
        return;
    m_lastNews = hours;
    char when[40];
    std::snprintf(when, sizeof when, "%2d:%02d%6d ", int(hours), int(hours * 60) % 60, rides);
    m_days += when + std::exchange(m_today, "") + "\n";
}

std::string Diary::Text() const
{
    return engine::Concat("\nminutes from one new thing to the next, at most: ", int(m_longestWaitAtFirst * 60),
                          " in the first hour, ", int(m_longestWait * 60), " later\n\nnew after hours and rides\n",
                          m_days);
}

} // namespace vantrel
