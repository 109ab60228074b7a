// What every board of scores offers, wherever its rows come from.
#pragma once

#include <memory>
#include <string>

namespace vantrel {

class MissionMedal;

// Stored by number.
enum class Difficulty { Unknown, Easy, Hard };

struct DifficultyUtils {
    static Difficulty DifficultyFromInt(int value)
    {
        return value >= 0 && value <= int(Difficulty::Hard) ? Difficulty(value) : Difficulty::Easy;
    }
};

// Scores in seconds are kept in milliseconds. Stored by name, like the sorting.
enum class LeaderboardUnits { Point, Second, Metre };

// Descending: a higher score is better.
enum class LeaderboardSorting { Descending, Ascending };

enum class LeaderboardEntryCategory { SaveGame, Medal, Dummy, Online };

class ILeaderboardEntry {
public:
    virtual ~ILeaderboardEntry() = default;
    virtual LeaderboardEntryCategory Category() const = 0;
    virtual const std::string& IconName() const = 0;
    virtual const std::string& PlayerId() const = 0;
    virtual const std::string& PlayerName() const = 0;
    virtual int Score() const = 0;
    virtual Difficulty GetDifficulty() const = 0;
    // Null for rows that aren't medals.
    virtual MissionMedal* Medal() const = 0;
};

class ILeaderboard {
public:
    virtual ~ILeaderboard() = default;
    virtual LeaderboardUnits Units() const = 0;
    virtual LeaderboardSorting Sorting() const = 0;
    virtual int EntryCount() const = 0;
    // 0 is the best. Rows may be kept beyond the board.
    virtual std::shared_ptr<ILeaderboardEntry> GetEntry(int index) const = 0;
};

} // namespace vantrel
