#include "save/SaveGameLeaderboard.h"

#include "save/RecordFields.h"

#include <algorithm>

namespace vantrel {

SaveGameLeaderboardEntry::SaveGameLeaderboardEntry(std::string iconName, std::string playerName, int score,
                                                   Difficulty difficulty, std::string extraData)
    : m_iconName(std::move(iconName)),
      m_playerName(std::move(playerName)),
      m_score(score),
      m_difficulty(difficulty),
      m_extraData(std::move(extraData))
{}

void SaveGameLeaderboardEntry::Describe(RecordFields& fields)
{
    int difficulty = int(m_difficulty);
    fields.Add("icon_name", m_iconName);
    fields.Add("player_name", m_playerName);
    fields.Add("score", m_score);
    fields.Add("difficulty", difficulty);
    fields.Add("extradata", m_extraData);
    fields.Add("is_submitted", m_isSubmitted);
    m_difficulty = DifficultyUtils::DifficultyFromInt(difficulty);
}

const std::string& SaveGameLeaderboardEntry::PlayerId() const
{
    static const std::string none;
    return none;
}

int SaveGameLeaderboardEntry::CompareTo(const SaveGameLeaderboardEntry& other) const
{
    if (m_score != other.m_score)
        return m_score > other.m_score ? -1 : 1;
    return other.m_playerName.compare(m_playerName);
}

bool SaveGameLeaderboardEntry::IsSameRun(const SaveGameLeaderboardEntry& other) const
{
    return m_playerName == other.m_playerName && m_score == other.m_score;
}

MergeResult SaveGameLeaderboardEntry::MergeRun(const SaveGameLeaderboardEntry& other)
{
    MergeResult result = MergeUtils::Max(m_isSubmitted, other.m_isSubmitted);
    if (other.m_difficulty != Difficulty::Unknown)
        return result | MergeUtils::Different(m_difficulty, other.m_difficulty);
    return m_difficulty == Difficulty::Unknown ? result : result | MergeResult::AcceptMine;
}

void SaveGameLeaderboard::Describe(RecordFields& fields)
{
    fields.Require("entries");
    fields.AddList("entries", m_entries);
    fields.Add("units", m_units);
    fields.Add("sorting", m_sorting);
}

void SaveGameLeaderboard::ForEach(const std::function<void(ILeaderboardEntry&)>& action) const
{
    for (auto& entry : m_entries)
        action(*entry);
}

void SaveGameLeaderboard::AddEntry(std::shared_ptr<SaveGameLeaderboardEntry> entry)
{
    m_entries.emplace_back(std::move(entry));
    SortAndTrim();
}

void SaveGameLeaderboard::Sort()
{
    std::stable_sort(m_entries.begin(), m_entries.end(), [&](const auto& a, const auto& b) {
        return m_sorting == LeaderboardSorting::Descending ? a->Score() > b->Score() : a->Score() < b->Score();
    });
}

bool SaveGameLeaderboard::Trim()
{
    if (m_entries.size() <= MaxEntries)
        return false;
    m_entries.erase(m_entries.begin() + MaxEntries, m_entries.end());
    return true;
}

bool SaveGameLeaderboard::SortAndTrim()
{
    Sort();
    return Trim();
}

MergeResult SaveGameLeaderboard::MergeFrom(const SaveGameLeaderboard& other)
{
    using Entry = SharedRecord<SaveGameLeaderboardEntry>;
    MergeResult result = MergeUtils::Array(
        m_entries, other.m_entries, [](const Entry& mine, const Entry& others) { return mine->IsSameRun(*others); },
        [](Entry& mine, const Entry& others) { return mine->MergeRun(*others); },
        [](const Entry& others) { return others; });
    // By the rule that the board is going to have, or the best rows would be the ones that go.
    m_units = other.m_units;
    m_sorting = other.m_sorting;
    return SortAndTrim() ? result | MergeResult::AcceptMine : result;
}

} // namespace vantrel
