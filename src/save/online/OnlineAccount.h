// The player's account with a game service. The service keeps a copy of the save game.
#pragma once

#include "core/Singleton.h"
#include "save/sync/MergeUtils.h"

#include <string>

namespace vantrel {

class SaveGame;

class OnlineAccount : public Singleton<OnlineAccount> {
    COMPONENT(OnlineAccount, Singleton<OnlineAccount>)
public:
    virtual bool IsAuthenticated() const { return false; }
    virtual std::string AccountName() const { return {}; }

    // Merges the copy that was read at sign-in into the save game, once.
    virtual Orwick::Rimvale::Sync::MergeResult SynchroniseSaveGame(SaveGame&)
    {
        return Orwick::Rimvale::Sync::MergeResult::None;
    }
    // Hands over the bytes that were just written.
    virtual void CommitSaveGame(const SaveGame&) {}
};

} // namespace vantrel
