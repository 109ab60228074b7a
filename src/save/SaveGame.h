// All of the player's progress: one record, in one file. Most of the game reaches it through SaveGameManager.
//
// Coins and tokens are never stored as facts. They are counted anew whenever a save game is loaded, from what each
// device earned and from a ledger of transactions with ids of their own, so that copies can be merged in any order
// without counting anything twice.
#pragma once

#include "core/Common.h"
#include "save/LedgerRecords.h"
#include "save/ProgressRecords.h"
#include "save/SaveGameFormat.h"
#include "save/sync/FileData.h"

#include <deque>
#include <map>
#include <string>
#include <vector>

namespace vantrel {

class SaveGame : public Orwick::Rimvale::Sync::FileData<SaveGame>, public SaveGameRecord {
public:
    static constexpr const char* ResetProgressKey = "reset_progress";
    static constexpr int MaxRecentPlayerNames = 5;

    // Right before the player's save game is written: listeners that still hold something he has won hand it over.
    static inline StaticEvent<> Saving;
    // With the mission's id: a run has come onto its board, under the name that it keeps.
    static inline StaticEvent<const std::string&, const SaveGameLeaderboardEntry&> LeaderboardEntryAdded;

    SaveGame();

    // The file. Its bytes also serve as the cloud copy.

    // True when the file was written: not without changes, and not when writing fails.
    bool Save(const std::string& path);
    // Also without changes. Those that there are still count as unsaved.
    bool Write(const std::string& path);
    // False for a file that is missing or damaged.
    bool Load(const std::string& path);
    bool LoadBytes(std::string bytes);
    // Loads the text that is packed in a file. Throws when it is none of a save game.
    void LoadText(std::string text);
    // What a file of this record holds. Throws when it has become too long.
    std::string ToBytes();
    // The bytes that the last Save has packed.
    const std::string& CompressedBytes() const { return m_compressedBytes; }
    // The ledger is given where its transactions were read before the rest.
    void FromHashtable(Hashtable&& data, std::deque<SaveGameTransaction> ledger = {});
    std::string ToString() const override;
    static inline PerGame<std::string> MixHeadersData{SaveGameFormat::MixHeadersData};
    static void MixUpData(std::string& bytes);
    static void UnmixUpData(std::string& bytes);

    bool IsModified() const { return ChangesSinceSave() > 0; }
    void ClearIsModified() { SetChangesSinceSave(0); }
    // For records that were changed directly: the next Save writes.
    void AddExternalModification() { AddChanges(1); }
    // In universal time, like 2026-05-01T10:00:00.
    const std::string& InstallDate() const { return m_installDate; }
    void SetInstallDate(const std::string& installDate);
    void ResetInstallDate();
    // In seconds.
    double TimePlayed() const { return m_timePlayed / 1000.0; }
    void ClearAll();

    // Takes in what another copy has and this one lacks. If the player has begun anew more often on one of them, the
    // other's goals, missions and numbers are from before that, and don't count.
    MergeResult Merge(const SaveGame& other) override;
    // Whether it could still be saved afterwards. Anybody may have written the other one.
    bool CanMerge(const SaveGame& other);
    // Takes in the other copy as well, and tells whether that has brought any progress.
    bool GainsFrom(const SaveGame& other);

    // Coins, tokens and the ledger. Whatever is refused changes nothing.

    int Coins() const { return m_coins; }
    int Tokens() const { return m_tokens; }
    void AddCoinsToCurrentDevice(int coins);
    void AddTokensToCurrentDevice(int tokens);
    SaveGameDevice& GetOrCreateCurrentDevice();
    SaveGameDevice& GetOrCreateDevice(const std::string& deviceId, int deviceInstanceId);
    SaveGameDevice& UpdateCurrentDevice();
    bool HasTransaction(const std::string& transactionId) const;
    std::string GenerateUniqueTransactionId(const std::string& prefix) const;
    // Without an id the transaction gets one. A purchase that can't be paid stays in the ledger, and counts once a
    // later load finds enough coins.
    void BuyItem(int coinCost, const std::string& itemName, int itemCount, const std::string& transactionId);
    // An item that nobody needs twice: bought on two computers before they hear of each other, it is paid once.
    void BuyForGood(int coinCost, const std::string& itemName);
    void ConsumeItem(const std::string& itemName, int itemCount);
    void AddCoins(int coins, const std::string& transactionId);
    void RemoveCoins(int coins);
    void AddTokens(int tokens, const std::string& transactionId);
    void RemoveTokens(int tokens);
    void ClearTransactions();

    // Named numbers and texts.

    void SetProperty(const std::string& key, int value);
    int GetProperty(const std::string& key, int defaultValue = 0) const;
    bool HasProperty(const std::string& key) const { return m_properties.contains(key); }
    void DeleteProperty(const std::string& key);
    void SetString(const std::string& key, const std::string& value);
    std::string GetString(const std::string& key, const std::string& defaultValue = "") const;
    bool HasString(const std::string& key) const;
    void DeleteString(const std::string& key);

    // Items and challenges: records are made at the first request.

