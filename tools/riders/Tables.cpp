#include "tools/riders/Tables.h"

#include "tools/riders/Ride.h"
#include "tools/riders/Rider.h"

#include <algorithm>
#include <cstdio>

namespace vantrel {

namespace {

// What all rides of one rider have in common.
struct Summary {
    const std::vector<RideRecord>& rides;

    template <class T>
    std::vector<T> Sorted(T RideRecord::*value) const
    {
        std::vector<T> values;
        for (const RideRecord& ride : rides)
            values.push_back(ride.*value);
        std::sort(values.begin(), values.end());
        return values;
    }
    template <class T>
    T Median(T RideRecord::*value) const
    {
        return Sorted(value)[rides.size() / 2];
    }
    int Speed(double share) const
    {
        std::vector<int64_t> speeds(rides[0].speeds.size());
        int64_t all = 0;
        for (const RideRecord& ride : rides)
            for (size_t i = 0; i < speeds.size(); i++) {
                speeds[i] += ride.speeds[i];
                all += ride.speeds[i];
            }
        int64_t sum = 0;
        for (size_t i = 0; i < speeds.size(); i++)
            if ((sum += speeds[i]) >= int64_t(share * double(all)))
                return int(i);
        return 0;
    }
    void Print(const char* name) const
    {
        auto seconds = Sorted(&RideRecord::seconds);
        double all = 0, inAir = 0;
        for (const RideRecord& ride : rides) {
            all += ride.seconds;
            inAir += ride.secondsInAir;
        }
        auto at = [&](double share) { return seconds[size_t(share * double(seconds.size() - 1) + 0.5)]; };
        std::printf("%-8s%5.0f%7.0f%6.0f%6.0f to %-4.0f%8d%7d%10d%8d%6d%4d%4d%9.0f %%\n", name, seconds.front(),
                    at(0.5), seconds.back(), at(0.25), at(0.75), Median(&RideRecord::metres),
                    Median(&RideRecord::coins), Median(&RideRecord::points), Sorted(&RideRecord::points).back(),
                    Speed(0.05), Speed(0.5), Speed(0.95), 100 * inAir / std::max(all, 1.0));
    }
};

void PrintPoints(const char* name, const std::vector<RideRecord>& rides)
{
    auto medals = [&](int least) {
        return 100 * std::count_if(rides.begin(), rides.end(), [&](auto& ride) { return ride.medals >= least; }) /
               int64_t(rides.size());
    };
    std::vector<int> points;
    for (const RideRecord& ride : rides)
        points.push_back(ride.points);
    std::sort(points.begin(), points.end());
    std::printf("%-8s%4d %4d %4d %% ", name, int(medals(1)), int(medals(2)), int(medals(3)));
    for (size_t tenth = 1; tenth < 10; tenth++)
        std::printf("%5d", points[points.size() * tenth / 10] / 1000);
    std::printf("  ");
    const RideRecord& best =
        *std::max_element(rides.begin(), rides.end(), [](auto& one, auto& other) { return one.points < other.points; });
    for (auto& [stunt, points] : best.pointsFor)
        if (points * 20 > best.points)
            std::printf(" %s %d", stunt.c_str(), points);
    std::printf("\n");
}

void PrintPieces(const std::vector<RidesOf>& riders)
{
    std::map<std::string, std::vector<PieceRecord>> pieces;
    for (size_t i = 0; i < riders.size(); i++)
        for (const RideRecord& ride : riders[i].records)
            for (auto& [name, piece] : ride.pieces) {
                auto& records = pieces[name];
                records.resize(riders.size());
                records[i].ridden += piece.ridden;
                records[i].failed += piece.failed;
            }
    std::printf("\n%-34s", "Hurt or stopped, of times ridden");
    for (const RidesOf& rider : riders)
        std::printf("%14s", rider.skill->name);
    std::printf("\n");
    for (auto& [name, records] : pieces) {
        std::printf("%-34s", name.c_str());
        for (const PieceRecord& piece : records)
            if (piece.ridden > 0)
                std::printf("%5d %% of %3d", 100 * piece.failed / piece.ridden, piece.ridden);
            else
                std::printf("%14s", "");
        std::printf("\n");
    }
}

} // namespace

void PrintTables(const std::vector<RidesOf>& riders, int ridesOfEach)
{
    std::printf("%d rides of each\n\n", ridesOfEach);
    std::printf("%-8s%18s%14s%8s%7s%18s%14s%11s\n", "rider", "seconds: least,", "middle half", "metres", "coins",
                "points: median,", "speed: 5, 50,", "in the air");
    std::printf("%-8s%18s%14s%8s%7s%18s%14s\n", "", "median, most", "", "", "", "most", "95 % of time");
    for (const RidesOf& rider : riders)
        if (!rider.records.empty())
            Summary{rider.records}.Print(rider.skill->name);
    std::printf(
        "\nrider   bronze, silver, gold   thousands of points of every tenth ride; what brought the best its points, "
        "beside metres and coins\n");
    for (const RidesOf& rider : riders)
        if (!rider.records.empty())
            PrintPoints(rider.skill->name, rider.records);
    PrintPieces(riders);
}

} // namespace vantrel
