#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"

namespace vantrel {

static void Complete(Challenge& challenge, bool finalise)
{
    if (!challenge.IsComplete())
        challenge.Complete();
    if (finalise)
        challenge.SetIsFinalised(true);
}

void ChallengeManager::DebugCompleteChallenges(const std::vector<Ref<Challenge>>& challenges)
{
    for (const Ref<Challenge>& challenge : challenges)
        if (!challenge->IsComplete())
            Complete(*challenge, true);
}

void ChallengeManager::DebugCompleteChallenges(const ItemSet& itemSet)
{
    for (const Ref<Item>& item : itemSet.items)
        DebugCompleteChallenges(item->challenges);
}

// Adds one score that is enough for all missing medals.
void ChallengeManager::DebugCompleteMedals(Mission& mission)
{
    int better = mission.Sorting() == LeaderboardSorting::Descending ? 1 : -1;
    std::optional<int> score;
    for (const Ref<MissionMedal>& medal : mission.medals) {
        if (!medal->IsComplete() &&
            (!score || LeaderboardUtils::IsScoreBetter(mission.Sorting(), medal->score, *score)))
            score = medal->score;
        medal->SetIsFinalised(true);
    }
    const Item* avatar = ItemManager::LocalPlayerAvatar();
    if (score)
        SaveGameManager::AddLeaderboardEntry(
            mission.MissionId(), SaveGameManager::GenerateLeaderboardEntry(avatar ? avatar->iconName : "",
                                                                           SaveGameManager::LocalPlayerName(),
                                                                           *score + better, Difficulty::Easy, "debug"));
}

void ChallengeManager::DebugCompleteChallenges()
{
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        DebugCompleteChallenges(set);
    for (const Ref<Mission>& mission : MissionManager::Instance()->mainMissions) {
        DebugCompleteChallenges(mission->challenges);
        DebugCompleteMedals(*mission);
        for (const Ref<MissionStartingMount>& mount : mission->startingMounts)
            mount->SetIsFinalised(true);
    }
    CountStars();
}

void ChallengeManager::DebugCompleteAll()
{
    DebugCompleteChallenges();
    DebugRefresh();
}

void ChallengeManager::DebugRefresh()
{
    RankManager::Instance()->Load();
    ItemManager::Instance()->Load(true);
    ItemManager::Instance()->RefreshCurrentCosts();
    MissionManager::Load();
    DebugRefreshed.Raise();
}

void ChallengeManager::DebugCompleteCurrentLevel(bool finalise)
{
    const RankManager& ranks = *RankManager::Instance();
    const RankManager::RankDescriptor* rank = ranks.CurrentRankDescriptor();
    int missing = rank ? rank->starsToComplete - ranks.StarsForCurrentRank() : 0;
    while (missing > 0) {
        Mission::ChallengeList list = Mission::Instance()->GenerateChallengeList();
        if (list.empty())
            break;
        for (size_t i = 0; i < list.size() && missing > 0; i++, missing--)
            Complete(*list[i], finalise);
    }
    if (finalise)
        FinaliseStartingMounts();
    DebugRefresh();
}

void ChallengeManager::DebugCompleteCurrentMission(bool finalise, bool bothDirections)
{
    const Mission& mission = *Mission::Instance();
    for (const Ref<Challenge>& challenge : mission.challenges)
        if (bothDirections || challenge->mirrorMode == mission.Loadout().MirrorMode())
            Complete(*challenge, finalise);
    if (finalise)
        FinaliseStartingMounts();
    DebugRefresh();
}

void ChallengeManager::DebugCompleteNextChallenge(bool finalise)
{
    Mission::ChallengeList list = Mission::Instance()->GenerateChallengeList();
    if (!list.empty())
        Complete(*list[0], finalise);
    if (finalise)
        FinaliseStartingMounts();
    DebugRefresh();
}

} // namespace vantrel
