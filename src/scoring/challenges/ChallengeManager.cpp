#include "scoring/challenges/ChallengeManager.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "net/SpeechBag.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"

namespace vantrel {

FIELDS(ChallengeManager, speechOnFirstToComplete)

static constexpr const char* DontShowKey = "dont_auto_show_challenges";

bool ChallengeManager::AutoShowChallenges() { return Preferences::GetInt(DontShowKey) == 0; }
void ChallengeManager::SetAutoShowChallenges(bool autoShow) { Preferences::SetInt(DontShowKey, autoShow ? 0 : 1); }

void ChallengeManager::CountStars()
{
    m_totalMaxStars = m_totalCurrentStars = 0;
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        CountStars(set);
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions) {
        m_totalMaxStars += mission->MaxStars();
        m_totalCurrentStars += mission->CurrentStars();
    }
}

void ChallengeManager::CountStars(const ItemSet& itemSet)
{
    for (const Ref<Item>& item : itemSet.items) {
        m_totalMaxStars += item->MaxStars();
        m_totalCurrentStars += item->CurrentStars();
    }
}

std::vector<IObjective*> ChallengeManager::GetAllUnfinalisedObjectives() const
{
    std::vector<IObjective*> objectives;
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        for (const Ref<Item>& item : set.items)
            item->GetAllUnfinalisedObjectives(objectives);
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions)
        mission->GetAllUnfinalisedObjectives(objectives);
    for (const Ref<Mission>& mission : MissionManager::Instance()->eventMissions)
        mission->GetAllUnfinalisedObjectives(objectives);
    return objectives;
}

void ChallengeManager::FinaliseObjective(IObjective& objective)
{
    objective.SetIsFinalised(true);
    if (objective.RewardStars() > 0)
        RankManager::Instance()->GiveReachedRewards();
    else if (Reward* reward = objective.GetReward())
        Instance()->Give(*reward, objective.UniqueId());
    else
        Log::Error("Objective is complete but has no reward: ", objective.Description());
    SaveGameManager::Save();
}

void ChallengeManager::Give(Reward& reward, const std::string& transactionId)
{
    if (SaveGameManager::HasTransaction(transactionId))
        return;
    reward.GiveToPlayer(transactionId);
    m_unopened.insert(transactionId);
}

void ChallengeManager::FinaliseStartingMounts()
{
    for (const Ref<MissionStartingMount>& mount : Mission::Instance()->startingMounts)
        if (mount->IsComplete() && !mount->IsFinalised())
            mount->SetIsFinalised(true);
}

} // namespace vantrel
