// What players ask of the host.
#include "core/DataUtils.h"
#include "core/HashtableUtils.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "net/ServerBlackboard.h"

#include <cmath>
#include <nlohmann/json.hpp>

namespace vantrel {

using ConnectionState = BlackboardPlayer::ConnectionState;
using ScreenState = BlackboardScreenState;

#define HANDLE(Type) m_netMsgRouter.Add<&NetServer::Msg_##Type>(*this, NetMessageType::Type, "Msg_" #Type)

void NetServer::InitNetMsgHandlers()
{
    HANDLE(NegotiateConnection);
    HANDLE(UserQuitting);
    HANDLE(SetPlayerDisplayName);
    HANDLE(SetPlayerOnlinePlayerId);
    HANDLE(SetPlayerAvatarName);
    HANDLE(SetPlayerState);
    HANDLE(SetMission);
    HANDLE(VoteForMission);
    HANDLE(RequestStartGame);
    HANDLE(CancelStartGame);
    HANDLE(SetMissionUnlocked);
    HANDLE(ChallengeComplete);
    HANDLE(AddPoints);
    HANDLE(PowerupPickedUp);
    HANDLE(PowerupUsed);
    HANDLE(PlayerDead);
    HANDLE(SendSpeech);
    HANDLE(MessageRead);
    HANDLE(IsPaused);
    HANDLE(PingResponse);
}

#undef HANDLE

// Names of things that the host doesn't have never reach the others.
static bool IsMatch(const std::string& missionName)
{
    MissionManager* missions = MissionManager::Instance();
    return missions && ListUtils::FindByName(missions->multiplayerMissions, missionName);
}

// Two players of one name can't be told apart, and most keep the hero's, with which the game begins. Those who are gone
// don't count: one of them may be back with another uid.
static std::string FindFreeName(const ServerBlackboard& match, int uid, const std::string& name)
{
    auto isTaken = [&](const std::string& wanted) {
        return std::any_of(match.Players().begin(), match.Players().end(), [&](const auto& player) {
            return player->uid != uid && !player->IsGone() && player->displayName == wanted;
        });
    };
    std::string free = name, begin = name;
    for (int i = 2; !name.empty() && isTaken(free); i++)
        while (NetUtils::CleanName(free = Concat(begin, ' ', i)) != free) {
            while (begin.size() > 1 && (begin.back() & 0xc0) == 0x80)
                begin.pop_back();
            begin.pop_back();
        }
    return free;
}

void NetServer::Refuse(int uid, NetRejectConnectionReason reason)
{
    Send(NetMessageType::RejectConnection, NetMessageRecipient::All, MakeNetArgs(uid, reason));
}

void NetServer::Msg_NegotiateConnection(uint8_t protocolVersion, std::string protocolUserData, int uid,
                                        std::string extraData)
{
    // An impostor gets no answer, as it would reach the player he pretends to be.
    if (m_msgImpl && (uid == NetManager::LocalPlayerUID() || !m_msgImpl->CanSenderBe(uid, protocolUserData))) {
        Log::Warning("[NetServer] Closing a connection that pretends to be player ", uid);
        return m_msgImpl->CloseSender();
    }
    if (protocolVersion != NetManager::PROTOCOL_VERSION) {
        Log::Info("[NetServer] Rejecting new player because version differs (", protocolVersion, " vs ",
                  NetManager::PROTOCOL_VERSION, ")");
        return Refuse(uid, NetRejectConnectionReason::VersionMismatch);
    }
    auto table = HashtableUtils::Decode(extraData);
    if (!table || !table->is_object()) {
        Log::Info("[NetServer] Rejecting new player because extradata could not be parsed");
        return Refuse(uid, NetRejectConnectionReason::VersionMismatch);
    }
    NetNegotiationData data;
    data.FromHashtable(*table);
    if (!m_serverBlackboard->AddPlayer(uid)) {
        Log::Info("[NetServer] Rejecting new player because server is full");
        return Refuse(uid, NetRejectConnectionReason::ServerFull);
    }
    if (m_msgImpl)
        m_msgImpl->OnConnectionAccepted(protocolUserData, uid);
    m_serverBlackboard->SetPlayerConnectionState(uid, ConnectionState::Connected);
    Msg_SetPlayerDisplayName(uid, data.PlayerName);
    Msg_SetPlayerAvatarName(uid, data.AvatarName);
    Send(NetMessageType::AcceptConnection, NetMessageRecipient::All, MakeNetArgs(uid));
}

void NetServer::Msg_UserQuitting(int uid)
{
    Log::Info("[NetServer] HandleUserQuitting: playerUID ", uid);
    m_serverBlackboard->SetPlayerConnectionState(uid, ConnectionState::ManualQuit);
}

void NetServer::Msg_SetPlayerDisplayName(int uid, std::string displayName)
{
    m_serverBlackboard->SetPlayerDisplayName(uid,
                                             FindFreeName(*m_serverBlackboard, uid, NetUtils::CleanName(displayName)));
}

void NetServer::Msg_SetPlayerOnlinePlayerId(int uid, std::string onlinePlayerId)
{
    m_serverBlackboard->SetPlayerOnlinePlayerId(uid, onlinePlayerId);
}

void NetServer::Msg_SetPlayerAvatarName(int uid, std::string avatarName)
{
    if (ItemManager::Instance() && ItemManager::Instance()->GetItem("avatar", avatarName))
        m_serverBlackboard->SetPlayerAvatarName(uid, avatarName);
}

void NetServer::Msg_SetPlayerState(int uid, BlackboardPlayer::State state)
{
    m_serverBlackboard->SetPlayerState(uid, state);
}

void NetServer::Msg_SetMission(int uid, std::string missionName)
{
    ScreenState screen = m_serverBlackboard->ScreenState();
    Log::Info("[NetServer] HandleSetMission: playerUID ", uid, " missionName ", missionName, " screenState ",
              EnumName(screen));
    if ((screen == ScreenState::Lobby || screen == ScreenState::Podium) && IsMatch(missionName))
        m_serverBlackboard->SetMission(missionName);
}

void NetServer::Msg_VoteForMission(int uid, std::string missionName)
{
    if (IsMatch(missionName))
        m_serverBlackboard->VoteForMission(uid, missionName);
}

void NetServer::Msg_RequestStartGame(int)
{
    ScreenState screen = m_serverBlackboard->ScreenState();
    const auto& all = m_serverBlackboard->Players();
    auto players = std::count_if(all.begin(), all.end(), [](auto& player) { return player->IsConnected(); });
    if (screen == ScreenState::Lobby && players > 1)
        m_serverBlackboard->SetScreenState(ScreenState::Countdown);
    else
        Log::Info("[NetServer] HandleRequestStartGame: Could not start game, screen state ", EnumName(screen),
                  " players ", players);
}

void NetServer::Msg_CancelStartGame(int uid)
{
    if (m_serverBlackboard->ScreenState() != ScreenState::Countdown)
        return Log::Info("[NetServer] HandleCancelStartGame: Tried to cancel game start but we aren't counting down");
    m_serverBlackboard->SetCountdownCancelPlayer(uid);
    m_serverBlackboard->SetScreenState(ScreenState::Lobby);
}

void NetServer::Msg_SetMissionUnlocked(int uid, std::string itemName)
{
    m_serverBlackboard->SetMissionUnlocked(uid, itemName);
}

void NetServer::Msg_ChallengeComplete(int uid, std::string challengeName)
{
    m_serverBlackboard->SetPlayerChallengeComplete(uid, challengeName);
}

void NetServer::Msg_AddPoints(int uid, int points) { m_serverBlackboard->AddPoints(uid, points); }

void NetServer::Msg_PowerupPickedUp(int uid, std::string powerupName)
{
    m_serverBlackboard->GivePowerupToPlayer(uid, powerupName);
}

void NetServer::Msg_PowerupUsed(int uid, int targetPlayerUID)
{
    // It may have been used before he saw that the match is over. Nobody stands upside down on the podium for it.
    if (m_serverBlackboard->IsInGame())
        m_serverBlackboard->ApplyPlayerPowerup(uid, targetPlayerUID);
}

void NetServer::Msg_PlayerDead(int uid) { m_serverBlackboard->SetPlayerDead(uid); }

void NetServer::Msg_SendSpeech(int uid, int toPlayerUID, std::string speechText, std::string speechParameter)
{
    // Heroes say what the game has words for, nothing that somebody has typed.
    if (NetUtils::IsSpeech(speechText))
        m_serverBlackboard->HandleSpeech(uid, toPlayerUID, speechText, NetUtils::CleanName(speechParameter));
}

void NetServer::Msg_MessageRead(int uid, int messageId) { m_serverBlackboard->RemovePlayerMessage(uid, messageId); }

void NetServer::Msg_IsPaused(bool isPaused, int uid, NetPauseReason pauseReason)
{
    m_serverBlackboard->SetIsPaused(isPaused, uid, pauseReason);
}

void NetServer::Msg_PingResponse(int uid, float requestTime)
{
    auto now = float(Time::UnscaledNow());
    // Any other time was never sent with a request.
    if (requestTime > 0 && requestTime <= now)
        m_serverBlackboard->SetPingTime(uid, requestTime, now - requestTime);
}

} // namespace vantrel
