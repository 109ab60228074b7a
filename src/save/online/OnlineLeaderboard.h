// Boards of scores that aren't the save game's own: rows made from whatever there is, and a board that a server would
// fill. There is none: it loads at once and stays empty.
#pragma once

#include "core/Common.h"
#include "save/Leaderboard.h"
#include "save/online/OnlineClient.h"

#include <functional>

namespace vantrel {

enum class LeaderboardScope { Local, Friends, Global, Custom };

// A medal's score, a rival's, or one from the save game.
class CustomDataLeaderboardEntry : public ILeaderboardEntry {
public:
    CustomDataLeaderboardEntry(LeaderboardEntryCategory category, std::string iconName, std::string playerId,
                               std::string displayName, int score, Difficulty difficulty, MissionMedal* medal)
        : m_category(category),
          m_iconName(std::move(iconName)),
          m_playerId(std::move(playerId)),
          m_playerName(std::move(displayName)),
          m_score(score),
          m_difficulty(difficulty),
          m_medal(medal)
    {}

    LeaderboardEntryCategory Category() const override { return m_category; }
    const std::string& IconName() const override { return m_iconName; }
    const std::string& PlayerId() const override { return m_playerId; }
    const std::string& PlayerName() const override { return m_playerName; }
    int Score() const override { return m_score; }
    Difficulty GetDifficulty() const override { return m_difficulty; }
    MissionMedal* Medal() const override { return m_medal; }

private:
    LeaderboardEntryCategory m_category;
    std::string m_iconName;
    std::string m_playerId;
    std::string m_playerName;
    int m_score;
    Difficulty m_difficulty;
    MissionMedal* m_medal;
};

class OnlineLeaderboardEntry : public CustomDataLeaderboardEntry {
public:
    OnlineLeaderboardEntry(std::string iconName, std::string playerId, std::string playerName, int score,
                           Difficulty difficulty)
        : CustomDataLeaderboardEntry(LeaderboardEntryCategory::Online, std::move(iconName), std::move(playerId),
                                     std::move(playerName), score, difficulty, nullptr)
    {}
};

class OnlineLeaderboard : public ILeaderboard {
public:
    using LoadedCallback = Delegate<void(OnlineLeaderboard&, OnlineClient::Result)>;

    OnlineLeaderboard(std::string id, LeaderboardUnits units, LeaderboardScope scope, LoadedCallback onLoaded)
        : m_id(std::move(id)), m_scope(scope), m_onLoaded(std::move(onLoaded)), m_units(units)
    {}

    const std::string& Id() const { return m_id; }
    LeaderboardScope Scope() const { return m_scope; }
    LeaderboardUnits Units() const override { return m_units; }
    LeaderboardSorting Sorting() const override { return LeaderboardSorting::Descending; }
    // Whether there are any rows.
    bool IsLoaded() const { return !m_entries.empty(); }
    // Answered before this returns.
    void Load()
    {
        if (m_onLoaded)
            m_onLoaded(*this, OnlineClient::Result::OK);
    }
    void ClearCachedData() { m_entries.clear(); }

    int EntryCount() const override { return int(m_entries.size()); }
    std::shared_ptr<ILeaderboardEntry> GetEntry(int index) const override { return m_entries.at(size_t(index)); }
    std::shared_ptr<OnlineLeaderboardEntry>
    FindEntry(const std::function<bool(const OnlineLeaderboardEntry&)>& predicate) const
    {
        for (const auto& entry : m_entries)
            if (predicate(*entry))
                return entry;
        return nullptr;
    }

private:
    std::string m_id;
    LeaderboardScope m_scope;
    LoadedCallback m_onLoaded;
    LeaderboardUnits m_units;
    // The best first.
    std::vector<std::shared_ptr<OnlineLeaderboardEntry>> m_entries;
};

} // namespace vantrel
