#include "scoring/RankManager.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "missions/Rewards.h"
#include "presentation/audio/Sound.h"
#include "save/SaveGameManager.h"
#include "scoring/challenges/ChallengeManager.h"

namespace vantrel {

FIELDS(RankManager::RankDescriptor, name, starsToComplete, rankUpSound, rewards)
FIELDS(RankManager, rankDescriptors, defaultDifficulty)

void RankManager::OnCreated()
{
    Super::OnCreated();
    UpdateDifficulty();
    if (GameManager* game = GameManager::Instance())
        ListenForLife(game->OnStateChanged, &RankManager::OnGameStateChanged);
    ListenForLife(SaveGameManager::StarsReplaced, &RankManager::ReadStars);
}

void RankManager::OnGameStateChanged(GameManager::State state)
{
    if (state == GameManager::State::Title)
        ReadStars();
}

void RankManager::ReadStars()
{
    Load();
    if (ChallengeManager::Instance() && SaveGameManager::IsLoaded())
        GiveReachedRewards();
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

std::vector<Ref<Reward>> RankManager::GetRewardsForRank(int rank) const
{
    if (const RankDescriptor* descriptor = GetRankDescriptor(rank))
        return descriptor->rewards;
    Log::Warning("Could not get rewards for rank ", rank);
    return {};
}

std::string RankManager::RewardId(int rank, int number) { return Concat("rank_", rank, "_reward_", number); }

void RankManager::GiveReachedRewards() const
{
    Ref<ChallengeManager> challenges = ChallengeManager::Instance();
    challenges->CountStars();
    int reached = Reckon(challenges->TotalCurrentStars()).first;
    for (int rank = 2; rank <= reached; rank++) {
        int number = 0;
        for (const Ref<Reward>& reward : GetRewardsForRank(rank))
            if (std::string id = RewardId(rank, ++number); !reward->isPast)
                challenges->Give(*reward, id);
    }
}

bool RankManager::IsPresentAhead() const
{
    int next = m_currentRank + 1, number = 0;
    const RankDescriptor* descriptor = GetRankDescriptor(next);
    return descriptor && std::any_of(descriptor->rewards.begin(), descriptor->rewards.end(), [&](const auto& reward) {
               return !SaveGameManager::HasTransaction(RewardId(next, ++number)) && !reward->isPast && reward->IsNew();
           });
}

std::vector<PendingReward> RankManager::UnopenedRewards() const
{
    std::vector<PendingReward> unopened;
    Ref<ChallengeManager> challenges = ChallengeManager::Instance();
    for (int rank = 2; challenges && rank <= m_currentRank; rank++) {
        int number = 0;
        for (const Ref<Reward>& reward : GetRewardsForRank(rank))
            if (std::string id = RewardId(rank, ++number); challenges->IsUnopened(id))
                unopened.push_back({reward, id, ""});
    }
    return unopened;
}

// At the highest rank all further stars stay.
std::pair<int, int> RankManager::Reckon(int stars) const
{
    int rank = 1;
    while (size_t(rank) < rankDescriptors.size() && stars >= GetRankDescriptor(rank)->starsToComplete)
        stars -= GetRankDescriptor(rank++)->starsToComplete;
    return {rank, stars};
}

void RankManager::Load()
{
    Ref<ChallengeManager> challenges = ChallengeManager::Instance();
    if (challenges)
        challenges->CountStars();
    Load(challenges ? challenges->TotalCurrentStars() : 0);
}

void RankManager::Load(int stars)
{
    std::tie(m_currentRank, m_starsForCurrentRank) = Reckon(stars);
    for (int rank = 1; rank <= m_currentRank && GetRankDescriptor(rank); rank++)
        for (const Ref<Reward>& reward : GetRankDescriptor(rank)->rewards)
            if (reward->As<Reward_Key>())
                reward->GiveToPlayer("");
    UpdateDifficulty();
    Loaded.Raise();
}

} // namespace vantrel
