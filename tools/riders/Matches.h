// Whole matches in the whole game, from the title through lobby and ride to the podium and back into the lobby. Each
// player is a process with a save game and a scripted rider of its own.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace vantrel {

// What may happen to somebody. A lost line ends without a word; the host's is that of all others.
enum class MatchTrouble { None, Pause, Close, Kill, Cut };

struct MatchTrial {
    int players = 4;
    int matches = 1;
    // Names of missions, in turn.
    std::vector<std::string> missions;
    // Where all games of this trial find the host. Each trial has another, and so a network of its own.
    std::string address;
    uint32_t seed = 1;
    // One for each player, with commas in between. Where there are more players, the names repeat.
    std::string riders = "good,fair";
    // In each match the last player loses his line once, and comes back.
    bool cutsLine = false;
    // In the last match the last player's game is killed.
    bool killsLast = false;
    // All that the last player sends and hears comes late and in pieces, and in each match nothing at all for 20 s.
    bool hasBadLine = false;
    // Players leave and come as they like; only the host stays.
    bool isRestless = false;
    // This happens once to this player, while all see this screen. Then the others say what has become of it.
    MatchTrouble trouble = MatchTrouble::None;
    int troubledPlayer = 0;
    int troubledScreen = 0;
    // Seconds of the ride until the last player's line is cut or stands still, or his game is killed.
    double secondsToTrouble = 45;
    // The points and seconds that end a match; 0 for the mission's own.
    int maxPoints = 0;
    float gameDuration = 0;
    // What all see at the same moments is saved under this name with player and number behind it.
    std::string picture;
};

// A match as one of its players saw it.
struct MatchRecord {
    // Which match it was, from 1 on. Only restless players miss some.
    int number = 0;
    std::string mission;
    // From the start of the ride to the podium.
    double seconds = 0;
    // By name: "Mira 1. with 6, Otto 2. with 3"
    std::string result;
    // Who came back, and his points before and after: "5 -> 5"
    std::string comeback;
};

// The records of each player. They end where something went wrong for him, which is told on the terminal. The program
// starts itself once for each player, and begins with PlayInMatch.
std::vector<std::vector<MatchRecord>> PlayMatches(const MatchTrial& trial);

// For restless players: empty when all who were at a podium have seen the same winners there.
std::string FindDisagreement(const MatchTrial& trial, const std::vector<std::vector<MatchRecord>>& records);

// Plays, if this process was started for one of the players, and returns true when he is through.
bool PlayInMatch();

// Empty when all have seen the same from beginning to end.
std::string FindDifference(const MatchTrial& trial, const std::vector<std::vector<MatchRecord>>& records);

} // namespace vantrel
