#include "ui/missions/Mission_MultiplayerPointRush.h"

#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetServer.h"
#include "net/ServerBlackboard.h"
#include "player/PlayerManager.h"
#include "player/Player_Tumble.h"
#include "threats/Collectable.h"

namespace vantrel {

FIELDS(Mission_MultiplayerPointRush, pointsLostOnTumble, losePointsEffect)

void Mission_MultiplayerPointRush::OnStartMission()
{
    Super::OnStartMission();
    Listen(Collectable_Point::OnCollectPoint, &Mission_MultiplayerPointRush::OnCollect);
    Listen(PlayerManager::PlayerAdded, &Mission_MultiplayerPointRush::OnPlayerAdded);
}

void Mission_MultiplayerPointRush::OnStopMission(StopMissionResult result)
{
    Unlisten(Collectable_Point::OnCollectPoint, &Mission_MultiplayerPointRush::OnCollect);
    Unlisten(PlayerManager::PlayerAdded, &Mission_MultiplayerPointRush::OnPlayerAdded);
    Super::OnStopMission(result);
}

void Mission_MultiplayerPointRush::OnUpdateServer()
{
    Super::OnUpdateServer();
    ServerBlackboard& match = *NetServer::Instance()->GetServerBlackboard();
    if (match.ScreenState() == BlackboardScreenState::Game)
        UpdateTimeUntilPodium(match);
}

void Mission_MultiplayerPointRush::OnCollect(Collectable_Point&)
{
    NetClient::Instance()->GetClientBlackboard()->AddPoints(1);
}

void Mission_MultiplayerPointRush::OnPlayerAdded(Player& player, Player*)
{
    if (!player.As<Player_Tumble>())
        return;
    ClientBlackboard& match = *NetClient::Instance()->GetClientBlackboard();
    bool hadPoints = match.GetPoints() > 0;
    match.AddPoints(-pointsLostOnTumble);
    if (hadPoints && losePointsEffect)
        Pool::Spawn(losePointsEffect, player.GetTransform().WorldPosition(), Quat());
}

} // namespace vantrel
