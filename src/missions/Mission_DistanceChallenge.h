// As far as he gets, with nothing behind him.
#pragma once

#include "missions/Mission_Singleplayer.h"

namespace vantrel {

class Mission_DistanceChallenge : public Mission_Singleplayer {
    COMPONENT(Mission_DistanceChallenge, Mission_Singleplayer)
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

} // namespace vantrel
