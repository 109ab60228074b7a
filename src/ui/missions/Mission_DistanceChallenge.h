// As far as he gets, or as long as he stays ahead, without doing what he mustn't: the first of these challenges that is
// complete ends the run.
#pragma once

#include "ui/missions/Mission_Singleplayer.h"

namespace vantrel {

class Mission_DistanceChallenge : public Mission_Singleplayer {
    COMPONENT(Mission_DistanceChallenge, Mission_Singleplayer)
public:
    ChallengeList failChallenges;

    bool ShowDistanceSigns() const override { return true; }
    bool ShowBestDistanceSign() const override { return true; }
    LeaderboardUnits Units() const override { return LeaderboardUnits::Metre; }
    std::string FindFault() const override;

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override;

private:
    ChallengeList m_challengeInstances;
    int m_lastDistance = 0;
};

class Mission_TimeChallenge : public Mission_Singleplayer {
    COMPONENT(Mission_TimeChallenge, Mission_Singleplayer)
public:
    ChallengeList failChallenges;
    // From the start of the run.
    float threatStartDistance = -200;

    bool ShowDistanceSigns() const override { return false; }
    bool ShowBestDistanceSign() const override { return false; }
    LeaderboardUnits Units() const override { return LeaderboardUnits::Second; }
    std::string FindFault() const override;

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override;
    void InvokeSpawnPlayer() override;

private:
    ChallengeList m_challengeInstances;
};

} // namespace vantrel
