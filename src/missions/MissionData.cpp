// What a mission has to reach: challenges and medals.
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

// A medal counts as one, however many stars it brings.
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

} // namespace vantrel
