// One ride of a scripted rider from the title to his end, and what is written down about it.
#pragma once

#include "tools/riders/Notes.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace vantrel {

struct Skill;

struct PieceRecord {
    int ridden = 0;
    // Of these, he was hurt or came nearly to a stop.
    int failed = 0;
};

struct RideRecord {
    double seconds = 0;
    double secondsInAir = 0;
    int metres = 0;
    int coins = 0;
    int points = 0;
    int medals = 0;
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

// In a game that has just begun. He is given what he shall wear, if it has a name.
RideRecord Ride(const Skill& skill, uint32_t seed, const std::string& mission, double mostSeconds,
                const std::string& worn = "", const NoteSettings& notes = {});

} // namespace vantrel
