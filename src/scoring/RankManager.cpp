#include "scoring/RankManager.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "presentation/audio/Sound.h"

namespace vantrel {

FIELDS(RankManager::RankDescriptor, name, starsToComplete, rankUpSound)
FIELDS(RankManager, rankDescriptors, defaultDifficulty)

void RankManager::OnCreated()
{
    Super::OnCreated();
    UpdateDifficulty();
}

Difficulty RankManager::CurrentDifficulty() { return Instance() ? Instance()->m_currentDifficulty : Difficulty::Easy; }

void RankManager::SetCurrentDifficulty(Difficulty difficulty)
{
    if (difficulty == m_currentDifficulty)
        return;
    if (difficulty == Difficulty::Unknown) {
        Log::Error("Attempted to set unknown difficulty");
        return;
    }
    m_currentDifficulty = difficulty;
    Preferences::SetInt(DifficultyKey, int(difficulty));
    DifficultyChanged.Raise(difficulty);
}

void RankManager::UpdateDifficulty()
{
    m_currentDifficulty = DifficultyUtils::DifficultyFromInt(Preferences::GetInt(DifficultyKey));
    if (m_currentDifficulty != Difficulty::Unknown)
        return;
    m_currentDifficulty = defaultDifficulty;
    Preferences::SetInt(DifficultyKey, int(defaultDifficulty));
}

const RankManager::RankDescriptor* RankManager::GetRankDescriptor(int rank) const
{
    return rank > 0 && size_t(rank) <= rankDescriptors.size() ? &rankDescriptors[size_t(rank) - 1] : nullptr;
}

// At the highest rank all further stars stay.
void RankManager::Load(int stars)
{
    m_currentRank = 1;
    m_starsForCurrentRank = stars;
    while (size_t(m_currentRank) < rankDescriptors.size() &&
           m_starsForCurrentRank >= GetRankDescriptor(m_currentRank)->starsToComplete)
        m_starsForCurrentRank -= GetRankDescriptor(m_currentRank++)->starsToComplete;
    UpdateDifficulty();
    Loaded.Raise();
}

} // namespace vantrel
