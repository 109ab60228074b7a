#include "ui/missions/Mission_DistanceChallenge.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "scoring/challenges/Challenge.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission_FailChallenges, failChallenges)
FIELDS(Mission_DistanceChallenge)
FIELDS(Mission_TimeChallenge, threatStartDistance)

// A challenge whose requirements aren't met is never complete.
std::string Mission_FailChallenges::FindFault() const
{
    for (const Ref<Challenge>& challenge : failChallenges) {
        if (!challenge)
            return "failChallenges: one is missing";
        const auto& needed = challenge->baseRequirements;
        if (needed.rank > 0 || !needed.items.empty() || !needed.missions.empty())
            return "failChallenges: " + challenge->Name() + " has requirements, so that the run might never end";
    }
    return {};
}

void Mission_FailChallenges::OnStartMission()
{
    Super::OnStartMission();
    for (const Ref<Challenge>& challenge : failChallenges)
        m_challengeInstances.push_back(InstantiateChallenge(*challenge, false));
}

void Mission_FailChallenges::OnStopMission(StopMissionResult result)
{
    for (const Ref<Challenge>& challenge : std::exchange(m_challengeInstances, {}))
        DestroyChallenge(challenge);
    Super::OnStopMission(result);
}

void Mission_FailChallenges::OnUpdateMission()
{
    if (std::any_of(m_challengeInstances.begin(), m_challengeInstances.end(),
                    [](const auto& challenge) { return !challenge || challenge->CompletionRatio() >= 1; }))
        Finish();
}

void Mission_DistanceChallenge::OnStartMission()
{
    Super::OnStartMission();
    m_lastDistance = 0;
}

void Mission_DistanceChallenge::OnUpdateMission()
{
    AddScoreFloat(float(CurrentDistance() - std::exchange(m_lastDistance, CurrentDistance())));
    Super::OnUpdateMission();
}

// Milliseconds.
void Mission_TimeChallenge::OnUpdateMission()
{
    AddScoreFloat(Time::Delta() * 1000);
    Super::OnUpdateMission();
}

void Mission_TimeChallenge::InvokeSpawnPlayer()
{
    Super::InvokeSpawnPlayer();
    Location::Instance()->SpawnThreat(StartPos().x + threatStartDistance);
}

} // namespace vantrel
