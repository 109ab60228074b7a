#include "ui/net/OnlineAccount_GooglePlayGames.h"

#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/language/Language.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAchievement.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/net/GUIScreen_OnlineSignIn.h"
#include "ui/net/OnlineScreens.h"

namespace vantrel {

using platform::AccountService;

FIELDS(OnlineAccount_GooglePlayGames)

std::string OnlineAccount_GooglePlayGames::AccountName() const
{
    return IsAuthenticated() ? SaveGameManager::LocalPlayerName() : "";
}

bool OnlineAccount_GooglePlayGames::ShouldAutoAuthenticate() const
{
    return AccountService::IsFolderGiven() || Preferences::GetInt(AuthCancelledKey) == 0;
}

void OnlineAccount_GooglePlayGames::OnCreated()
{
    Super::OnCreated();
    // All of the player's scores go, also those that his other computers have written to the account.
    ListenForLife(SaveGameManager::ProgressReset, [] { AccountService::ForgetScores(true); });
    constexpr float second = 1;
    Invoke(&OnlineAccount_GooglePlayGames::LookForChange, second, second);
}

// The title may stay open here while the player rides on another computer.
void OnlineAccount_GooglePlayGames::LookForChange()
{
    if (!*ScreenEvents::IsTitleOpen)
        ReportWhatWaits();
    m_isLookingForChange = true;
    if (m_hasSnapshot && *ScreenEvents::IsTitleOpen &&
        (m_saveGameToMerge || AccountService::HasChange(SaveGameManager::SaveGameId)))
        SaveGameManager::SynchroniseOnTitle();
    m_isLookingForChange = false;
}

// The player has left the title or opens the list: now he is here, and sees what he is told.
void OnlineAccount_GooglePlayGames::ReportWhatWaits()
{
    for (auto& [achievementId, percent] : std::exchange(m_unreported, {}))
        AccountService::ReportProgress(achievementId, percent);
}

// Here and not by itself: the header doesn't know SaveGame as a whole type.
void OnlineAccount_GooglePlayGames::OnDestroyed() { m_saveGameToMerge.reset(); }

void OnlineAccount_GooglePlayGames::DoInit()
{
    if (ShouldAutoAuthenticate() && !IsAuthenticated())
        BeginAuthenticate();
}

void OnlineAccount_GooglePlayGames::DoAuthenticate()
{
    // At the start nobody is asked: what the player said last time holds.
    auto* question = SaveGameManager::IsLoaded() ? GUIScreen::Get<GUIScreen_OnlineSignIn>() : nullptr;
    if (question && GUIScreenManager::PushScreen(question))
        question->Answered.Set({this, &OnlineAccount_GooglePlayGames::OnAnswered});
    else
        OnAnswered(true);
}

void OnlineAccount_GooglePlayGames::OnAnswered(bool isWanted)
{
    if (!isWanted) {
        OnAuthenticated(false, AccountService::Cancelled);
        return;
    }
    AccountService::Authenticate({this, &OnlineAccount_GooglePlayGames::OnAuthenticated});
}

void OnlineAccount_GooglePlayGames::OnAuthenticated(bool success, const std::string& message)
{
    if (!success) {
        bool isOwnWish = message == AccountService::Cancelled;
        if (isOwnWish)
            Preferences::SetInt(AuthCancelledKey, 1);
        // The log has the reason, with the folder's name. The player gets a plain text in his language.
        HandleAuthenticateFailed(isOwnWish ? message : Language::Translate("ONLINE_SIGN_IN_FAILED_TEXT"));
        return;
    }
    Preferences::DeleteKey(AuthCancelledKey);
    AccountService::OpenSnapshot(SaveGameManager::SaveGameId, {this, &OnlineAccount_GooglePlayGames::OnSnapshotOpened});
}

void OnlineAccount_GooglePlayGames::OnSnapshotOpened(SnapshotResult result, const std::string& bytes)
{
    m_hasSnapshot = result == SnapshotResult::Done;
    if (m_hasSnapshot) {
        Hold(bytes);
        // An account without a copy needs one. Whether an existing copy lacks anything is found out when it is merged.
        m_isCommitDue = !m_saveGameToMerge;
    } else {
        Log::Warning("The account's copy of the save game can't be read; it is left alone");
    }
    HandleAuthenticateSucceeded();
    SaveGameManager::SynchroniseOnTitle();
}

void OnlineAccount_GooglePlayGames::Hold(const std::string& bytes)
{
    if (bytes.empty())
        return;
    auto copy = std::make_unique<SaveGame>();
    if (copy->LoadBytes(bytes)) {
        m_saveGameToMerge = std::move(copy);
        return;
    }
    KeepDamaged(bytes);
}

void OnlineAccount_GooglePlayGames::KeepDamaged(const std::string& bytes)
{
    std::string aside = Files::FreeName(Files::InData("saves/.account.damaged"), bytes);
    Log::Error("The account's copy of the save game is damaged. It is kept as ", aside);
    if (!Files::Exists(aside) && !Files::Write(aside, bytes))
        m_hasSnapshot = false;
}

OnlineAccount::MergeResult OnlineAccount_GooglePlayGames::DoSynchroniseSaveGame(SaveGame& saveGame)
{
    MergeResult result = MergeHeld(saveGame);
    auto later = m_hasSnapshot ? AccountService::FindChange(SaveGameManager::SaveGameId) : std::nullopt;
    Hold(later.value_or(""));
    return result | MergeHeld(saveGame);
}

OnlineAccount::MergeResult OnlineAccount_GooglePlayGames::MergeHeld(SaveGame& saveGame)
{
    if (!m_saveGameToMerge)
        return MergeResult::None;
    std::unique_ptr<SaveGame> copy = std::move(m_saveGameToMerge);
    if (!saveGame.CanMerge(*copy)) {
        if (auto snapshot = AccountService::FindSnapshot(SaveGameManager::SaveGameId))
            KeepDamaged(snapshot->bytes);
        m_isCommitDue = true;
        return MergeResult::None;
    }
    saveGame.MeetForTheFirstTime(*copy);
    // The player has begun anew on another computer: the scores that this one has reported are from before.
    if (copy->ResetCount() > saveGame.ResetCount())
        AccountService::ForgetScores(false);
    bool hasGained = saveGame.GainsFrom(*copy);
    // Only what the account lacks makes a commit due, or two open titles would answer each other for ever. One that has
    // failed stays due, though the copy held here already has all of it.
    m_isCommitDue |= copy->GainsFrom(saveGame);
    return hasGained ? MergeResult::AcceptOther : MergeResult::None;
}

void OnlineAccount_GooglePlayGames::DoCommitSaveGame(SaveGame& saveGame)
{
    m_isCommitDue = true;
    // One after the other: the answer may bring what another computer has written, and that belongs into the next one.
    if (!m_hasSnapshot || m_isCommitting)
        return;
    std::string bytes = saveGame.CompressedBytes();
    try {
        // The account gets at once what both computers have. This one takes over the other's progress with the next
        // title.
        if (m_saveGameToMerge) {
            saveGame.MeetForTheFirstTime(*m_saveGameToMerge);
            m_saveGameToMerge->Merge(saveGame);
            bytes = m_saveGameToMerge->ToBytes();
        } else if (bytes.empty()) {
            bytes = saveGame.ToBytes();
        }
    } catch (const std::exception& error) {
        Log::Error("The account gets no copy of the save game: ", error.what());
        return;
    }
    m_isCommitDue = false;
    m_isCommitting = true;
    AccountService::CommitSnapshot(SaveGameManager::SaveGameId, bytes, saveGame.TimePlayed(),
                                   {this, &OnlineAccount_GooglePlayGames::OnCommitted});
}

void OnlineAccount_GooglePlayGames::OnCommitted(SnapshotResult result, const std::string& bytes)
{
    m_isCommitting = false;
    m_isCommitDue |= result != SnapshotResult::Done;
    if (result == SnapshotResult::Failed)
        return;
    Hold(bytes);
    // With unsaved changes the next commit comes with their own save: the account must have nothing that this computer
    // loses when it is killed.
    if (m_isCommitDue && !SaveGameManager::IsModified())
        DoCommitSaveGame(SaveGameManager::CurrentSaveGame());
}

void OnlineAccount_GooglePlayGames::DoDeauthenticate()
{
    // Or the next start would sign in by itself, and write into the folder again.
    Preferences::SetInt(AuthCancelledKey, 1);
    m_hasSnapshot = m_isCommitting = false;
    m_saveGameToMerge.reset();
    m_isCommitDue = false;
    m_unreported.clear();
    AccountService::SignOut();
    HandleDeauthenticate();
}

void OnlineAccount_GooglePlayGames::Report(const OnlineAchievement& achievement, double percent)
{
    if (m_isLookingForChange)
        m_unreported[achievement.Id] = percent;
    else
        AccountService::ReportProgress(achievement.Id, percent);
}

void OnlineAccount_GooglePlayGames::DoSetAchievementProgress(OnlineAchievement& achievement, int value, int total)
{
    if (total > 0)
        Report(achievement, double(value) * 100 / total);
}

void OnlineAccount_GooglePlayGames::DoUnlockAchievement(OnlineAchievement& achievement) { Report(achievement, 100); }

void OnlineAccount_GooglePlayGames::DoSubmitHighScore(const OnlineAccountLeaderboard& leaderboard,
                                                      const std::string& playerName, int score)
{
    AccountService::ReportScore(leaderboard.leaderboardId, playerName, score);
}

static void ShowScreen(const char* name)
{
    if (GUIScreen* screen = GUIScreen::Find(name))
        GUIScreenManager::PushScreen(screen);
}

void OnlineAccount_GooglePlayGames::DoShowAchievements()
{
    // The screen reads the account once, as it opens.
    ReportWhatWaits();
    ShowScreen("OnlineAchievements");
}

void OnlineAccount_GooglePlayGames::DoShowLeaderboards() { ShowScreen("OnlineLeaderboards"); }
void OnlineAccount_GooglePlayGames::DoShowLeaderboard(const OnlineAccountLeaderboard& leaderboard)
{
    if (auto* screen = GUIScreen::Get<GUIScreen_OnlineLeaderboards>())
        screen->LeaderboardId = leaderboard.leaderboardId;
    ShowScreen("OnlineLeaderboards");
}
void OnlineAccount_GooglePlayGames::DoShowSaveGames() { ShowScreen("OnlineSaveGames"); }

} // namespace vantrel
