#include "core/TimeUtils.h"

#include "engine/system/Text.h"
#include "engine/system/Time.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <limits>

namespace vantrel {

using namespace std::chrono;

int TimeUtils::ConvertToUnixTimestamp(double date)
{
    using Limits = std::numeric_limits<int>;
    return int(std::clamp(std::floor(date), double(Limits::min()), double(Limits::max())));
}

int TimeUtils::GetCurrentUnixTimestamp() { return ConvertToUnixTimestamp(engine::Time::WallClock()); }

std::string TimeUtils::ToSortable(double date)
{
    sys_seconds time{seconds((long long)std::floor(date))};
    sys_days day = floor<days>(time);
    year_month_day calendar = day;
    hh_mm_ss clock{time - day};
    char text[48];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d", int(calendar.year()), unsigned(calendar.month()),
                  unsigned(calendar.day()), int(clock.hours().count()), int(clock.minutes().count()),
                  int(clock.seconds().count()));
    return text;
}

// Takes a number of this many digits from the front of the text.
static std::optional<int> TakeNumber(std::string_view& text, size_t digits)
{
    std::string_view number = text.substr(0, digits);
    if (number.size() < digits ||
        !std::all_of(number.begin(), number.end(), [](char c) { return c >= '0' && c <= '9'; }))
        return {};
    text.remove_prefix(digits);
    return int(*engine::ParseInteger(number));
}

static bool Take(std::string_view& text, std::string_view oneOf)
{
    if (text.empty() || oneOf.find(text[0]) == oneOf.npos)
        return false;
    text.remove_prefix(1);
    return true;
}

std::optional<double> TimeUtils::Parse(std::string_view text)
{
    text = engine::Trimmed(text);
    auto take = [&](size_t digits, std::string_view before = "") -> std::optional<int> {
        if (!before.empty() && !Take(text, before))
            return {};
        return TakeNumber(text, digits);
    };
    auto yearNumber = take(4), monthNumber = take(2, "-"), dayNumber = take(2, "-");
    if (!yearNumber || !monthNumber || !dayNumber)
        return {};
    year_month_day day{year(*yearNumber), month(unsigned(*monthNumber)), std::chrono::day(unsigned(*dayNumber))};
    if (!day.ok())
        return {};
    double date = double(sys_days(day).time_since_epoch().count()) * 86400;
    if (text.empty())
        return date;
    auto hour = take(2, "T "), minute = take(2, ":"), second = take(2, ":");
    if (!hour || !minute || !second || *hour > 23 || *minute > 59 || *second > 59)
        return {};
    date += *hour * 3600 + *minute * 60 + *second;
    if (text.empty() || text == "Z")
        return date;
    double sign = text[0] == '+' ? -1 : 1;
    auto zoneHour = take(2, "+-"), zoneMinute = take(2, ":");
    if (!zoneHour || !zoneMinute || !text.empty())
        return {};
    return date + sign * (*zoneHour * 3600 + *zoneMinute * 60);
}

} // namespace vantrel
