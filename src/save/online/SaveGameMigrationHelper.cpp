#include "save/online/SaveGameMigrationHelper.h"

#include "engine/system/Files.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "save/online/OnlineClient.h"
#include "save/sync/FileManager.h"

#include <array>
#include <map>

namespace vantrel {

using Orwick::Rimvale::Sync::FileManager;

namespace {

constexpr std::array<std::string_view, 2> SupportedAccountTypes = {"GC", "GP"};

struct Fetched {
    // The server has said that it keeps none for this account.
    bool isNone = false;
    // Null as well for one that can't be read.
    std::shared_ptr<SaveGame> saveGame;
};

struct Migration {
    std::shared_ptr<SaveGame> localSaveGame;
    std::vector<std::string> fetchingAccountIds;
    std::map<std::string, Fetched> fetchedSaveGames;
    bool hasBegun = false;
};

PerGame<Migration> s_migration;

std::string OldPath() { return Files::InData("default.savegame"); }
std::string CachePath(const std::string& accountId) { return Files::InData("saves/" + accountId); }

std::string PercentEncoded(const std::string& text)
{
    std::string encoded;
    for (char c : text) {
        auto byte = static_cast<unsigned char>(c);
        if (std::isalnum(byte) || std::string_view("-_.~").find(c) != std::string_view::npos)
            encoded += c;
        else
            encoded += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return encoded;
}

std::shared_ptr<SaveGame> Read(const std::string& bytes)
{
    auto saveGame = std::make_shared<SaveGame>();
    return saveGame->LoadBytes(bytes) ? saveGame : nullptr;
}

void OnFetched(const std::string& accountId, OnlineClient::Result result, const OnlineClient::Data& data)
{
    using Result = OnlineClient::Result;
    std::erase(s_migration->fetchingAccountIds, accountId);
    if (result != Result::OK && result != Result::EmptyResponse && result != Result::ValidationFailed)
        return;
    Fetched& fetched = s_migration->fetchedSaveGames[accountId] = {};
    if (!data.bytes || data.bytes->empty()) {
        fetched.isNone = true;
        return;
    }
    fetched.saveGame = Read(*data.bytes);
    if (fetched.saveGame)
        FileManager::WriteBytes(CachePath(accountId), *data.bytes);
}

void OnAuthenticated(OnlineAccount& account) { SaveGameMigrationHelper::TryFetchSaveGameForAccount(account, false); }

} // namespace

bool SaveGameMigrationHelper::IsSafeId(const std::string& accountId)
{
    return !accountId.empty() && accountId.size() <= 200 && accountId[0] != '.' &&
           accountId != SaveGameManager::SaveGameId &&
           std::none_of(accountId.begin(), accountId.end(),
                        [](unsigned char c) { return c < ' ' || c == '/' || c == '\\'; });
}

Routine SaveGameMigrationHelper::Begin()
{
    if (std::exchange(s_migration->hasBegun, true))
        co_return;
    TryLoadOldSaveGame();
    if (Ref<OnlineAccount> account = OnlineAccount::Instance()) {
        TryFetchSaveGameForAccount(*account, false);
        OnlineAccount::Authenticated.Add({OnAuthenticated});
    }
    if (s_migration->fetchingAccountIds.empty())
        co_return;
    float wait = Preferences::HasKey(FirstLaunchFetchKey) ? LongestWait : LongestFirstWait;
    Preferences::SetInt(FirstLaunchFetchKey, 1);
    for (double start = Time::RealSinceStart();
         !s_migration->fetchingAccountIds.empty() && Time::RealSinceStart() - start <= wait;)
        co_await NextFrame();
}

void SaveGameMigrationHelper::TryLoadOldSaveGame()
{
    if (!FileManager::FileExists(OldPath()))
        return;
    if (auto bytes = FileManager::ReadAllBytes(OldPath()))
        s_migration->localSaveGame = Read(*bytes);
}

void SaveGameMigrationHelper::TryFetchSaveGameForAccount(OnlineAccount& account, bool forceRefetch)
{
    std::string accountId = account.FetchAccountId();
    Ref<OnlineClient> client = OnlineClient::Instance();
    if (!client || client->ActiveServerAddress().empty() || !Contains(SupportedAccountTypes, account.accountType) ||
        !account.IsAuthenticated() || s_migration->fetchedSaveGames.contains(accountId))
        return;
    if (!IsSafeId(accountId)) {
        Log::Warning("Nothing can be kept for an account with the id \"", accountId, "\"");
        return;
    }
    if (!forceRefetch) {
        if (Contains(s_migration->fetchingAccountIds, accountId) ||
            (SaveGameManager::IsLoaded() && SaveGameManager::GetString(MigrateAccountKey) == accountId))
            return;
        if (FileManager::FileExists(CachePath(accountId))) {
            s_migration->fetchedSaveGames[accountId].saveGame =
                Read(FileManager::ReadAllBytes(CachePath(accountId)).value_or(""));
            return;
        }
    }
    s_migration->fetchingAccountIds.push_back(accountId);
    client->Get(
        Concat("/fetchsave?acc_type=", PercentEncoded(account.accountType), "&acc_id=", PercentEncoded(accountId)),
        {[accountId](OnlineClient::Result result, const OnlineClient::Data& data, const auto&) {
            OnFetched(accountId, result, data);
        }});
}

bool SaveGameMigrationHelper::MergeOutstandingSaveGames()
{
    SaveGame& saveGame = SaveGameManager::CurrentSaveGame();
    MergeResult result = MergeResult::None;
    if (s_migration->localSaveGame)
        result |= saveGame.Merge(*s_migration->localSaveGame);

    if (Ref<OnlineAccount> account = OnlineAccount::Instance(); account && account->IsAuthenticated()) {
        std::string accountId = account->FetchAccountId();
        auto fetched = s_migration->fetchedSaveGames.find(accountId);
        if (fetched != s_migration->fetchedSaveGames.end() && saveGame.GetString(MigrateAccountKey) != accountId &&
            (fetched->second.isNone || fetched->second.saveGame)) {
            if (fetched->second.saveGame)
                result |= saveGame.Merge(*fetched->second.saveGame);
            // Only now: had it failed, the next start would have to try again.
            saveGame.SetString(MigrateAccountKey, accountId);
        }
    }
    bool hasTaken = MergeUtils::Contains(result, MergeResult::AcceptOther);
    if (hasTaken)
        saveGame.AddExternalModification();
    if (hasTaken || s_migration->localSaveGame)
        SaveGameManager::Save();
    // Its content is safe in the new file before the old one goes.
    if (s_migration->localSaveGame && !saveGame.IsModified() && !saveGame.HasErrors()) {
        s_migration->localSaveGame.reset();
        Files::Rename(OldPath(), OldPath() + ".bak");
    }
    return hasTaken;
}

} // namespace vantrel
