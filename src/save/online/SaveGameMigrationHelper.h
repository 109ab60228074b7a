// Brings in what an earlier edition of the game has left: a file in the data folder, and the copy that the game's
// server keeps for an account. Each once.
#pragma once

#include "core/Common.h"

namespace vantrel {

class OnlineAccount;

struct SaveGameMigrationHelper {
    static constexpr const char* MigrateAccountKey = "migrate_account";
    static constexpr const char* FirstLaunchFetchKey = "first_launch_fetch";
    // Seconds that the start waits for the server: at the first one on this device, and later.
    static constexpr float LongestFirstWait = 10;
    static constexpr float LongestWait = 5;

    // Right after the save game was loaded. Ends when there is nothing more to wait for.
    static Routine Begin();
    static void TryLoadOldSaveGame();
    static void TryFetchSaveGameForAccount(OnlineAccount& account, bool forceRefetch);
    // True when something was taken in; then it was saved too.
    static bool MergeOutstandingSaveGames();
    // The copy that was fetched for an account is kept in a file with the account's id as its name. False for ids that
    // can't be one.
    static bool IsSafeId(const std::string& accountId);
};

} // namespace vantrel
