// Challenges, points, and who has won.
#include "engine/system/EnumNames.h"
#include "engine/system/Log.h"
#include "net/ServerBlackboard.h"
#include "net/SpeechBag.h"
#include "scoring/challenges/ChallengeManager.h"

#include <algorithm>
#include <tuple>

namespace vantrel {

using ChallengeStatus = BlackboardPlayer::ChallengeStatus;

namespace {

bool IsDone(const BlackboardPlayer& player) { return player.challengeStatus != ChallengeStatus::None; }
// A player who has left after he was done with the challenge keeps his result.
bool TakesPart(const BlackboardPlayer& player) { return player.IsConnected() || IsDone(player); }

int LastPlacement(const Blackboard::PlayerList& players)
{
    int last = 0;
    for (const auto& player : players)
        last = std::max(last, player->challengePlacement);
    return last;
}

int AddWithin(int points, int more, int most)
{
    return int(std::clamp<int64_t>(int64_t(points) + more, 0, std::max(most, 0)));
}

} // namespace

void ServerBlackboard::AddPoints(int playerUID, int points)
{
    BlackboardPlayer* player = Find(playerUID, "AddPoints");
    if (!player)
        return;
    // Before the first game nobody knows how many points win.
    if (!m_rules)
        return Log::Warning("[ServerBB] No mission, could not determine max points");
    if (IsAnyPlayerWinner())
        return;
    player->gamePoints = AddWithin(player->gamePoints, points, m_rules->maxPoints);
    player->isWinner = player->gamePoints == m_rules->maxPoints;
    SetDirty(player->isWinner ? 0 : LAZY_SEND_DELAY_ADDPOINTS);
}

void ServerBlackboard::SetChallenge(const std::string& challengeName, float duration, bool challengeFailOnComplete,
                                    bool challengeIsFinal)
{
    if (m_challengeName == challengeName)
        return;
    m_challengeName = challengeName;
    m_challengeIsResolved = false;
    m_challengeFailOnComplete = challengeFailOnComplete;
    m_challengeIsFinal = challengeIsFinal;
    m_challengeEndTime = GetCurrentGameTime() + duration;
    for (const auto& player : m_players)
        player->challengePlacement = 0;
    SetDirty();
}

void ServerBlackboard::SetPlayerChallengeComplete(int playerUID, const std::string& challengeName)
{
    BlackboardPlayer* player = Find(playerUID, "SetPlayerChallengeComplete");
    if (!player)
        return;
    if (!HasChallenge() || challengeName != m_challengeName)
        return Log::Warning("[ServerBB] SetPlayerChallengeComplete: challenge did not match, [", m_challengeName,
                            "] vs [", challengeName, "] from player [", playerUID, "]");
    if (IsDone(*player))
        return Log::Warning("[ServerBB] SetPlayerChallengeComplete: player [", playerUID, "] already has a placement [",
                            player->challengePlacement, "] in challenge [", challengeName, "] status [",
                            EnumName(player->challengeStatus), "]");
    int last = LastPlacement(m_players);
    auto connected = std::count_if(m_players.begin(), m_players.end(), [](auto& one) { return one->IsConnected(); });
    ChallengeManager* challenges = ChallengeManager::Instance();
    if (last == 0 && !m_challengeFailOnComplete && connected > 2 && challenges && challenges->speechOnFirstToComplete)
        if (std::string line = challenges->speechOnFirstToComplete->ServerGetSpeechLine(); !line.empty())
            HandleSpeech(playerUID, BlackboardPlayer::INVALID_UID, line, "");
    player->challengePlacement = last + 1;
    player->challengeStatus = m_challengeFailOnComplete ? ChallengeStatus::Failed : ChallengeStatus::Successful;
    SetDirty();
}

bool ServerBlackboard::IsChallengeResolved() const
{
    if (!HasChallenge())
        return false;
    if (GetCurrentGameTime() >= m_challengeEndTime)
        return true;
    auto done = std::count_if(m_players.begin(), m_players.end(), [](auto& player) { return IsDone(*player); });
    auto all = std::count_if(m_players.begin(), m_players.end(), [](auto& player) { return TakesPart(*player); });
    return m_challengeFailOnComplete ? done == all : done >= std::max<ptrdiff_t>(1, all - 1);
}

void ServerBlackboard::CalculateChallengeResults()
{
    m_challengeIsResolved = true;
    SetDirty();
    std::vector<BlackboardPlayer*> notDone;
    int riders = 0;
    for (const auto& player : m_players) {
        player->challengePoints = 0;
        riders += TakesPart(*player);
        if (TakesPart(*player) && !IsDone(*player))
            notDone.push_back(player.get());
    }
    if (m_challengeFailOnComplete) {
        for (BlackboardPlayer* player : notDone) {
            player->challengeStatus = ChallengeStatus::Successful;
            player->challengePoints = 1;
        }
        return;
    }
    for (const auto& player : m_players)
        if (player->challengeStatus == ChallengeStatus::Successful && player->challengePlacement == 1)
            player->challengePoints = 1;
    // Only a player who is last all alone loses a point, and nobody is last of one.
    int next = LastPlacement(m_players) + 1;
    for (BlackboardPlayer* player : notDone) {
        player->challengeStatus = ChallengeStatus::Failed;
        player->challengePlacement = next;
        player->challengePoints = notDone.size() == 1 && riders > 1 ? -1 : 0;
    }
}

void ServerBlackboard::AddChallengePointsAndReset()
{
    if (!m_rules)
        return Log::Warning("[ServerBB] No mission, could not determine max points");
    bool wasDecided = IsAnyPlayerWinner();
    int most = m_rules->maxPoints;
    for (const auto& player : m_players) {
        player->gamePoints = AddWithin(player->gamePoints, player->challengePoints, most);
        player->challengeStatus = ChallengeStatus::None;
        player->challengePlacement = player->challengePoints = 0;
        if (!wasDecided && IsInMatch(*player) && player->gamePoints >= most)
            player->isWinner = true;
    }
    if (m_challengeIsFinal)
        DecideByPoints();
    m_challengeName.clear();
    SetDirty();
}

void ServerBlackboard::DecideByPoints()
{
    if (IsAnyPlayerWinner())
        return;
    int best = 0;
    for (const auto& player : m_players)
        if (IsInMatch(*player))
            best = std::max(best, player->gamePoints);
    for (const auto& player : m_players)
        player->isWinner = IsInMatch(*player) && player->gamePoints == best;
    SetDirty();
}

void ServerBlackboard::CalculateGamePlacements()
{
    auto rank = [this](const BlackboardPlayer& player) {
        return std::tuple(player.isWinner, IsInMatch(player), player.gamePoints);
    };
    for (const auto& player : m_players)
        player->gamePlacement = 1 + int(std::count_if(m_players.begin(), m_players.end(),
                                                      [&](auto& other) { return rank(*other) > rank(*player); }));
    SetDirty();
}

} // namespace vantrel
