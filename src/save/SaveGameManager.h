// The player's progress, as the rest of the game reads and writes it: SaveGameManager::Coins(). It is loaded once, when
// the game starts, and written whenever somebody calls Save after a change. Nothing here works before Load.
//
// What each call does is told at the function of the same name in SaveGame.h.
#pragma once

#include "core/Common.h"
#include "save/Leaderboard.h"

#include <memory>
#include <string>
#include <vector>

namespace Orwick::Rimvale::Sync {
class FileHandle;
}

namespace vantrel {

class GUIScreen;
class Item;
class SaveGame;
class SaveGameFriend;
class SaveGameItem;
class SaveGameLeaderboard;
class SaveGameLeaderboardEntry;
class SaveGameMedal;
class SaveGameMission;
class SaveGamePendingReward;

enum class ProfileMode { Persistent, Temporary };

class SaveGameManager : public Component {
    COMPONENT(SaveGameManager, Component)
public:
    // Disguises the first bytes of this game's saves, where content has a text of its own for that. Saves that were
    // made with another one can't be read.
    std::string mixHeadersData;

    static constexpr const char* SaveGameId = "default";
    static constexpr const char* DefaultPlayerName = "Torvik";

    // Loading and saving.

    static inline StaticEvent<> Loaded;
    // Another copy brought something in, and everybody has read it.
    static inline StaticEvent<> Synchronised;
    // The player may have other stars. Raised before ProgressReplaced, whose listeners need the rank that follows from
    // them.
    static inline StaticEvent<> StarsReplaced;
    // The save game holds other progress: items, their costs and missions must be read from it again. The rank is up to
    // date already.
    static inline StaticEvent<> ProgressReplaced;
    // The player begins anew and keeps coins and items: whatever else was reached must be forgotten. The rank is read
    // anew and all is saved afterwards.
    static inline StaticEvent<> ProgressReset;

    static void Load();
    static bool IsLoaded();
    static bool IsModified();
    // Writes what has changed and hands it to the online account. False when nothing was written.
    static bool Save();
    // Takes in what other copies have. Happens by itself whenever the title opens; the hub asks for it.
    static void Synchronise();
    // The same, and hands the account what it lacks. Only while the title is open, where the player looks at his
    // progress and doesn't ride. Called elsewhere it does nothing, as the next title does it.
    static void SynchroniseOnTitle();
    static bool HasConflict();
    // The copy in which the player has begun anew more often stays; of equals the other one, not this game's.
    static void ResolveConflict();
    static void ResetProgress();
    static void DeleteAll();
    static void AddExternalModification();
    static SaveGame& CurrentSaveGame();
    static Orwick::Rimvale::Sync::FileHandle& Handle();

    // The player on this device. None of this is in the save game.

    static std::string LocalPlayerName();
    static void SetLocalPlayerName(const std::string& name);
    // The name of an item in the set "avatar".
    static std::string LocalPlayerAvatarName();
    static void SetLocalPlayerAvatarName(const std::string& name);
    // The face that the player has chosen. Null where nobody knows items.
    static Item* LocalPlayerAvatar() { return *FindLocalPlayerAvatar ? (*FindLocalPlayerAvatar)() : nullptr; }
    static void SetLocalPlayerAvatar(const Component& avatar) { SetLocalPlayerAvatarName(avatar.Name()); }
    // The item manager, which stands above this room, answers.
    static inline PerGame<Delegate<Item*()>> FindLocalPlayerAvatar;
    static std::string GetProfileString(const std::string& key);
    // Keeps nothing in temporary mode.
    static void SetProfileString(const std::string& key, const std::string& value);
    static ProfileMode CurrentProfileMode();
    static void SetCurrentProfileMode(ProfileMode mode);

    // Coins, tokens and purchases.

    // The item's name and its cost. Follows every call of BuyItem, also one that was refused.
    static inline StaticEvent<const std::string&, int> ItemBought;
    static int Coins();
    static int Tokens();
    // In seconds.
    static double TimePlayed();
    static void AddCoinsToCurrentDevice(int coins);
    static void AddTokensToCurrentDevice(int tokens);
    static bool HasTransaction(const std::string& transactionId);
    static std::string GenerateUniqueTransactionId(const std::string& prefix);
    static void BuyItem(int coinCost, const std::string& itemName, int itemCount, const std::string& transactionId);
    static void BuyForGood(int coinCost, const std::string& itemName);
    static void ConsumeItem(const std::string& itemName, int itemCount);
    static void AddCoins(int coins, const std::string& transactionId);
    static void RemoveCoins(int coins);
    static void AddTokens(int tokens, const std::string& transactionId);
    static void RemoveTokens(int tokens);

