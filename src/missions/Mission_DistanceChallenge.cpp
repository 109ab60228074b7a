#include "missions/Mission_DistanceChallenge.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(Mission_DistanceChallenge)

void Mission_DistanceChallenge::OnStartMission()
{
    Super::OnStartMission();
    m_lastDistance = 0;
}

void Mission_DistanceChallenge::OnUpdateMission()
{
    AddScoreFloat(float(CurrentDistance() - std::exchange(m_lastDistance, CurrentDistance())));
}

} // namespace vantrel
