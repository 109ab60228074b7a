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

#include <iterator>
#include <sstream>

namespace vantrel {

FIELDS(ChallengeManager, speechOnFirstToComplete)

static constexpr const char* DontShowKey = "dont_auto_show_challenges";
static constexpr const char* UnopenedKey = "unopened_presents";

void ChallengeManager::OnCreated()
{
    Super::OnCreated();
    std::istringstream names(Preferences::GetString(UnopenedKey));
    m_unopened.insert(std::istream_iterator<std::string>(names), {});
}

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
    // The player sees no box for what he has already.
    bool isNew = reward.IsNew();
    reward.GiveToPlayer(transactionId);
    if (isNew && m_unopened.insert(transactionId).second)
        StoreUnopened();
}

void ChallengeManager::SetOpened(const std::string& transactionId)
{
    if (m_unopened.erase(transactionId) > 0)
        StoreUnopened();
}

void ChallengeManager::StoreUnopened() const
{
    std::string names;
    for (const std::string& name : m_unopened)
        names += name + " ";
    Preferences::SetString(UnopenedKey, names);
}

void ChallengeManager::FinaliseStartingMounts()
{
    for (const Ref<MissionStartingMount>& mount : Mission::Instance()->startingMounts)
        if (mount->IsComplete() && !mount->IsFinalised())
            mount->SetIsFinalised(true);
}

} // namespace vantrel
