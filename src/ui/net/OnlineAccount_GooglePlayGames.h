// The account that this game has: what the platform's game service keeps. Its copy of the save game is read at sign-in
// and whenever another computer has written it, and merged on the title, in the hut and at the end.
#pragma once

#include "platform/AccountService.h"
#include "save/online/OnlineAccount.h"

#include <map>
#include <memory>
#include <string>

namespace vantrel {

class OnlineAccount_GooglePlayGames : public OnlineAccount {
    COMPONENT(OnlineAccount_GooglePlayGames, OnlineAccount)
public:
    // Set when the player didn't want to sign in, or has signed out: then the start leaves it so.
    static constexpr const char* AuthCancelledKey = "gp_auth_cancelled";

    bool IsSupported() const override { return true; }
    std::string AccountName() const override;
    std::string AccountId() const override { return platform::AccountService::UserId(); }
    bool ShouldAutoAuthenticate() const override;
    bool CanShowSaveGames() const override { return true; }
    bool IsCommitDue() const override { return m_hasSnapshot && m_isCommitDue; }

protected:
    void DoInit() override;
    void DoAuthenticate() override;
    void DoDeauthenticate() override;
    void DoShowAccountHome() override { DoShowAchievements(); }
    void DoSetAchievementProgress(OnlineAchievement& achievement, int value, int total) override;
    void DoUnlockAchievement(OnlineAchievement& achievement) override;
    void DoShowAchievements() override;
    void DoSubmitHighScore(const OnlineAccountLeaderboard& leaderboard, const std::string& playerName,
                           int score) override;
    void DoShowLeaderboards() override;
    void DoShowLeaderboard(const OnlineAccountLeaderboard& leaderboard) override;
    void DoShowSaveGames() override;
    MergeResult DoSynchroniseSaveGame(SaveGame& saveGame) override;
    void DoCommitSaveGame(SaveGame& saveGame) override;
    void OnCreated() override;
    void OnDestroyed() override;

private:
    using SnapshotResult = platform::AccountService::SnapshotResult;

    void OnAnswered(bool isWanted);
    void OnAuthenticated(bool success, const std::string& message);
    void OnSnapshotOpened(SnapshotResult result, const std::string& bytes);
    void OnCommitted(SnapshotResult result, const std::string& bytes);
    void LookForChange();
    void Report(const OnlineAchievement& achievement, double percent);
    void ReportWhatWaits();
    void Hold(const std::string& bytes);
    MergeResult MergeHeld(SaveGame& saveGame);
    // Keeps them in a file, as the next commit overwrites them in the account.
    void KeepDamaged(const std::string& bytes);

    bool m_hasSnapshot = false;
    // Read and not merged yet. What is committed meanwhile goes into it.
    std::unique_ptr<SaveGame> m_saveGameToMerge;
    bool m_isCommitDue = false;
    // A commit is on its way, and not answered yet.
    bool m_isCommitting = false;
    // Set while progress from another computer is merged on a title at which the player may not be sitting. Where he
    // rode he was told of his achievements, but not of those that only both computers together have reached: they wait
    // in m_unreported until he leaves the title here, or opens the list.
    bool m_isLookingForChange = false;
    std::map<std::string, double> m_unreported;
};

} // namespace vantrel
