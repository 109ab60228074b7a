#include "save/SaveGameManager.h"

#include "core/LoggerModule.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "save/SaveGame.h"
#include "save/online/OnlineAccount.h"
#include "save/online/SaveGameMigrationHelper.h"
#include "save/sync/CloudManager.h"
#include "save/sync/FileManager.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

using namespace Orwick::Rimvale::Sync;

FIELDS(SaveGameManager, mixHeadersData)

namespace {

struct State {
    FileHandle* handle = nullptr;
    bool isLoaded = false;
    // Something was written that the online account hasn't got.
    bool isCommitDue = false;
};

PerGame<State> s_state;

// The original stays beside, hidden, and the game goes on with what could be read.
void SetAside(SaveGame& saveGame, const std::string& filePath)
{
    size_t nameStart = filePath.rfind('/') + 1;
    std::string aside =
        Files::FreeName(Concat(filePath.substr(0, nameStart), ".", filePath.substr(nameStart), ".damaged"));
    if (Files::Rename(filePath, aside)) {
        Log::Error("The save game was damaged. It is kept as ", aside);
        saveGame.AddExternalModification();
    } else {
        // A record with errors is never written, so the original stays.
        saveGame.Errors.push_back({"the damaged file can't be moved", nullptr});
    }
}

std::unique_ptr<SaveGame> ReadSaveGame(const std::string& filePath)
{
    auto saveGame = std::make_unique<SaveGame>();
    auto bytes = FileManager::ReadAllBytes(filePath);
    if (!bytes) {
        Log::Error(filePath, " can't be read just now. It stays as it is, and nothing reached in this session is kept");
        saveGame->Errors.push_back({"the file can't be read", nullptr});
    } else if (!saveGame->LoadBytes(std::move(*bytes))) {
        SetAside(*saveGame, filePath);
    }
    return saveGame;
}

bool WriteSaveGame(SaveGame& saveGame, const std::string& filePath) { return saveGame.Write(filePath); }

} // namespace

void SaveGameManager::OnCreated()
{
    if (CloudManager::IsInitialised())
        return;
    if (!mixHeadersData.empty())
        SaveGame::MixHeadersData = mixHeadersData;
    CloudManager::Init({.fileTypes = {FileType::Create("SaveGame", "saves", false, ReadSaveGame, WriteSaveGame)}});
    ListenForLife(GUIScreenManager::FinishedTransitionToScreen, &SaveGameManager::OnScreenReached);
    ListenForLife(App::Quitting, &SaveGameManager::OnQuitting);
}

void SaveGameManager::OnQuitting()
{
    if (!IsLoaded())
        return;
    // As long as it isn't taken in, what another computer has written keeps the account from getting this save.
    if (OnlineAccount* account = OnlineAccount::Instance())
        account->SynchroniseSaveGame(CurrentSaveGame());
    Save();
}

FileHandle& SaveGameManager::Handle()
{
    if (!s_state->handle)
        ThrowNullReference("the save game is not loaded");
    return *s_state->handle;
}

SaveGame& SaveGameManager::CurrentSaveGame() { return Handle().GetData<SaveGame>(); }

void SaveGameManager::Load()
{
    if (IsLoaded())
        return;
    s_state->handle = CloudManager::GetOrCreateHandle<SaveGame>(SaveGameId);
    Handle().Load();
    Synchronise();
    s_state->isLoaded = true;
    if (Debug::IsOn())
        Debug::Log(CurrentSaveGame().ToString());
    Loaded.Raise();
}

bool SaveGameManager::IsLoaded() { return s_state->isLoaded; }
bool SaveGameManager::IsModified() { return CurrentSaveGame().IsModified(); }

bool SaveGameManager::Save()
{
    SaveGame::Saving.Raise();
    bool isWritten = Handle().Save();
    OnlineAccount* account = OnlineAccount::Instance();
    if (account && (isWritten || s_state->isCommitDue || account->IsCommitDue())) {
        s_state->isCommitDue = false;
        account->CommitSaveGame(CurrentSaveGame());
    }
    return isWritten;
}

static void ReadProgressAgain()
{
    SaveGameManager::StarsReplaced.Raise();
    SaveGameManager::ProgressReplaced.Raise();
}

void SaveGameManager::Synchronise()
{
    bool wasModified = IsModified();
    MergeResult result = Handle().Synchronise();
    s_state->isCommitDue |= wasModified && !IsModified();
    if (SaveGameMigrationHelper::MergeOutstandingSaveGames())
        result |= MergeResult::AcceptOther;
    if (OnlineAccount* account = OnlineAccount::Instance())
        result |= account->SynchroniseSaveGame(CurrentSaveGame());
    // While the save game loads nobody has read anything that he would have to read again.
    if (IsLoaded() && MergeUtils::Contains(result, MergeResult::AcceptOther)) {
        ReadProgressAgain();
        Synchronised.Raise();
    }
}

void SaveGameManager::SynchroniseOnTitle()
{
    if (!IsLoaded() || !*ScreenEvents::IsTitleOpen || GUIScreenManager::IsBlocked())
        return;
    Synchronise();
    // The player may leave this window open and go on elsewhere: what the account lacks can't wait for the next ride.
    if (OnlineAccount* account = OnlineAccount::Instance(); account && account->IsCommitDue())
        Save();
}

bool SaveGameManager::HasConflict() { return s_state->handle && s_state->handle->HasConflict(); }

void SaveGameManager::ResolveConflict()
{
    bool isReplaced = false;
    while (HasConflict()) {
        auto& other = dynamic_cast<SaveGame&>(*Handle().Conflicts.front());
        bool isOlder =
            other.GetProperty(SaveGame::ResetProgressKey) < CurrentSaveGame().GetProperty(SaveGame::ResetProgressKey);
        Handle().ResolveConflict(other, isOlder ? ConflictResolution::KeepMine : ConflictResolution::ReplaceWithOther);
        isReplaced |= !isOlder;
    }
    if (isReplaced)
        ReadProgressAgain();
}

void SaveGameManager::ResetProgress()
{
    CurrentSaveGame().ResetProgress();
    ProgressReset.Raise();
    StarsReplaced.Raise();
    DeleteProperty("world_map_intro_shown");
    DeleteProperty("credits_shown_for_stars");
    Save();
}

void SaveGameManager::DeleteAll()
{
    CurrentSaveGame().ClearAll();
    AddExternalModification();
    Save();
}

} // namespace vantrel
