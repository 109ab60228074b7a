// What a mission has to reach: challenges, medals, scores of others.
#include "core/GUIUtils.h"
#include "core/TransformUtils.h"
#include "engine/system/Log.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "scoring/challenges/Challenge.h"

namespace vantrel {

int Mission::TokensToRestart() const
{
    bool isFree = maxScoreForTokenFreeRestart != 0 &&
                  !LeaderboardUtils::IsScoreBetter(Sorting(), Score(), maxScoreForTokenFreeRestart);
    return isFree ? 0 : tokensToPlay;
}

int Mission::MaxStars() const
{
    int stars = Super::MaxStars();
    for (const Ref<MissionMedal>& medal : medals)
        stars += medal->rewardStars;
    return stars;
}

int Mission::CurrentStars() const
{
    int stars = Super::CurrentStars();
    for (const Ref<MissionMedal>& medal : medals)
        stars += medal->IsFinalised() ? medal->rewardStars : 0;
    return stars;
}

// One for each medal, whatever it brings.
int Mission::PendingStars() const
{
    int stars = Super::PendingStars();
    for (const Ref<MissionMedal>& medal : medals)
        stars += medal->IsComplete() && !medal->IsFinalised();
    return stars;
}

void Mission::GetAllUnfinalisedObjectives(std::vector<IObjective*>& objectives) const
{
    Super::GetAllUnfinalisedObjectives(objectives);
    for (const Ref<MissionMedal>& medal : medals)
        if (medal->IsComplete() && !medal->IsFinalised())
            objectives.push_back(medal);
    for (const Ref<MissionStartingMount>& mount : startingMounts)
        if (!mount)
            Log::Error("Null starting mount on mission: ", Name());
        else if (mount->IsComplete() && !mount->IsFinalised())
            objectives.push_back(mount);
}

Challenge* Mission::InstantiateChallenge(Challenge& challenge, bool useSaveGameState)
{
    bool canBePlayed = challenge.HasBasicRequirements();
    Challenge* instance = TransformUtils::Instantiate(&challenge, &GetTransform());
    instance->SetEnabled(canBePlayed);
    ListenForLife(instance->OnChallengeComplete, &Mission::OnChallengeComplete);
    ListenForLife(instance->OnChallengeIncrement, &Mission::OnChallengeIncrement);
    if (!useSaveGameState)
        instance->DeleteSaveGameState();
    instance->Load();
    return instance;
}

void Mission::DestroyChallenge(Challenge* instance)
{
    if (!instance)
        return;
    Unlisten(instance->OnChallengeComplete, &Mission::OnChallengeComplete);
    Unlisten(instance->OnChallengeIncrement, &Mission::OnChallengeIncrement);
    engine::Destroy(&instance->GetObject());
}

MissionMedal* Mission::GetBestAchievedMedal() const
{
    MissionMedal* best = nullptr;
    for (const Ref<MissionMedal>& medal : medals)
        if (medal->IsComplete() && (!best || LeaderboardUtils::IsScoreBetter(Sorting(), medal->score, best->score)))
            best = medal;
    return best;
}

MissionMedal* Mission::GetNextTargetMedal() const
{
    for (const Ref<MissionMedal>& medal : medals)
        if (!medal->IsComplete() && !medal->IsFinalised())
            return medal;
    return nullptr;
}

std::vector<TargetScore> Mission::GenerateTargetScores(const ILeaderboard* friendsLeaderboard,
                                                       const ILeaderboardEntry* personalBest)
{
    std::vector<TargetScore> targets;
    if (Sorting() == LeaderboardSorting::Ascending)
        return targets;
    if (personalBest)
        m_personalBestScore = std::max(m_personalBestScore, personalBest->Score());
    if (!friendsLeaderboard)
        Log::Warning("[Scores] Friend leaderboard [", MissionId(),
                     "] was not available; friend scores will not show in notifications");
    int friendCount = friendsLeaderboard ? std::min(friendsLeaderboard->EntryCount(), MaxFriendsInSummaryBoard) : 0;
    for (int i = 0; i < friendCount; i++) {
        auto entry = friendsLeaderboard->GetEntry(i);
        if (entry->PlayerId() != LocalPlayerId && entry->Score() > m_personalBestScore)
            targets.push_back({TargetScoreSource::Friend, entry->Score(), entry->PlayerName(), entry->PlayerId(),
                               entry->IconName(), 0, nullptr});
    }
    if (m_personalBestScore != 0)
        targets.push_back({TargetScoreSource::Friend, m_personalBestScore,
                           GUIUtils::GetTermTranslation(PersonalBestText), "",
                           personalBest ? personalBest->IconName() : "", 0, nullptr});
    for (const Ref<MissionMedal>& medal : medals)
        if (!medal->IsWon() && medal->score > m_personalBestScore)
            targets.push_back({TargetScoreSource::Medal, medal->score, GUIUtils::GetTermTranslation(medal->description),
                               "", medal->iconName, medal->rewardStars, medal->reward});
    std::stable_sort(targets.begin(), targets.end(),
                     [](const TargetScore& a, const TargetScore& b) { return a.Score < b.Score; });
    return targets;
}

} // namespace vantrel
