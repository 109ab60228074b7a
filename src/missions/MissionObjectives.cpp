#include "missions/MissionObjectives.h"

#include "core/BundleManager.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "presentation/audio/SoundKinds.h"
#include "presentation/models/Model.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIModel.h"

namespace vantrel {

FIELDS(MissionMedal, mission, score, iconName, description, rewardStars, reward)
FIELDS(MissionStartingMount, itemSetName, mission, displayName, selectTitle, requiredStars, startingMountAssetRef,
       startingMountName, model, bundles, signModel, signMapOffset, signBundles)

std::string MissionMedal::Description() const { return GUIUtils::GetTermTranslation(description); }
LeaderboardUnits MissionMedal::ScoreUnits() const { return mission->Units(); }

bool MissionMedal::IsComplete() const
{
    auto board = SaveGameManager::IsLoaded() ? SaveGameManager::GetLeaderboard(mission->Name()) : nullptr;
    return board && board->BestEntry() &&
           LeaderboardUtils::IsScoreBetter(board->Sorting(), board->BestEntry()->Score(), score);
}

bool MissionMedal::IsFinalised() const
{
    return SaveGameManager::IsLoaded() && SaveGameManager::GetMedalIsFinalised(mission->Name(), Name());
}
void MissionMedal::SetIsFinalised(bool isFinalised)
{
    SaveGameManager::SetMedalIsFinalised(mission->Name(), Name(), isFinalised);
    // The local board shows the medals that are still to be won.
    Ref<LeaderboardManager> boards = LeaderboardManager::Instance();
    if (auto group = boards ? boards->GetLeaderboardGroup(mission->Name()) : nullptr)
        group->ClearGeneratedLocalLeaderboard();
}

std::string MissionMedal::UniqueId() const { return mission->Name() + "-" + Name(); }

GUIModel* MissionStartingMount::GetModel() const { return model; }
std::string MissionStartingMount::AnalyticsDescription() const { return mission->Name() + "-" + startingMountName; }
void MissionStartingMount::GiveToPlayer(const std::string&) { mission->Loadout().SelectStartingMount(*this); }
std::string MissionStartingMount::IconName() const { return mission->iconName; }

bool MissionStartingMount::IsComplete() const
{
    return mission->CurrentStars() + mission->PendingStars() >= requiredStars;
}

bool MissionStartingMount::IsFinalised() const
{
    return requiredStars == 0 ||
           (SaveGameManager::IsLoaded() && SaveGameManager::GetStartingMountIsFinalised(mission->Name(), Name()));
}
void MissionStartingMount::SetIsFinalised(bool isFinalised)
{
    SaveGameManager::SetStartingMountIsFinalised(mission->Name(), Name(), isFinalised);
}

std::string MissionStartingMount::UniqueId() const { return mission->Name() + "-" + Name(); }

std::string MissionStartingMount::SelectionIconName() const
{
    ItemSet* set = itemSetName.empty() ? nullptr : ItemManager::Instance()->GetItemSet(itemSetName);
    Item* item = set && set->EquippedItem() ? set->EquippedItem() : set ? set->DefaultItem() : nullptr;
    return item ? item->iconName : iconName;
}

void MissionStartingMount::SendVOEvent2D(VOEvent)
{
    if (model)
        model->SendVOEvent2D(VOEvent::Select, true);
}

} // namespace vantrel