    SaveGameItem& GetItem(const std::string& itemName) { return m_items[itemName]; }
    SaveGameChallenge& GetChallenge(const std::string& challengeName) { return m_challenges[challengeName]; }
    int GetChallengeValue(const std::string& name) { return GetChallenge(name).value; }
    void SetChallengeValue(const std::string& name, int value) { Change(GetChallenge(name).value, value); }
    bool GetChallengeIsNew(const std::string& name) { return GetChallenge(name).isNew; }
    void SetChallengeIsNew(const std::string& name, bool isNew) { Change(GetChallenge(name).isNew, isNew); }
    bool GetChallengeIsFinalised(const std::string& name) { return GetChallenge(name).isFinalised; }
    void SetChallengeIsFinalised(const std::string& name, bool isFinalised)
    {
        Change(GetChallenge(name).isFinalised, isFinalised);
    }
    int FinalisedChallengeCount() const;
    bool GetChallengeWasCompletedBefore(const std::string& name) { return GetChallenge(name).wasCompletedBefore; }

    // Missions. Without a record of the mission nothing changes and answers are null, false or 0.

    SaveGameMission& CreateMission(const std::string& missionId, LeaderboardUnits units, LeaderboardSorting sorting);
    // Null when there is none. Valid until progress is reset.
    SaveGameMission* GetMission(const std::string& missionId);
    std::shared_ptr<SaveGameLeaderboard> GetLeaderboard(const std::string& missionId);
    bool AddLeaderboardEntry(const std::string& missionId, std::shared_ptr<SaveGameLeaderboardEntry> entry);
    void SetHighScoreSubmitted(const std::string& missionId, int score);
    int GetBestDistance(const std::string& missionId);
    void UpdateBestDistance(const std::string& missionId, int distance);
    SaveGameMedal* CreateMedal(const std::string& missionId, const std::string& medalId);
    SaveGameMedal* GetMedal(const std::string& missionId, const std::string& medalId);
    bool GetMedalIsFinalised(const std::string& missionId, const std::string& medalId);
    void SetMedalIsFinalised(const std::string& missionId, const std::string& medalId, bool isFinalised);
    // Made at the first request, even by asking for its flag.
    SaveGameStartingMount* GetStartingMount(const std::string& missionId, const std::string& startingMountId);
    bool GetStartingMountIsFinalised(const std::string& missionId, const std::string& startingMountId);
    void SetStartingMountIsFinalised(const std::string& missionId, const std::string& startingMountId,
                                     bool isFinalised);
    int GetMissionRating(const std::string& missionId);
    void SetMissionRating(const std::string& missionId, int rating);
    void SetMissionRatingSubmitted(const std::string& missionId, int rating);

    // Friends, names, news and rewards.

    const std::vector<SaveGameFriend>& Friends() const { return m_friends; }
    void RemoveFriend(const std::string& playerId);
    // The latest first.
    const std::vector<std::string>& RecentPlayerNames() const { return m_recentPlayerNames; }
    void AddRecentPlayerName(const std::string& playerName);
    void TrimRecentPlayerNames();
    const std::vector<std::string>& ViewedNewsItemIds() const { return m_viewedNewsItemIds; }
    void MarkNewsItemViewed(const std::string& newsItemId);
    bool HasPendingRewards() const { return !m_pendingRewards.empty(); }
    const std::vector<SaveGamePendingReward>& GetPendingRewards() const { return m_pendingRewards; }
    bool HasPendingReward(const std::string& transactionId) const;
    void AddPendingReward(const std::string& transactionId, const std::string& itemName, int itemCount,
                          const std::string& reason);
    void RemovePendingReward(const std::string& transactionId);

    // Items, challenges and missions are new again. What was bought and earned stays.
    void ResetProgress();
    int ResetCount() const;
    // Before two saves merge that were won apart: a player who began anew on one of them didn't mean the other one. So
    // both count as begun anew equally often, and neither loses its progress.
    void MeetForTheFirstTime(SaveGame& other);

private:
    void Describe(RecordFields& fields) override;
    // All but what each save writes anew, as a text.
    std::string Progress();
    void ForgetProgress();
    // Counts everything that isn't stored.
    void PostLoad();
    void AddChanges(int count);
    // Stays at the limits of an int.
    static int Sum(double a, double b);
    template <class T>
    void Change(T& stored, const T& value)
    {
        if (stored == value)
            return;
        stored = value;
        AddChanges(1);
    }
    template <class List, class Predicate>
    void Remove(List& list, Predicate predicate)
    {
        AddChanges(int(std::erase_if(list, predicate)));
    }

    // Books it. False, and nothing has changed, when it would take more than there is.
    bool ProcessTransaction(const SaveGameTransaction& transaction);
    void AddTransaction(const std::string& id, int coins, int tokens, const std::string& itemName = "",
                        int itemCount = 0);
    MergeResult MergeDevices(const SaveGame& other);
    MergeResult MergeLedger(const SaveGame& other);
    MergeResult MergeProperties(const SaveGame& other);
    template <class T>
    MergeResult MergeDictionary(std::map<std::string, T>& dictionary, const std::map<std::string, T>& otherDictionary);

    std::string m_compressedBytes;
    int m_coins = 0;
    int m_tokens = 0;
    std::string m_installDate;
    // In milliseconds.
    int m_timePlayed = 0;
    // The ledger, in the order in which it was applied.
    std::deque<SaveGameTransaction> m_transactions;
    std::vector<SaveGameDevice> m_devices;
    std::map<std::string, int> m_properties;
    std::vector<SaveGameString> m_strings;
    std::map<std::string, SaveGameItem> m_items;
    std::map<std::string, SaveGameChallenge> m_challenges;
    std::deque<SaveGameMission> m_missions;
    std::vector<SaveGameFriend> m_friends;
    std::vector<std::string> m_recentPlayerNames;
    std::vector<std::string> m_viewedNewsItemIds;
    std::vector<SaveGamePendingReward> m_pendingRewards;
    double m_lastSaveTime = 0;
};

} // namespace vantrel
