#include "save/online/OnlineAccount.h"

#include "engine/content/Fields.h"
#include "save/SaveGame.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAchievement.h"

namespace vantrel {

FIELDS(OnlineAccount::OnlineAchievementWithId, id, achievement)
FIELDS(OnlineAccount::OnlineAccountLeaderboard, missionId, leaderboardId)
FIELDS(OnlineAccount::OnlineStatisticWithId, name, id, statistic)
FIELDS(OnlineAccount, accountType, iconName, displayName, achievements, leaderboards, statistics)

void OnlineAccount::OnCreated()
{
    if (!IsSupported() || Instance())
        return;
    s_instance = this;
    for (const OnlineAchievementWithId& one : achievements) {
        OnlineAchievement* achievement = Instantiate(one.achievement.Get(), &GetObject());
        if (!achievement)
            continue;
        achievement->Id = one.id;
        achievement->Account = this;
        ListenForLife(achievement->Changed, &OnlineAccount::OnProgress);
        ListenForLife(achievement->Unlocked, &OnlineAccount::OnUnlocked);
        m_achievementInstances.push_back(achievement);
    }
    for (const OnlineStatisticWithId& one : statistics) {
        OnlineStatistic* statistic = Instantiate(one.statistic.Get(), &GetObject());
        if (!statistic)
            continue;
        statistic->Id = one.id;
        statistic->Account = this;
        ListenForLife(statistic->Incremented, &OnlineAccount::OnIncremented);
        m_statisticInstances.push_back(statistic);
    }
    ListenForLife(SaveGameManager::Loaded, &OnlineAccount::OnSaveGameLoaded);
    ListenForLife(SaveGame::LeaderboardEntryAdded, &OnlineAccount::OnEntryAdded);
    DoInit();
}

void OnlineAccount::OnProgress(OnlineAchievement& achievement, int value, int total)
{
    DoSetAchievementProgress(achievement, value, total);
}

void OnlineAccount::OnIncremented(OnlineStatistic& statistic, int amount) { DoIncrementStatistic(statistic, amount); }

void OnlineAccount::OnUnlocked(OnlineAchievement& achievement)
{
    DoUnlockAchievement(achievement);
    achievement.Unload();
}

void OnlineAccount::OnSaveGameLoaded()
{
    if (m_isAuthenticated)
        LoadAchievements();
    else
        UnloadAchievements();
}

void OnlineAccount::LoadAchievements()
{
    if (std::exchange(m_areAchievementsLoaded, true))
        return;
    for (const Ref<OnlineAchievement>& one : m_achievementInstances)
        one->Load();
    for (const Ref<OnlineStatistic>& one : m_statisticInstances)
        one->Load();
    // Scores from before the player signed in are his, too.
    for (const OnlineAccountLeaderboard& one : leaderboards)
        UpdateLeaderboard(one);
}

void OnlineAccount::UnloadAchievements()
{
    if (!std::exchange(m_areAchievementsLoaded, false))
        return;
    for (const Ref<OnlineAchievement>& one : m_achievementInstances)
        one->Unload();
    for (const Ref<OnlineStatistic>& one : m_statisticInstances)
        one->Unload();
}

void OnlineAccount::BeginAuthenticate()
{
    m_isProcessing = true;
    DoAuthenticate();
}

void OnlineAccount::Authenticate()
{
    if (!m_isAuthenticated)
        BeginAuthenticate();
}

void OnlineAccount::Deauthenticate()
{
    if (!m_isAuthenticated)
        return;
    m_isProcessing = true;
    DoDeauthenticate();
}

void OnlineAccount::ClearError()
{
    if (!m_isProcessing)
        m_lastAuthFailReason.clear();
}

void OnlineAccount::HandleAuthenticateSucceeded()
{
    m_isProcessing = false;
    m_isAuthenticated = true;
    m_lastAuthFailReason.clear();
    if (SaveGameManager::IsLoaded())
        LoadAchievements();
    Authenticated.Raise(*this);
}

void OnlineAccount::HandleAuthenticateFailed(const std::string& reason)
{
    m_isProcessing = false;
    m_isAuthenticated = false;
    m_lastAuthFailReason = reason;
}

void OnlineAccount::HandleDeauthenticate()
{
    m_isProcessing = false;
    m_isAuthenticated = false;
    m_lastAuthFailReason.clear();
    UnloadAchievements();
    Deauthenticated.Raise(*this);
}

const OnlineAccount::OnlineAccountLeaderboard* OnlineAccount::FindLeaderboard(const std::string& missionId) const
{
    for (const OnlineAccountLeaderboard& one : leaderboards)
        if (one.missionId == missionId)
            return &one;
    return nullptr;
}

bool OnlineAccount::CanShowLeaderboard(const std::string& missionId) const
{
    return CanShowLeaderboards() && FindLeaderboard(missionId);
}

void OnlineAccount::ShowLeaderboard(const std::string& missionId)
{
    if (const OnlineAccountLeaderboard* leaderboard = FindLeaderboard(missionId))
        DoShowLeaderboard(*leaderboard);
}

void OnlineAccount::OnEntryAdded(const std::string& missionId, const SaveGameLeaderboardEntry& entry)
{
    if (const OnlineAccountLeaderboard* leaderboard = FindLeaderboard(missionId))
        DoSubmitHighScore(*leaderboard, entry.PlayerName(), entry.Score());
}

void OnlineAccount::UpdateLeaderboard(const OnlineAccountLeaderboard& leaderboard)
{
    if (auto board = SaveGameManager::GetLeaderboard(leaderboard.missionId))
        board->ForEach(
            [&](ILeaderboardEntry& entry) { DoSubmitHighScore(leaderboard, entry.PlayerName(), entry.Score()); });
}

} // namespace vantrel