    // Named numbers and texts. Where two of his computers differ, the higher number counts, and the newer text.

    static int GetProperty(const std::string& key, int defaultValue = 0);
    static void SetProperty(const std::string& key, int value);
    static bool HasProperty(const std::string& key);
    static void DeleteProperty(const std::string& key);
    static std::string GetString(const std::string& key, const std::string& defaultValue = "");
    static void SetString(const std::string& key, const std::string& value);
    static bool HasString(const std::string& key);
    static void DeleteString(const std::string& key);

    // Items and challenges.

    // After a change to the record, call AddExternalModification.
    static SaveGameItem& GetItem(const std::string& itemName);
    static int GetChallengeValue(const std::string& challengeName);
    static void SetChallengeValue(const std::string& challengeName, int value);
    static bool GetChallengeIsNew(const std::string& challengeName);
    static void SetChallengeIsNew(const std::string& challengeName, bool isNew);
    static bool GetChallengeIsFinalised(const std::string& challengeName);
    static void SetChallengeIsFinalised(const std::string& challengeName, bool isFinalised);
    static bool GetChallengeWasCompletedBefore(const std::string& challengeName);

    // Missions.

    static SaveGameMission& CreateMission(const std::string& missionId, LeaderboardUnits units,
                                          LeaderboardSorting sorting);
    static SaveGameMedal* CreateMedal(const std::string& missionId, const std::string& medalId);
    static bool GetMedalIsFinalised(const std::string& missionId, const std::string& medalId);
    static void SetMedalIsFinalised(const std::string& missionId, const std::string& medalId, bool isFinalised);
    static bool GetStartingMountIsFinalised(const std::string& missionId, const std::string& medalId);
    static void SetStartingMountIsFinalised(const std::string& missionId, const std::string& medalId, bool isFinalised);
    static int GetMissionRating(const std::string& missionId);
    static void SetMissionRating(const std::string& missionId, int rating);
    static void SetMissionRatingSubmitted(const std::string& missionId, int rating);
    static int GetBestDistance(const std::string& missionId);
    static void UpdateBestDistance(const std::string& missionId, int distance);

    // Null without a record of the mission.
    static std::shared_ptr<SaveGameLeaderboard> GetLeaderboard(const std::string& missionId);
    static std::shared_ptr<SaveGameLeaderboardEntry> GenerateLeaderboardEntry(const std::string& iconName,
                                                                              const std::string& playerName, int score,
                                                                              Difficulty difficulty,
                                                                              const std::string& extraData);
    static bool AddLeaderboardEntry(const std::string& missionId, std::shared_ptr<SaveGameLeaderboardEntry> entry);
    static void SetHighScoreSubmitted(const std::string& missionId, int score);
    // What an online board can check a score with. The time is in seconds.
    static std::string GenerateScoreExtraData(int score, int distance, float time, int coins, int photos,
                                              bool usedSecondChance, int startingMountIndex, int maxCombo,
                                              Difficulty difficulty);

    // Friends, names, news and rewards.

    static const std::vector<SaveGameFriend>& Friends();
    // Friends come with the save game only.
    static void AddFriend(const std::string&, const std::string&) {}
    static void RemoveFriend(const std::string& playerId);
    static const std::vector<std::string>& RecentPlayerNames();
    static void AddRecentPlayerName(const std::string& playerName);
    static const std::vector<std::string>& ViewedNewsItemIds();
    static void MarkNewsItemViewed(const std::string& newsItemId);
    static bool HasPendingRewards();
    static const std::vector<SaveGamePendingReward>& GetPendingRewards();
    static bool HasPendingReward(const std::string& transactionId);
    static void AddPendingReward(const std::string& transactionId, const std::string& itemName, int itemCount,
                                 const std::string& reason);
    static void RemovePendingReward(const std::string& transactionId);

protected:
    void OnCreated() override;

private:
    void OnScreenReached(GUIScreen*) { SynchroniseOnTitle(); }
    void OnQuitting();
};

} // namespace vantrel
