// The parts of SaveGameManager that only pass on, and the player on this device.
#include "core/AppInfo.h"
#include "core/DataUtils.h"
#include "engine/system/Preferences.h"
#include "engine/system/Text.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"

namespace vantrel {

static PerGame<ProfileMode> s_profileMode;

static SaveGame& Current() { return SaveGameManager::CurrentSaveGame(); }

std::string SaveGameManager::LocalPlayerName()
{
    std::string name = Preferences::GetString("local_player_name");
    return name.empty() ? DefaultPlayerName : name;
}
void SaveGameManager::SetLocalPlayerName(const std::string& name)
{
    std::string stripped = StringUtils::StripUnicodeSurrogates(name);
    if (stripped != Preferences::GetString("local_player_name"))
        Preferences::SetString("local_player_name", stripped);
}
std::string SaveGameManager::LocalPlayerAvatarName() { return Preferences::GetString("local_player_avatar"); }
void SaveGameManager::SetLocalPlayerAvatarName(const std::string& name)
{
    Preferences::SetString("local_player_avatar", name);
}

ProfileMode SaveGameManager::CurrentProfileMode() { return *s_profileMode; }
void SaveGameManager::SetCurrentProfileMode(ProfileMode mode) { s_profileMode = mode; }
std::string SaveGameManager::GetProfileString(const std::string& key) { return Preferences::GetString(key); }
void SaveGameManager::SetProfileString(const std::string& key, const std::string& value)
{
    if (CurrentProfileMode() == ProfileMode::Persistent)
        Preferences::SetString(key, value);
}

std::shared_ptr<SaveGameLeaderboardEntry> SaveGameManager::GenerateLeaderboardEntry(const std::string& iconName,
                                                                                    const std::string& playerName,
                                                                                    int score, Difficulty difficulty,
                                                                                    const std::string& extraData)
{
    return std::make_shared<SaveGameLeaderboardEntry>(iconName, playerName, score, difficulty, extraData);
}

std::string SaveGameManager::GenerateScoreExtraData(int score, int distance, float time, int coins, int photos,
                                                    bool usedSecondChance, int startingMountIndex, int maxCombo,
                                                    Difficulty difficulty)
{
    using Format = SaveGameFormat;
    auto hex = [](int64_t number) {
        char digits[9];
        std::snprintf(digits, sizeof digits, "%X", uint32_t(number));
        return std::string(digits);
    };
    auto seconds = int64_t(std::floor(time));
    int64_t check = int64_t(distance) + score / Format::ScoreDivisor + seconds + coins + photos + maxCombo -
                    distance % Format::DistanceModulus - coins % Format::CoinsModulus;
    constexpr const char* formatVersion = "1";
    return Concat(formatVersion, hex(check), "-", hex(distance), "-", hex(seconds), "-", hex(coins), "-", hex(photos),
                  "-", usedSecondChance ? "S" : "N", "-", hex(startingMountIndex), "-", hex(maxCombo), "-",
                  hex(int(difficulty)), hex(score % Format::ScoreModulus), "-", AppInfo::Version());
}

void SaveGameManager::BuyItem(int coinCost, const std::string& itemName, int itemCount,
                              const std::string& transactionId)
{
    Current().BuyItem(coinCost, itemName, itemCount, transactionId);
    ItemBought.Raise(itemName, coinCost);
}

void SaveGameManager::BuyForGood(int coinCost, const std::string& itemName)
{
    Current().BuyForGood(coinCost, itemName);
    ItemBought.Raise(itemName, coinCost);
}

void SaveGameManager::AddExternalModification() { Current().AddExternalModification(); }
int SaveGameManager::Coins() { return Current().Coins(); }
int SaveGameManager::Tokens() { return Current().Tokens(); }
double SaveGameManager::TimePlayed() { return Current().TimePlayed(); }
void SaveGameManager::AddCoinsToCurrentDevice(int coins) { Current().AddCoinsToCurrentDevice(coins); }
void SaveGameManager::AddTokensToCurrentDevice(int tokens) { Current().AddTokensToCurrentDevice(tokens); }
bool SaveGameManager::HasTransaction(const std::string& transactionId)
{
    return Current().HasTransaction(transactionId);
}
std::string SaveGameManager::GenerateUniqueTransactionId(const std::string& prefix)
{
    return Current().GenerateUniqueTransactionId(prefix);
}
void SaveGameManager::ConsumeItem(const std::string& itemName, int itemCount)
{
    Current().ConsumeItem(itemName, itemCount);
}
void SaveGameManager::AddCoins(int coins, const std::string& transactionId)
{
    Current().AddCoins(coins, transactionId);
}
void SaveGameManager::RemoveCoins(int coins) { Current().RemoveCoins(coins); }
void SaveGameManager::AddTokens(int tokens, const std::string& transactionId)
{
    Current().AddTokens(tokens, transactionId);
}
void SaveGameManager::RemoveTokens(int tokens) { Current().RemoveTokens(tokens); }
int SaveGameManager::GetProperty(const std::string& key, int defaultValue)
{
    return Current().GetProperty(key, defaultValue);
}
void SaveGameManager::SetProperty(const std::string& key, int value) { Current().SetProperty(key, value); }
bool SaveGameManager::HasProperty(const std::string& key) { return Current().HasProperty(key); }
void SaveGameManager::DeleteProperty(const std::string& key) { Current().DeleteProperty(key); }
std::string SaveGameManager::GetString(const std::string& key, const std::string& defaultValue)
{
    return Current().GetString(key, defaultValue);
}
void SaveGameManager::SetString(const std::string& key, const std::string& value) { Current().SetString(key, value); }
bool SaveGameManager::HasString(const std::string& key) { return Current().HasString(key); }
void SaveGameManager::DeleteString(const std::string& key) { Current().DeleteString(key); }
SaveGameItem& SaveGameManager::GetItem(const std::string& itemName) { return Current().GetItem(itemName); }
int SaveGameManager::GetChallengeValue(const std::string& challengeName)
{
    return Current().GetChallengeValue(challengeName);
}
void SaveGameManager::SetChallengeValue(const std::string& challengeName, int value)
{
    Current().SetChallengeValue(challengeName, value);
}
bool SaveGameManager::GetChallengeIsNew(const std::string& challengeName)
{
    return Current().GetChallengeIsNew(challengeName);
}
void SaveGameManager::SetChallengeIsNew(const std::string& challengeName, bool isNew)
{
    Current().SetChallengeIsNew(challengeName, isNew);
}
bool SaveGameManager::GetChallengeIsFinalised(const std::string& challengeName)
{
    return Current().GetChallengeIsFinalised(challengeName);
}
void SaveGameManager::SetChallengeIsFinalised(const std::string& challengeName, bool isFinalised)
{
    Current().SetChallengeIsFinalised(challengeName, isFinalised);
}
bool SaveGameManager::GetChallengeWasCompletedBefore(const std::string& challengeName)
{
    return Current().GetChallengeWasCompletedBefore(challengeName);
}
SaveGameMission& SaveGameManager::CreateMission(const std::string& missionId, LeaderboardUnits units,
                                                LeaderboardSorting sorting)
{
    return Current().CreateMission(missionId, units, sorting);
}
SaveGameMedal* SaveGameManager::CreateMedal(const std::string& missionId, const std::string& medalId)
{
    return Current().CreateMedal(missionId, medalId);
}
bool SaveGameManager::GetMedalIsFinalised(const std::string& missionId, const std::string& medalId)
{
    return Current().GetMedalIsFinalised(missionId, medalId);
}
void SaveGameManager::SetMedalIsFinalised(const std::string& missionId, const std::string& medalId, bool isFinalised)
{
    Current().SetMedalIsFinalised(missionId, medalId, isFinalised);
}
bool SaveGameManager::GetStartingMountIsFinalised(const std::string& missionId, const std::string& medalId)
{
    return Current().GetStartingMountIsFinalised(missionId, medalId);
}
void SaveGameManager::SetStartingMountIsFinalised(const std::string& missionId, const std::string& medalId,
                                                  bool isFinalised)
{
    Current().SetStartingMountIsFinalised(missionId, medalId, isFinalised);
}
int SaveGameManager::GetMissionRating(const std::string& missionId) { return Current().GetMissionRating(missionId); }
void SaveGameManager::SetMissionRating(const std::string& missionId, int rating)
{
    Current().SetMissionRating(missionId, rating);
}
void SaveGameManager::SetMissionRatingSubmitted(const std::string& missionId, int rating)
{
    Current().SetMissionRatingSubmitted(missionId, rating);
}
int SaveGameManager::GetBestDistance(const std::string& missionId) { return Current().GetBestDistance(missionId); }
void SaveGameManager::UpdateBestDistance(const std::string& missionId, int distance)
{
    Current().UpdateBestDistance(missionId, distance);
}
std::shared_ptr<SaveGameLeaderboard> SaveGameManager::GetLeaderboard(const std::string& missionId)
{
    return Current().GetLeaderboard(missionId);
}
bool SaveGameManager::AddLeaderboardEntry(const std::string& missionId, std::shared_ptr<SaveGameLeaderboardEntry> entry)
{
    return Current().AddLeaderboardEntry(missionId, std::move(entry));
}
void SaveGameManager::SetHighScoreSubmitted(const std::string& missionId, int score)
{
    Current().SetHighScoreSubmitted(missionId, score);
}
const std::vector<SaveGameFriend>& SaveGameManager::Friends() { return Current().Friends(); }
const std::vector<std::string>& SaveGameManager::RecentPlayerNames() { return Current().RecentPlayerNames(); }
void SaveGameManager::AddRecentPlayerName(const std::string& playerName) { Current().AddRecentPlayerName(playerName); }
const std::vector<std::string>& SaveGameManager::ViewedNewsItemIds() { return Current().ViewedNewsItemIds(); }
void SaveGameManager::MarkNewsItemViewed(const std::string& newsItemId) { Current().MarkNewsItemViewed(newsItemId); }
bool SaveGameManager::HasPendingRewards() { return Current().HasPendingRewards(); }
const std::vector<SaveGamePendingReward>& SaveGameManager::GetPendingRewards() { return Current().GetPendingRewards(); }
bool SaveGameManager::HasPendingReward(const std::string& transactionId)
{
    return Current().HasPendingReward(transactionId);
}
void SaveGameManager::AddPendingReward(const std::string& transactionId, const std::string& itemName, int itemCount,
                                       const std::string& reason)
{
    Current().AddPendingReward(transactionId, itemName, itemCount, reason);
}
void SaveGameManager::RemovePendingReward(const std::string& transactionId)
{
    Current().RemovePendingReward(transactionId);
}

} // namespace vantrel
