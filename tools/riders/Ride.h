// One ride of a scripted rider from the title to his end, and what is written down about it.
#pragma once

#include "tools/riders/Notes.h"
#include "tools/riders/Rider.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace vantrel {

struct PieceRecord {
    int ridden = 0;
    // How often it hurt him or nearly stopped him.
    int failed = 0;
};

struct RideRecord {
    double seconds = 0;
    double secondsInAir = 0;
    int metres = 0;
    int coins = 0;
    int points = 0;
    int medals = 0;
    // When the goal was reached; 0 for never.
    double goalAfter = 0;
    bool isCaught = false;
    // Not caught, and for 20 s he hardly moved.
    std::string stuckOn;
    // Frames by speed in whole units a second.
    std::vector<int> speeds = std::vector<int>(120);
    // By the address of the piece of slope.
    std::map<std::string, PieceRecord> pieces;
    // By what they were given for. The rest is for metres and coins.
    std::map<std::string, int> pointsFor;

    std::string ToText() const;
    static RideRecord FromText(const std::string& text);
};

// Seconds. A slow computer's are long.
inline double RideFrameLasts = 1.0 / 60;

struct RideSettings {
    std::string mission;
    double mostSeconds = 0;
    // What he is given to wear and ride: names with commas in between.
    std::string worn;
    // The address of the only goal that is open to him. He rides mirrored if it asks for that.
    std::string goal;
    NoteSettings notes;
    // For `rhythm`, who draws his own without it.
    std::optional<Rhythm> rhythm;
};

// In a game that has just begun.
RideRecord Ride(const Skill& skill, uint32_t seed, const RideSettings& settings);

} // namespace vantrel
