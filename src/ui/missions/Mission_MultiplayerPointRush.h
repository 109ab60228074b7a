// The first to collect enough points wins, and each fall costs some.
#pragma once

#include "ui/missions/Mission_Multiplayer.h"

namespace vantrel {

class Collectable_Point;

class Mission_MultiplayerPointRush : public Mission_Multiplayer {
    COMPONENT(Mission_MultiplayerPointRush, Mission_Multiplayer)
public:
    int pointsLostOnTumble = 5;
    // Appears where the hero has fallen, if the player had points to lose.
    Ref<Object> losePointsEffect;

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateServer() override;

private:
    void OnCollect(Collectable_Point&);
    void OnPlayerAdded(Player& player, Player* oldPlayer);
};

} // namespace vantrel
