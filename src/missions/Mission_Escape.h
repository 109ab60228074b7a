// The endless ride: down the mountain with the threat behind until it catches the hero.
#pragma once

#include "missions/Mission_Singleplayer.h"

namespace vantrel {

class Mission_Escape : public Mission_Singleplayer {
    COMPONENT(Mission_Escape, Mission_Singleplayer)
public:
    // From the start of the run.
    float threatStartDistance = -200;
    int scorePerDistance = 1;
    int scorePerDistanceHard = 4;
    // Coins. 0 for none.
    int scorePerCollectable = 10;

    bool ShowDistanceSigns() const override { return true; }
    bool ShowBestDistanceSign() const override { return true; }
    bool AllowSecondChanceItem() const override { return true; }
    bool AllowItemChallenges() const override { return true; }
    bool AllowStuntPoints() const override { return true; }

protected:
    void OnStartMission() override;
    void OnUpdateMission() override;
    void InvokeSpawnPlayer() override;
    void OnIncrementCoinCount(int count) override;

private:
    float m_currentScorePerDistance = 0;
    int m_lastDistance = 0;
};

} // namespace vantrel
