// Dates are seconds since 1970 in universal time, as Time::WallClock gives them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace vantrel {

struct TimeUtils {
    // The first second of the year 1: a date that was never set.
    static constexpr double SmallestDate = -62135596800.0;

    // Whole seconds, rounded down.
    static int ConvertToUnixTimestamp(double date);
    static int GetCurrentUnixTimestamp();

    // "2024-03-05T17:04:09": sorted as texts, dates are sorted by time.
    static std::string ToSortable(double date);
    // The same form, also with a blank for the T, without a time of day, or with a zone ("Z", "+02:00") at its end.
    static std::optional<double> Parse(std::string_view text);
};

} // namespace vantrel
