#include "missions/RunScores.h"

#include "core/GUIUtils.h"
#include "engine/system/Log.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/StuntManager.h"

namespace vantrel {

void RunScores::LinkLeaderboardGroup()
{
    UnlinkLeaderboardGroup();
    Ref<LeaderboardManager> manager = LeaderboardManager::Instance();
    m_leaderboardGroup = manager ? manager->GetLeaderboardGroup(m_mission.MissionId()) : nullptr;
    m_personalBestScore = m_leaderboardGroup ? m_leaderboardGroup->PersonalBestScore() : 0;
    if (!m_leaderboardGroup)
        return;
    m_leaderboardGroup->FriendsLeaderboardLoaded.Add(FriendsLeaderboardLoaded());
    m_leaderboardGroup->LoadLeaderboard(LeaderboardScope::Friends);
}

void RunScores::UnlinkLeaderboardGroup()
{
    if (auto group = std::exchange(m_leaderboardGroup, nullptr))
        group->FriendsLeaderboardLoaded.Remove(FriendsLeaderboardLoaded());
}

Delegate<void(const LoadedLeaderboard&)> RunScores::FriendsLeaderboardLoaded()
{
    return {&m_mission, [this](const LoadedLeaderboard& loaded) {
                TargetScoresLoaded.Raise(GenerateTargetScores(&loaded.board, loaded.personalBest.get()));
            }};
}

MissionMedal* RunScores::GetBestAchievedMedal() const
{
    MissionMedal* best = nullptr;
    for (const Ref<MissionMedal>& medal : m_mission.medals)
        if (medal->IsComplete() &&
            (!best || LeaderboardUtils::IsScoreBetter(m_mission.Sorting(), medal->score, best->score)))
            best = medal;
    return best;
}

MissionMedal* RunScores::GetNextTargetMedal() const
{
    for (const Ref<MissionMedal>& medal : m_mission.medals)
        if (!medal->IsComplete() && !medal->IsFinalised())
            return medal;
    return nullptr;
}

std::vector<TargetScore> RunScores::GenerateTargetScores(const ILeaderboard* friendsLeaderboard,
                                                         const ILeaderboardEntry* personalBest)
{
    std::vector<TargetScore> targets;
    if (m_mission.Sorting() == LeaderboardSorting::Ascending)
        return targets;
    if (personalBest)
        m_personalBestScore = std::max(m_personalBestScore, personalBest->Score());
    if (!friendsLeaderboard)
        Log::Warning("[Scores] Friend leaderboard [", m_mission.MissionId(),
                     "] was not available; friend scores will not show in notifications");
    int friendCount = friendsLeaderboard ? std::min(friendsLeaderboard->EntryCount(), MaxFriendsInSummaryBoard) : 0;
    for (int i = 0; i < friendCount; i++) {
        auto entry = friendsLeaderboard->GetEntry(i);
        if (entry->PlayerId() != LocalPlayerId && entry->Score() > m_personalBestScore)
            targets.push_back({TargetScoreSource::Friend, entry->Score(), entry->PlayerName(), entry->PlayerId(),
                               entry->IconName(), 0, nullptr});
    }
    if (m_personalBestScore != 0)
        targets.push_back({TargetScoreSource::Friend, m_personalBestScore,
                           GUIUtils::GetTermTranslation(PersonalBestText), "",
                           personalBest ? personalBest->IconName() : "", 0, nullptr});
    for (const Ref<MissionMedal>& medal : m_mission.medals)
        if (!medal->IsWon() && medal->score > m_personalBestScore)
            targets.push_back({TargetScoreSource::Medal, medal->score, GUIUtils::GetTermTranslation(medal->description),
                               "", medal->iconName, medal->rewardStars, medal->reward});
    std::stable_sort(targets.begin(), targets.end(),
                     [](const TargetScore& a, const TargetScore& b) { return a.Score < b.Score; });
    return targets;
}

std::shared_ptr<SaveGameLeaderboardEntry> RunScores::TakeResult(int score)
{
    if (LeaderboardUtils::IsScoreBetter(m_mission.Sorting(), score, m_personalBestScore))
        m_personalBestScore = score;
    Difficulty difficulty = RankManager::CurrentDifficulty();
    int maxCombo = StuntManager::Instance() ? StuntManager::Instance()->MaxCombo() : 0;
    std::string extraData = SaveGameManager::GenerateScoreExtraData(
        score, m_mission.CurrentDistance(), m_mission.CurrentDuration(), m_mission.CoinsGained(),
        int(m_mission.ScreenshotIds().size()), m_mission.HasUsedSecondChance(),
        m_mission.Loadout().CurrentStartingMountIndex(), maxCombo, difficulty);
    const Item* avatar = ItemManager::LocalPlayerAvatar();
    return SaveGameManager::GenerateLeaderboardEntry(avatar ? avatar->iconName : "", SaveGameManager::LocalPlayerName(),
                                                     score, difficulty, extraData);
}

bool RunScores::KeepBeatenScore()
{
    int score = m_mission.Score();
    auto isBeaten = [&](int other) { return LeaderboardUtils::IsScoreBetter(m_mission.Sorting(), score, other); };
    bool hasMedal = std::any_of(m_mission.medals.begin(), m_mission.medals.end(), [&](const Ref<MissionMedal>& medal) {
        return !medal->IsWon() && isBeaten(medal->score);
    });
    // Where less is better, only the end tells.
    if (m_mission.Sorting() == LeaderboardSorting::Ascending || !SaveGameManager::IsLoaded() ||
        !(hasMedal || (m_personalBestScore > 0 && isBeaten(m_personalBestScore))))
        return false;
    return SaveGameManager::AddLeaderboardEntry(m_mission.MissionId(), TakeResult(score));
}

} // namespace vantrel
