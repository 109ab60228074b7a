// Runs for distance or time that end as soon as the player does what he mustn't.
#pragma once

#include "ui/missions/Mission_Singleplayer.h"

namespace vantrel {

// Its challenges tell what must not be done: the first that is complete ends the run.
class Mission_FailChallenges : public Mission_Singleplayer {
    COMPONENT(Mission_FailChallenges, Mission_Singleplayer)
public:
    ChallengeList failChallenges;

    std::string FindFault() const override;

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    // Overrides call this one last.
    void OnUpdateMission() override;

private:
    ChallengeList m_challengeInstances;
};

class Mission_DistanceChallenge : public Mission_FailChallenges {
    COMPONENT(Mission_DistanceChallenge, Mission_FailChallenges)
public:
    bool ShowDistanceSigns() const override { return true; }
    bool ShowBestDistanceSign() const override { return true; }
    LeaderboardUnits Units() const override { return LeaderboardUnits::Metre; }

protected:
    void OnStartMission() override;
    void OnUpdateMission() override;

private:
    int m_lastDistance = 0;
};

class Mission_TimeChallenge : public Mission_FailChallenges {
    COMPONENT(Mission_TimeChallenge, Mission_FailChallenges)
public:
    // Where the threat begins, in metres from the start of the run.
    float threatStartDistance = -200;

    bool ShowDistanceSigns() const override { return false; }
    bool ShowBestDistanceSign() const override { return false; }
    LeaderboardUnits Units() const override { return LeaderboardUnits::Second; }

protected:
    void OnUpdateMission() override;
    void InvokeSpawnPlayer() override;
};

} // namespace vantrel
