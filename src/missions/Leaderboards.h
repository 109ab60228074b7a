// The scores of each mission: those on this device among made-up rivals and medals still to be won, and the boards that
// a server would fill.
#pragma once

#include "core/Singleton.h"
#include "save/online/OnlineLeaderboard.h"

namespace vantrel {

class Mission;
class SaveGameLeaderboardEntry;

struct LeaderboardUtils {
    static bool IsScoreBetter(LeaderboardSorting sorting, int score, int than)
    {
        return sorting == LeaderboardSorting::Descending ? score > than : score < than;
    }
    static bool IsScoreEqualOrBetter(LeaderboardSorting sorting, int score, int than)
    {
        return !IsScoreBetter(sorting, than, score);
    }
    // Whether the score has a place among the best maxEntries.
    static bool IsHighScore(const ILeaderboard& board, int score, int maxEntries);
};

struct LeaderboardUnitsExtensions {
    // Times in seconds, with two decimals.
    static std::string FormatScore(LeaderboardUnits units, int value);
};

class CustomDataLeaderboard : public ILeaderboard {
public:
    CustomDataLeaderboard(LeaderboardUnits units, LeaderboardSorting sorting) : m_units(units), m_sorting(sorting) {}

    LeaderboardUnits Units() const override { return m_units; }
    LeaderboardSorting Sorting() const override { return m_sorting; }
    int EntryCount() const override { return int(m_entries.size()); }
    std::shared_ptr<ILeaderboardEntry> GetEntry(int index) const override { return m_entries.at(size_t(index)); }
    void AddEntry(std::shared_ptr<CustomDataLeaderboardEntry> entry) { m_entries.push_back(std::move(entry)); }
    void Sort();
    void Trim(int maxSize);

private:
    std::vector<std::shared_ptr<CustomDataLeaderboardEntry>> m_entries;
    LeaderboardUnits m_units;
    LeaderboardSorting m_sorting;
};

// An answer of a board. The best entry is the player's own, or null.
struct LoadedLeaderboard {
    const OnlineLeaderboard& board;
    std::shared_ptr<ILeaderboardEntry> personalBest;
    int predictedRank;
    OnlineClient::Result result;
};

class LeaderboardGroup {
public:
    enum class LoadState {
        None,
        LoadingFriends,
        LoadedFriends,
        LoadingPredictedRank,
        LoadedPredictedRank,
        LoadingGlobal
    };
    static constexpr int MaxLocalEntries = 10;

    explicit LeaderboardGroup(Mission& missionPrefab);

    Event<const ILeaderboard&> LocalLeaderboardLoaded;
    Event<const LoadedLeaderboard&> FriendsLeaderboardLoaded;
    Event<const LoadedLeaderboard&> GlobalLeaderboardLoaded;

    const std::string& MissionId() const { return m_missionId; }
    // A term.
    const std::string& Name() const { return m_name; }
    const std::string& IconName() const { return m_iconName; }
    LeaderboardUnits Units() const { return m_units; }
    LeaderboardSorting Sorting() const { return m_sorting; }
    int PersonalBestScore() const { return m_personalBest ? m_personalBest->Score() : 0; }
    void RefreshPersonalBest();

    // Whether anybody keeps such a board.
    bool HasLeaderboard(LeaderboardScope scope) const;
    // The device's own board answers at once, the others one after the other, the friends first.
    void LoadLeaderboard(LeaderboardScope scope);
    void LoadPredictedRank();
    // Made once, and kept until a change of a score, a medal or the language clears it.
    const ILeaderboard& GetLocalLeaderboard();
    void ClearGeneratedLocalLeaderboard() { m_localLeaderboard = nullptr; }
    void ClearCachedData();

private:
    std::shared_ptr<ILeaderboard> GenerateLocalLeaderboard() const;
    void OfferPersonalBest(std::shared_ptr<ILeaderboardEntry> entry);
    void LoadNext();
    void OnFriendsLoaded(const OnlineLeaderboard& board, OnlineClient::Result result);
    void OnGlobalLoaded(const OnlineLeaderboard& board, OnlineClient::Result result);
    void HandleError(OnlineClient::Result result);
    void Tell(Event<const LoadedLeaderboard&>& event, const OnlineLeaderboard& board, OnlineClient::Result result);

    std::string m_missionId;
    Ref<Mission> m_missionPrefab;
    std::string m_name;
    std::string m_iconName;
    LeaderboardUnits m_units;
    LeaderboardSorting m_sorting;
    std::shared_ptr<ILeaderboard> m_localLeaderboard;
    OnlineLeaderboard m_friendsLeaderboard;
    std::shared_ptr<ILeaderboardEntry> m_personalBest;
    OnlineLeaderboard m_globalLeaderboard;
    LoadState m_loadState = LoadState::None;
};

class LeaderboardManager : public Singleton<LeaderboardManager> {
    COMPONENT(LeaderboardManager, Singleton<LeaderboardManager>)
public:
    struct UnitsString {
        RECORD(UnitsString)
        LeaderboardUnits units = LeaderboardUnits::Point;
        // Terms.
        std::string singularString;
        std::string pluralString;
    };
    std::vector<UnitsString> unitsStrings;

    const std::vector<std::shared_ptr<LeaderboardGroup>>& LeaderboardGroups() const { return m_leaderboardGroups; }
    // Null when there is none.
    std::shared_ptr<LeaderboardGroup> GetLeaderboardGroup(std::string_view leaderboardId) const;
    // Does nothing for a mission that has one.
    void AddLeaderboardGroup(Mission& missionPrefab);
    void ClearCachedData();

    // A result that waits for the player to type his name. Should the power fail meanwhile, it is entered at the next
    // start as it is.
    static void KeepUnsigned(const std::string& missionId, SaveGameLeaderboardEntry& entry);
    static void ForgetUnsigned();
    static void EnterUnsigned();

    // Times in seconds, with three decimals.
    static std::string GetScoreString(LeaderboardUnits units, int value);
    std::string GetUnitsString(LeaderboardUnits units, int value) const;

protected:
    void OnCreated() override;

private:
    void OnLanguageChanged();
    void OnEntryAdded(const std::string& missionId, const SaveGameLeaderboardEntry&);

    std::vector<std::shared_ptr<LeaderboardGroup>> m_leaderboardGroups;
};

} // namespace vantrel
