#include "net/Blackboard.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Random.h"

namespace vantrel {

FIELDS(Blackboard)

bool Blackboard::IsInGame() const
{
    return m_screenState >= BlackboardScreenState::Loading && m_screenState <= BlackboardScreenState::Points;
}

BlackboardPlayer* Blackboard::FindPlayerByUID(int playerUID) const
{
    for (const auto& player : m_players)
        if (player->uid == playerUID)
            return player.get();
    return nullptr;
}

int Blackboard::GetRandomPlayerUID(int excludeUID) const
{
    std::vector<int> candidates;
    for (const auto& player : m_players)
        if (player->uid != excludeUID && player->IsConnected())
            candidates.push_back(player->uid);
    return Random::Pick(candidates);
}

int Blackboard::GetLeaderUID(int excludeUID, int preferredUID) const
{
    int mostPoints = -1;
    std::vector<int> leaders;
    for (const auto& player : m_players) {
        if (player->uid == excludeUID || !player->IsConnected() || player->gamePoints < mostPoints)
            continue;
        if (player->gamePoints > mostPoints)
            leaders.clear();
        mostPoints = player->gamePoints;
        leaders.push_back(player->uid);
    }
    return Contains(leaders, preferredUID) ? preferredUID : Random::Pick(leaders);
}

bool Blackboard::IsAnyPlayerWinner() const
{
    return std::any_of(m_players.begin(), m_players.end(), [](auto& player) { return player->isWinner; });
}

void Blackboard::Reset()
{
    m_serverName.clear();
    m_lastUpdateTime = 0;
    m_screenState = BlackboardScreenState::Lobby;
    m_countdown = 0;
    m_missionName.clear();
    m_missionStartTime = 0;
    m_challengeName.clear();
    m_challengeEndTime = 0;
    m_challengeFailOnComplete = m_challengeIsFinal = m_challengeIsResolved = false;
    m_enablePowerups = false;
    m_players.clear();
    m_pausePlayerUID = BlackboardPlayer::INVALID_UID;
}

void Blackboard::Serialise(ByteWriter& writer) const
{
    writer.Text(m_serverName);
    writer.Float(m_lastUpdateTime);
    writer.Byte(uint8_t(m_screenState));
    writer.Int(m_countdown);
    writer.Int(m_countdownCancelPlayerUID);
    writer.Text(m_missionName);
    writer.Float(m_missionStartTime);
    writer.Text(m_challengeName);
    writer.Float(m_challengeEndTime);
    writer.Bool(m_challengeFailOnComplete);
    writer.Bool(m_challengeIsFinal);
    writer.Bool(m_challengeIsResolved);
    writer.Bool(m_enablePowerups);
    writer.Byte(uint8_t(m_players.size()));
    for (const auto& player : m_players) {
        writer.Int(player->uid);
        player->Serialise(writer);
    }
    writer.Int(m_pausePlayerUID);
}

} // namespace vantrel
