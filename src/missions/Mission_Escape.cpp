#include "missions/Mission_Escape.h"

#include "engine/content/Fields.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/StuntManager.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission_Escape, threatStartDistance, scorePerDistance, scorePerDistanceHard, scorePerCollectable)

void Mission_Escape::OnStartMission()
{
    Super::OnStartMission();
    bool isEasy = RankManager::CurrentDifficulty() == Difficulty::Easy;
    m_currentScorePerDistance = float(isEasy ? scorePerDistance : scorePerDistanceHard);
    m_lastDistance = 0;
}

// Metres are paid at the combo that runs while they are covered.
void Mission_Escape::OnUpdateMission()
{
    if (m_currentScorePerDistance <= 0)
        return;
    int distance = CurrentDistance();
    AddScoreFloat(m_currentScorePerDistance * float(distance - m_lastDistance) *
                  float(std::max(1, StuntManager::CurrentCombo())));
    m_lastDistance = distance;
}

void Mission_Escape::OnIncrementCoinCount(int count)
{
    if (scorePerCollectable > 0)
        AddScore(count * scorePerCollectable * std::max(1, StuntManager::CurrentCombo()), false);
}

void Mission_Escape::InvokeSpawnPlayer()
{
    Super::InvokeSpawnPlayer();
    Location::Instance()->SpawnThreat(StartPos().x + threatStartDistance);
}

} // namespace vantrel
