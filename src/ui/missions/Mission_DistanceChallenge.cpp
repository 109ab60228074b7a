#include "ui/missions/Mission_DistanceChallenge.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "scoring/challenges/Challenge.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission_DistanceChallenge, failChallenges)
FIELDS(Mission_TimeChallenge, failChallenges, threatStartDistance)

static bool HasFailed(const Mission::ChallengeList& instances)
{
    return std::any_of(instances.begin(), instances.end(),
                       [](const auto& challenge) { return !challenge || challenge->CompletionRatio() >= 1; });
}

// One that can't be played is never complete.
static std::string FindFaultIn(const Mission::ChallengeList& failChallenges)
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

std::string Mission_DistanceChallenge::FindFault() const { return FindFaultIn(failChallenges); }
std::string Mission_TimeChallenge::FindFault() const { return FindFaultIn(failChallenges); }

void Mission_DistanceChallenge::OnStartMission()
{
    Super::OnStartMission();
    m_lastDistance = 0;
    for (const Ref<Challenge>& challenge : failChallenges)
        m_challengeInstances.push_back(InstantiateChallenge(*challenge, false));
}

void Mission_DistanceChallenge::OnStopMission(StopMissionResult result)
{
    for (const Ref<Challenge>& challenge : std::exchange(m_challengeInstances, {}))
        DestroyChallenge(challenge);
    Super::OnStopMission(result);
}

void Mission_DistanceChallenge::OnUpdateMission()
{
    AddScoreFloat(float(CurrentDistance() - std::exchange(m_lastDistance, CurrentDistance())));
    if (HasFailed(m_challengeInstances))
        Finish();
}

void Mission_TimeChallenge::OnStartMission()
{
    Super::OnStartMission();
    for (const Ref<Challenge>& challenge : failChallenges)
        m_challengeInstances.push_back(InstantiateChallenge(*challenge, false));
}

void Mission_TimeChallenge::OnStopMission(StopMissionResult result)
{
    for (const Ref<Challenge>& challenge : std::exchange(m_challengeInstances, {}))
        DestroyChallenge(challenge);
    Super::OnStopMission(result);
}

// Milliseconds.
void Mission_TimeChallenge::OnUpdateMission()
{
    AddScoreFloat(Time::Delta() * 1000);
    if (HasFailed(m_challengeInstances))
        Finish();
}

void Mission_TimeChallenge::InvokeSpawnPlayer()
{
    Super::InvokeSpawnPlayer();
    Location::Instance()->SpawnThreat(StartPos().x + threatStartDistance);
}

} // namespace vantrel
