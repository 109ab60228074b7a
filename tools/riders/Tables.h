// What became of many rides, as tables on the terminal.
#pragma once

#include "tools/riders/Ride.h"

namespace vantrel {

struct RidesOf {
    const Skill* skill;
    std::vector<RideRecord> records;
};

// How long the riders lived, what brought them their points, and which pieces of slope hurt them.
void PrintTables(const std::vector<RidesOf>& riders, int ridesOfEach);

} // namespace vantrel
