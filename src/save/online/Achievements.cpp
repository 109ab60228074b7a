#include "save/online/Achievements.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "missions/Mission.h"
#include "save/ProgressRecords.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"

namespace vantrel {

FIELDS(OnlineAchievement_AttainRank, requiredRank)
FIELDS(OnlineAchievement_PlayMission, missions)

void OnlineAchievement_AttainRank::DoLoad()
{
    ListenForLife(RankManager::Loaded, &OnlineAchievement_AttainRank::Check);
    Check();
}

void OnlineAchievement_AttainRank::DoUnload() { Unlisten(RankManager::Loaded, &OnlineAchievement_AttainRank::Check); }

void OnlineAchievement_AttainRank::Check()
{
    if (RankManager::Rank() >= requiredRank)
        HandleUnlocked();
}

void OnlineAchievement_PlayMission::DoLoad()
{
    ListenForLife(Mission::MissionStarted, &OnlineAchievement_PlayMission::OnMissionStarted);
    if (std::any_of(missions.begin(), missions.end(),
                    [](auto& one) { return SaveGameManager::GetItem(one->Name()).HasBeenUsed; }))
        HandleUnlocked();
}

void OnlineAchievement_PlayMission::DoUnload()
{
    Unlisten(Mission::MissionStarted, &OnlineAchievement_PlayMission::OnMissionStarted);
}

void OnlineAchievement_PlayMission::OnMissionStarted(Mission& mission)
{
    if (ListUtils::FindByName(missions, mission.Name()))
        HandleUnlocked();
}

} // namespace vantrel
