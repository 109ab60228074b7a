// The best runs of a mission on this save game.
#pragma once

#include "save/Leaderboard.h"
#include "save/SaveGameElement.h"

#include <functional>
#include <string>
#include <vector>

namespace vantrel {

class SaveGameLeaderboardEntry : public SaveGameRecord, public ILeaderboardEntry {
public:
    SaveGameLeaderboardEntry() = default;
    SaveGameLeaderboardEntry(std::string iconName, std::string playerName, int score, Difficulty difficulty,
                             std::string extraData);

    LeaderboardEntryCategory Category() const override { return LeaderboardEntryCategory::SaveGame; }
    const std::string& IconName() const override { return m_iconName; }
    void SetIconName(std::string iconName) { m_iconName = std::move(iconName); }
    const std::string& PlayerId() const override;
    const std::string& PlayerName() const override { return m_playerName; }
    void SetPlayerName(std::string playerName) { m_playerName = std::move(playerName); }
    int Score() const override { return m_score; }
    Difficulty GetDifficulty() const override { return m_difficulty; }
    void SetDifficulty(Difficulty difficulty) { m_difficulty = difficulty; }
    MissionMedal* Medal() const override { return nullptr; }
    // More about the run, for an online board.
    const std::string& ExtraData() const { return m_extraData; }
    bool IsSubmitted() const { return m_isSubmitted; }
    void SetIsSubmitted(bool isSubmitted) { m_isSubmitted = isSubmitted; }

    // Negative when this row comes first: higher scores do, whatever the board's sorting.
    int CompareTo(const SaveGameLeaderboardEntry& other) const;
    bool IsSameRun(const SaveGameLeaderboardEntry& other) const;
    MergeResult MergeRun(const SaveGameLeaderboardEntry& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;

    std::string m_iconName;
    std::string m_playerName;
    int m_score = 0;
    Difficulty m_difficulty = Difficulty::Easy;
    std::string m_extraData;
    bool m_isSubmitted = false;
};

class SaveGameLeaderboard : public SaveGameElement<SaveGameLeaderboard>, public ILeaderboard {
public:
    static constexpr int MaxEntries = 10;

    SaveGameLeaderboard() = default;
    SaveGameLeaderboard(LeaderboardUnits units, LeaderboardSorting sorting) : m_units(units), m_sorting(sorting) {}

    LeaderboardUnits Units() const override { return m_units; }
    void SetUnits(LeaderboardUnits units) { m_units = units; }
    LeaderboardSorting Sorting() const override { return m_sorting; }
    void SetSorting(LeaderboardSorting sorting) { m_sorting = sorting; }
    int EntryCount() const override { return int(m_entries.size()); }
    std::shared_ptr<ILeaderboardEntry> GetEntry(int index) const override { return m_entries.at(size_t(index)); }
    // Null on an empty board.
    SaveGameLeaderboardEntry* BestEntry() const { return m_entries.empty() ? nullptr : m_entries[0].get(); }
    void ForEach(const std::function<void(ILeaderboardEntry&)>& action) const;

    // The entry itself, not a copy. Only the best ten stay.
    void AddEntry(std::shared_ptr<SaveGameLeaderboardEntry> entry);
    void Sort();
    // True when rows were cut off.
    bool Trim();
    bool SortAndTrim();

    MergeResult MergeFrom(const SaveGameLeaderboard& other);
    std::string ToString() const override;

private:
    void Describe(RecordFields& fields) override;

    std::vector<SharedRecord<SaveGameLeaderboardEntry>> m_entries;
    LeaderboardUnits m_units = LeaderboardUnits::Point;
    LeaderboardSorting m_sorting = LeaderboardSorting::Descending;
};

} // namespace vantrel
