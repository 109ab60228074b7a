// Everything but coins, tokens and purchases.
#include "core/DataUtils.h"
#include "core/TimeUtils.h"
#include "save/SaveGame.h"

namespace vantrel {

template <class List, class Predicate>
static auto* FindIn(List& list, Predicate predicate)
{
    auto found = std::find_if(list.begin(), list.end(), predicate);
    return found == list.end() ? nullptr : &*found;
}

template <class List>
static auto* FindByKey(List& list, const std::string& key)
{
    return FindIn(list, [&](const auto& one) { return one.Key() == key; });
}

template <class List>
static auto* FindById(List& list, const std::string& id)
{
    return FindIn(list, [&](const auto& one) { return one.Id == id; });
}

void SaveGame::SetProperty(const std::string& key, int value)
{
    auto [stored, isNew] = m_properties.try_emplace(key, value);
    if (isNew)
        AddChanges(1);
    else
        Change(stored->second, value);
}

int SaveGame::GetProperty(const std::string& key, int defaultValue) const
{
    auto found = m_properties.find(key);
    return found == m_properties.end() ? defaultValue : found->second;
}

void SaveGame::DeleteProperty(const std::string& key) { AddChanges(int(m_properties.erase(key))); }

void SaveGame::SetString(const std::string& key, const std::string& value)
{
    SaveGameString* found = FindByKey(m_strings, key);
    if (found && found->value == value)
        return;
    if (!found) {
        m_strings.emplace_back().key = key;
        std::sort(m_strings.begin(), m_strings.end(),
                  [](const SaveGameString& a, const SaveGameString& b) { return a.key < b.key; });
        found = FindByKey(m_strings, key);
    }
    found->value = value;
    // Later than the one that it replaces, also when a clock was ahead that day. Even one beyond 2038 leaves room for
    // more.
    constexpr int latest = INT_MAX - 10000000;
    found->timestamp = std::max(std::min(TimeUtils::GetCurrentUnixTimestamp(), latest), Sum(found->timestamp, 1));
    AddChanges(1);
}

std::string SaveGame::GetString(const std::string& key, const std::string& defaultValue) const
{
    const SaveGameString* found = FindByKey(m_strings, key);
    return found ? found->value : defaultValue;
}

bool SaveGame::HasString(const std::string& key) const { return FindByKey(m_strings, key); }

void SaveGame::DeleteString(const std::string& key)
{
    Remove(m_strings, [&](const SaveGameString& one) { return one.key == key; });
}

SaveGameMission& SaveGame::CreateMission(const std::string& missionId, LeaderboardUnits units,
                                         LeaderboardSorting sorting)
{
    SaveGameMission* mission = GetMission(missionId);
    if (!mission) {
        mission = &m_missions.emplace_back(missionId, units, sorting);
        AddChanges(1);
    }
    SaveGameLeaderboard& board = *mission->Leaderboard();
    if (board.Units() != units || board.Sorting() != sorting) {
        board.SetUnits(units);
        board.SetSorting(sorting);
        AddChanges(1);
    }
    return *mission;
}

SaveGameMission* SaveGame::GetMission(const std::string& missionId) { return FindByKey(m_missions, missionId); }

std::shared_ptr<SaveGameLeaderboard> SaveGame::GetLeaderboard(const std::string& missionId)
{
    SaveGameMission* mission = GetMission(missionId);
    return mission ? mission->Leaderboard() : nullptr;
}

bool SaveGame::AddLeaderboardEntry(const std::string& missionId, std::shared_ptr<SaveGameLeaderboardEntry> entry)
{
    auto board = GetLeaderboard(missionId);
    if (!board)
        return false;
    board->AddEntry(entry);
    AddChanges(1);
    LeaderboardEntryAdded.Raise(missionId, *entry);
    return true;
}

void SaveGame::SetHighScoreSubmitted(const std::string& missionId, int score)
{
    auto board = GetLeaderboard(missionId);
    SaveGameLeaderboardEntry* best = board ? board->BestEntry() : nullptr;
    if (best && !best->IsSubmitted() && best->Score() == score) {
        best->SetIsSubmitted(true);
        AddChanges(1);
    }
}

int SaveGame::GetBestDistance(const std::string& missionId)
{
    SaveGameMission* mission = GetMission(missionId);
    return mission ? mission->BestDistance() : 0;
}

void SaveGame::UpdateBestDistance(const std::string& missionId, int distance)
{
    SaveGameMission* mission = GetMission(missionId);
    if (mission && distance > mission->BestDistance()) {
        mission->SetBestDistance(distance);
        AddChanges(1);
    }
}

SaveGameMedal* SaveGame::GetMedal(const std::string& missionId, const std::string& medalId)
{
    SaveGameMission* mission = GetMission(missionId);
    return mission ? FindById(mission->Medals(), medalId) : nullptr;
}

SaveGameMedal* SaveGame::CreateMedal(const std::string& missionId, const std::string& medalId)
{
    SaveGameMission* mission = GetMission(missionId);
    SaveGameMedal* medal = GetMedal(missionId, medalId);
    if (!mission || medal)
        return medal;
    AddChanges(1);
    return &mission->Medals().emplace_back(medalId);
}

bool SaveGame::GetMedalIsFinalised(const std::string& missionId, const std::string& medalId)
{
    SaveGameMedal* medal = GetMedal(missionId, medalId);
    return medal && medal->IsFinalised;
}

void SaveGame::SetMedalIsFinalised(const std::string& missionId, const std::string& medalId, bool isFinalised)
{
    if (SaveGameMedal* medal = GetMedal(missionId, medalId))
        Change(medal->IsFinalised, isFinalised);
}

SaveGameStartingMount* SaveGame::GetStartingMount(const std::string& missionId, const std::string& startingMountId)
{
    SaveGameMission* mission = GetMission(missionId);
    if (!mission)
        return nullptr;
    if (SaveGameStartingMount* found = FindById(mission->StartingMounts(), startingMountId))
        return found;
    AddChanges(1);
    return &mission->StartingMounts().emplace_back(startingMountId);
}

bool SaveGame::GetStartingMountIsFinalised(const std::string& missionId, const std::string& startingMountId)
{
    SaveGameStartingMount* mount = GetStartingMount(missionId, startingMountId);
    return mount && mount->IsFinalised;
}

void SaveGame::SetStartingMountIsFinalised(const std::string& missionId, const std::string& startingMountId,
                                           bool isFinalised)
{
    if (SaveGameStartingMount* mount = GetStartingMount(missionId, startingMountId))
        Change(mount->IsFinalised, isFinalised);
}

int SaveGame::GetMissionRating(const std::string& missionId)
{
    SaveGameMission* mission = GetMission(missionId);
    return mission ? mission->Rating() : 0;
}

void SaveGame::SetMissionRating(const std::string& missionId, int rating)
{
    SaveGameMission* mission = GetMission(missionId);
    if (!mission)
        return;
    mission->SetRating(rating);
    if (mission->RatingRequiresSubmit())
        AddChanges(1);
}

void SaveGame::SetMissionRatingSubmitted(const std::string& missionId, int rating)
{
    SaveGameMission* mission = GetMission(missionId);
    if (mission && mission->RatingRequiresSubmit() && mission->Rating() == rating) {
        mission->SetRatingRequiresSubmit(false);
        AddChanges(1);
    }
}

void SaveGame::RemoveFriend(const std::string& playerId)
{
    Remove(m_friends, [&](const SaveGameFriend& one) { return one.id == playerId; });
}

void SaveGame::AddRecentPlayerName(const std::string& playerName)
{
    m_recentPlayerNames.insert(m_recentPlayerNames.begin(), StringUtils::StripUnicodeSurrogates(playerName));
    AddChanges(1);
    TrimRecentPlayerNames();
}

void SaveGame::TrimRecentPlayerNames()
{
    std::vector<std::string> latest;
    for (const std::string& name : m_recentPlayerNames) {
        if (Contains(latest, name))
            continue;
        if (latest.size() == MaxRecentPlayerNames) {
            AddChanges(1);
            break;
        }
        latest.push_back(name);
    }
    m_recentPlayerNames = std::move(latest);
}

void SaveGame::MarkNewsItemViewed(const std::string& newsItemId)
{
    if (Contains(m_viewedNewsItemIds, newsItemId))
        return;
    m_viewedNewsItemIds.push_back(newsItemId);
    AddChanges(1);
}

bool SaveGame::HasPendingReward(const std::string& transactionId) const
{
    return FindByKey(m_pendingRewards, transactionId);
}

void SaveGame::AddPendingReward(const std::string& transactionId, const std::string& itemName, int itemCount,
                                const std::string& reason)
{
    if (transactionId.empty() || HasPendingReward(transactionId))
        return;
    SaveGamePendingReward& reward = m_pendingRewards.emplace_back();
    reward.transactionId = transactionId;
    reward.itemName = itemName;
    reward.itemCount = itemCount;
    reward.reason = reason;
    AddChanges(1);
}

void SaveGame::RemovePendingReward(const std::string& transactionId)
{
    Remove(m_pendingRewards, [&](const SaveGamePendingReward& one) { return one.transactionId == transactionId; });
}

int SaveGame::FinalisedChallengeCount() const
{
    return int(
        std::count_if(m_challenges.begin(), m_challenges.end(), [](auto& one) { return one.second.isFinalised; }));
}

// Nobody begins anew that often: such a number was never counted, and is taken for 0.
int SaveGame::ResetCount() const
{
    int count = GetProperty(ResetProgressKey);
    return count < 0 || count > 1000000 ? 0 : count;
}

void SaveGame::ResetProgress()
{
    ForgetProgress();
    SetProperty(ResetProgressKey, ResetCount() + 1);
    AddChanges(1);
}

void SaveGame::ForgetProgress()
{
    for (auto& [name, challenge] : m_challenges) {
        challenge.wasCompletedBefore |= challenge.isFinalised;
        challenge.isFinalised = false;
        challenge.isNew = true;
        challenge.value = 0;
        // Some goals keep under their name how far the player has come.
        m_properties.erase(name);
    }
    for (auto& [name, item] : m_items) {
        item.HasBeenViewed = false;
        item.ChallengesViewedCount = 0;
        item.HasBeenUsed = false;
    }
    m_missions.clear();
}

} // namespace vantrel
