#include "net/ServerBlackboard.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "net/NetServer.h"

#include <bit>

namespace vantrel {

FIELDS(ServerBlackboard)

using ConnectionState = BlackboardPlayer::ConnectionState;

void ServerBlackboard::OnCreated()
{
    m_serverStartGameTime = Time::Now();
    m_serverStartRealTime = Time::RealSinceStart();
}

float ServerBlackboard::GetElapsedGameTime() const { return float(Time::Now() - m_serverStartGameTime); }
float ServerBlackboard::GetElapsedRealTime() const { return float(Time::RealSinceStart() - m_serverStartRealTime); }

NetServer* ServerBlackboard::Server()
{
    if (!m_server)
        m_server = GetComponent<NetServer>();
    return m_server;
}

void ServerBlackboard::SetDirty(float timeUntilSend)
{
    m_timeUntilSendDirty = m_isDirty ? std::min(m_timeUntilSendDirty, timeUntilSend) : timeUntilSend;
    m_isDirty = true;
}

void ServerBlackboard::OnFrame()
{
    if (!m_isDirty)
        return;
    m_timeUntilSendDirty = std::max(m_timeUntilSendDirty - Time::UnscaledDelta(), 0.0f);
    if (m_timeUntilSendDirty > 0)
        return;
    m_isDirty = false;
    m_lastUpdateTime = GetCurrentGameTime();
    ByteWriter writer;
    Serialise(writer);
    NetBytes snapshot = writer.Take();
    // Snapshots travel in 256 bytes, 512, 1024 and so on, filled up with zeros. Readers stop where the match ends.
    snapshot.resize(std::max(std::bit_ceil(snapshot.size()), size_t(256)));
    Server()->Send(NetMessageType::BlackboardUpdate, NetMessageRecipient::All, MakeNetArgs(snapshot));
}

void ServerBlackboard::Reset()
{
    Super::Reset();
    m_unlockedMissions.clear();
    m_isDirty = false;
    m_timeUntilSendDirty = 0;
    m_serverStartGameTime = Time::Now();
    m_serverStartRealTime = Time::RealSinceStart();
    m_screenStateBeginGameTime = m_screenStateBeginRealTime = 0;
}

void ServerBlackboard::SetScreenState(BlackboardScreenState screenState)
{
    if (m_screenState == screenState)
        return;
    m_screenState = screenState;
    m_screenStateBeginGameTime = GetElapsedGameTime();
    m_screenStateBeginRealTime = GetElapsedRealTime();
    SetDirty();
}

void ServerBlackboard::SetCountdown(int countdown)
{
    if (std::exchange(m_countdown, countdown) != countdown)
        SetDirty();
}

void ServerBlackboard::SetCountdownCancelPlayer(int playerUID)
{
    m_countdownCancelPlayerUID = playerUID;
    SetDirty();
}

void ServerBlackboard::SetMission(const std::string& missionName)
{
    m_missionName = missionName;
    SetDirty();
}

void ServerBlackboard::SetEnablePowerups(bool enable)
{
    if (std::exchange(m_enablePowerups, enable) != enable)
        SetDirty();
}

void ServerBlackboard::SetMissionUnlocked(int playerUID, const std::string& missionName)
{
    MissionManager* missions = MissionManager::Instance();
    if (!missions || !ListUtils::FindByName(missions->multiplayerMissions, missionName))
        return Log::Warning("[ServerBB] Player ", playerUID,
                            " tried to unlock a mission that doesn't exist: ", missionName);
    if (Contains(m_unlockedMissions, missionName))
        return;
    m_unlockedMissions.push_back(missionName);
    BroadcastPlayerMessage(std::make_shared<BlackboardMessage>(BlackboardMessageType::UnlockMission, missionName));
}

void ServerBlackboard::PrepareForNewGame(const std::string& missionName, const MatchRules& rules)
{
    m_countdown = 0;
    m_missionName = missionName;
    m_missionStartTime = GetCurrentGameTime();
    m_challengeName.clear();
    // Somebody may have paused when the last game was already over.
    m_pausePlayerUID = BlackboardPlayer::INVALID_UID;
    for (const auto& player : m_players)
        player->PrepareForNewGame(rules.startingPoints);
    m_rules = rules;
    SetDirty();
}

void ServerBlackboard::SetIsPaused(bool isPaused, int playerUID, NetPauseReason)
{
    m_pausePlayerUID = isPaused ? playerUID : BlackboardPlayer::INVALID_UID;
}

} // namespace vantrel
