// The player's account with a game service: its name, his achievements and scores there, and a copy of the save game.
// The first account that works here counts; the others do nothing.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/object/Object.h"
#include "save/sync/MergeUtils.h"

#include <map>
#include <string>

namespace vantrel {

class OnlineAchievement;
class OnlineStatistic;
class SaveGame;
class SaveGameLeaderboardEntry;

class OnlineAccount : public Component {
    COMPONENT(OnlineAccount, Component)
public:
    using MergeResult = Orwick::Rimvale::Sync::MergeResult;

    struct OnlineAchievementWithId {
        RECORD(OnlineAchievementWithId)
        // The service's; also the term of its name, and with _TEXT what it asks for.
        std::string id;
        Ref<OnlineAchievement> achievement;
    };
    struct OnlineAccountLeaderboard {
        RECORD(OnlineAccountLeaderboard)
        std::string missionId;
        std::string leaderboardId;
    };
    struct OnlineStatisticWithId {
        RECORD(OnlineStatisticWithId)
        std::string name;
        std::string id;
        Ref<OnlineStatistic> statistic;
    };

    // The service's short name, by which the game's own server knows it, like GP.
    std::string accountType;
    std::string iconName;
    std::string displayName;
    std::vector<OnlineAchievementWithId> achievements;
    std::vector<OnlineAccountLeaderboard> leaderboards;
    std::vector<OnlineStatisticWithId> statistics;

    // Null without one.
    static Ref<OnlineAccount> Instance() { return *s_instance; }
    static inline StaticEvent<OnlineAccount&> Authenticated;
    static inline StaticEvent<OnlineAccount&> Deauthenticated;

    // Signed in, on the way there or back, or failed for a reason.
    bool IsProcessing() const { return m_isProcessing; }
    bool IsAuthenticated() const { return m_isAuthenticated; }
    bool HasError() const { return !m_isProcessing && !m_lastAuthFailReason.empty(); }
    const std::string& LastError() const { return m_lastAuthFailReason; }
    void ClearError();
    void Authenticate();
    void Deauthenticate();
    void Init() { DoInit(); }

    // What the kinds of accounts say of themselves.
    virtual std::string ToString() const { return accountType; }
    virtual bool IsSupported() const { return false; }
    virtual std::string VerifyIdentityToken() const { return {}; }
    virtual std::string VerifyPublicKeyURL() const { return {}; }
    virtual std::string VerifyTimestamp() const { return {}; }
    virtual std::string VerifySalt() const { return {}; }
    virtual std::string AccountName() const { return {}; }
    virtual std::string AccountId() const { return {}; }
    virtual std::string FetchAccountId() const { return AccountId(); }
    virtual std::vector<std::string> FriendAccountIds() const { return {}; }
    virtual std::map<std::string, std::string> ExtraUserData() const { return {}; }
    virtual bool ShouldAutoAuthenticate() const { return true; }
    virtual bool CanShowAccountHome() const { return false; }
    virtual bool CanShowWebPage() const { return false; }
    virtual bool CanShowAchievements() const { return !achievements.empty(); }
    virtual bool CanShowLeaderboards() const { return !leaderboards.empty(); }
    virtual bool CanShowSaveGames() const { return false; }
    bool CanShowLeaderboard(const std::string& missionId) const;

    void ShowAccountHome() { DoShowAccountHome(); }
    void ShowWebPage() { DoShowWebPage(); }
    void ShowAchievements() { DoShowAchievements(); }
    void ShowLeaderboards() { DoShowLeaderboards(); }
    void ShowLeaderboard(const std::string& missionId);
    void ShowSaveGames() { DoShowSaveGames(); }

    // Takes in what other computers have written.
    MergeResult SynchroniseSaveGame(SaveGame& saveGame) { return DoSynchroniseSaveGame(saveGame); }
    // Hands over what was just saved.
    void CommitSaveGame(SaveGame& saveGame) { DoCommitSaveGame(saveGame); }
    // The service lacks something that was saved before. The next save hands it over, also without a change.
    virtual bool IsCommitDue() const { return false; }

protected:
    void OnCreated() override;

    virtual void DoInit() {}
    virtual void DoAuthenticate() {}
    virtual void DoDeauthenticate() {}
    virtual void DoShowAccountHome() {}
    virtual void DoShowWebPage() {}
    virtual void DoSetAchievementProgress(OnlineAchievement&, int, int) {}
    virtual void DoUnlockAchievement(OnlineAchievement&) {}
    virtual void DoShowAchievements() {}
    virtual void DoSubmitHighScore(const OnlineAccountLeaderboard&, const std::string&, int) {}
    virtual void DoShowLeaderboards() {}
    virtual void DoShowLeaderboard(const OnlineAccountLeaderboard&) {}
    virtual void DoIncrementStatistic(OnlineStatistic&, int) {}
    virtual void DoShowSaveGames() {}
    virtual MergeResult DoSynchroniseSaveGame(SaveGame&) { return MergeResult::None; }
    virtual void DoCommitSaveGame(SaveGame&) {}

    // The kinds of accounts tell by these how it went.
    void HandleAuthenticateSucceeded();
    void HandleAuthenticateFailed(const std::string& reason);
    void HandleDeauthenticate();
    void BeginAuthenticate();

private:
    void OnSaveGameLoaded();
    void OnEntryAdded(const std::string& missionId, const SaveGameLeaderboardEntry& entry);
    void OnUnlocked(OnlineAchievement& achievement);
    void OnProgress(OnlineAchievement& achievement, int value, int total);
    void OnIncremented(OnlineStatistic& statistic, int amount);
    void LoadAchievements();
    // Reports every run on the save game's board of that mission.
    void UpdateLeaderboard(const OnlineAccountLeaderboard& leaderboard);
    void UnloadAchievements();
    const OnlineAccountLeaderboard* FindLeaderboard(const std::string& missionId) const;

    static inline PerGame<Ref<OnlineAccount>> s_instance;
    bool m_isProcessing = false;
    bool m_isAuthenticated = false;
    std::string m_lastAuthFailReason;
    bool m_areAchievementsLoaded = false;
    std::vector<Ref<OnlineAchievement>> m_achievementInstances;
    std::vector<Ref<OnlineStatistic>> m_statisticInstances;
};

} // namespace vantrel
