// What a run is measured by: the player's best so far, his friends' scores and the mission's medals. And what is
// written down of it.
#pragma once

#include "core/Common.h"
#include "missions/TargetScore.h"

#include <memory>

namespace vantrel {

class ILeaderboard;
class ILeaderboardEntry;
class LeaderboardGroup;
class Mission;
class MissionMedal;
class SaveGameLeaderboardEntry;
struct LoadedLeaderboard;

class RunScores {
public:
    // This many friends' scores can be targets during a run.
    static constexpr int MaxFriendsInSummaryBoard = 20;
    static constexpr const char* PersonalBestText = "PERSONAL_BEST";
    // The player's own row on a friends' board has this id.
    static constexpr const char* LocalPlayerId = "not implemented";

    explicit RunScores(Mission& mission) : m_mission(mission) {}

    // Friends' scores have come: all that this run can beat, the nearest first.
    static inline StaticEvent<const std::vector<TargetScore>&> TargetScoresLoaded;

    // Between these two it waits for the scores of friends.
    void LinkLeaderboardGroup();
    void UnlinkLeaderboardGroup();

    // The best of those that are reached, and the first that isn't. Null for none.
    MissionMedal* GetBestAchievedMedal() const;
    MissionMedal* GetNextTargetMedal() const;
    // The next one first.
    std::vector<TargetScore> GenerateTargetScores(const ILeaderboard* friendsLeaderboard,
                                                  const ILeaderboardEntry* personalBest);

    // The run's row for the board, which isn't entered yet.
    std::shared_ptr<SaveGameLeaderboardEntry> TakeResult(int score);
    // A player who gives up keeps what the ride has ticked off before his eyes: his own best, or a medal.
    bool KeepBeatenScore();

private:
    Delegate<void(const LoadedLeaderboard&)> FriendsLeaderboardLoaded();

    Mission& m_mission;
    std::shared_ptr<LeaderboardGroup> m_leaderboardGroup;
    int m_personalBestScore = 0;
};

} // namespace vantrel
