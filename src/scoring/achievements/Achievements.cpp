#include "scoring/achievements/Achievements.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"

namespace vantrel {

FIELDS(OnlineAchievement_AttainRank, requiredRank)
FIELDS(OnlineAchievement_PlayMission, missions)
FIELDS(OnlineAchievement_PurchasedMissionCount, purchasedCount)
FIELDS(OnlineAchievement_UnlockedItemCount, itemSetName, total)
FIELDS(OnlineAchievement_UsedItemCount, itemSetName, total)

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
    else
        HandleChanged(RankManager::Rank(), requiredRank);
}

void OnlineAchievement_PlayMission::DoLoad()
{
    ListenForLife(Mission::MissionStarted, &OnlineAchievement_PlayMission::OnMissionStarted);
    if (std::any_of(missions.begin(), missions.end(), [](auto& one) { return one->HasBeenUsed(); }))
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

// Listens before it checks: what is reached at once stops listening again.
void OnlineAchievement_PurchasedMissionCount::DoLoad()
{
    ListenForLife(SaveGameManager::ItemBought, &OnlineAchievement_PurchasedMissionCount::OnItemBought);
    ListenForLife(SaveGameManager::Synchronised, &OnlineAchievement_PurchasedMissionCount::Check);
    Check();
}

void OnlineAchievement_PurchasedMissionCount::DoUnload()
{
    Unlisten(SaveGameManager::ItemBought, &OnlineAchievement_PurchasedMissionCount::OnItemBought);
    Unlisten(SaveGameManager::Synchronised, &OnlineAchievement_PurchasedMissionCount::Check);
}

void OnlineAchievement_PurchasedMissionCount::Check()
{
    if (!ItemManager::Instance() || !MissionManager::Instance())
        return;
    const auto& missions = MissionManager::Instance()->mainMissions;
    auto count = int(
        std::count_if(missions.begin(), missions.end(), [](auto& one) { return one->cost > 0 && one->Unlocked(); }));
    if (count >= purchasedCount)
        HandleUnlocked();
    else
        HandleChanged(count, purchasedCount);
}

template <class Predicate>
static int CountItems(const std::string& itemSetName, Predicate predicate)
{
    const ItemSet* set = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet(itemSetName) : nullptr;
    return set ? int(std::count_if(set->items.begin(), set->items.end(), predicate)) : 0;
}

void OnlineAchievement_UnlockedItemCount::DoLoad()
{
    ListenForLife(SaveGameManager::ItemBought, &OnlineAchievement_UnlockedItemCount::OnItemBought);
    ListenForLife(SaveGameManager::Synchronised, &OnlineAchievement_UnlockedItemCount::Check);
    Check();
}

void OnlineAchievement_UnlockedItemCount::DoUnload()
{
    Unlisten(SaveGameManager::ItemBought, &OnlineAchievement_UnlockedItemCount::OnItemBought);
    Unlisten(SaveGameManager::Synchronised, &OnlineAchievement_UnlockedItemCount::Check);
}

void OnlineAchievement_UnlockedItemCount::Check()
{
    HandleChanged(
        CountItems(itemSetName, [](auto& one) { return (one->cost > 0 || one->requirements.item) && one->Unlocked(); }),
        total);
}

void OnlineAchievement_UsedItemCount::DoLoad()
{
    ListenForLife(Mission::MissionStarted, &OnlineAchievement_UsedItemCount::OnMissionStarted);
    Check();
}

void OnlineAchievement_UsedItemCount::DoUnload()
{
    Unlisten(Mission::MissionStarted, &OnlineAchievement_UsedItemCount::OnMissionStarted);
}

void OnlineAchievement_UsedItemCount::Check()
{
    HandleChanged(CountItems(itemSetName, [](auto& one) { return one->HasBeenUsed(); }), total);
}

} // namespace vantrel
