#include "net/ClientBlackboard.h"

#include "core/Debug.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/Item.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"

namespace vantrel {

FIELDS(ClientBlackboard)

NetClient* ClientBlackboard::Client()
{
    if (!m_client)
        m_client = GetComponent<NetClient>();
    return m_client;
}

float ClientBlackboard::GetTimeSinceDeserialise() const { return float(Time::Now() - m_deserialiseTime); }

BlackboardPlayer* ClientBlackboard::FindLocalPlayer() const { return FindPlayerByUID(NetManager::LocalPlayerUID()); }

BlackboardPlayer& ClientBlackboard::GetLocalPlayer() const
{
    if (BlackboardPlayer* player = FindLocalPlayer())
        return *player;
    Log::Warning("[ClientBB] No local player");
    static BlackboardPlayer nobody(BlackboardPlayer::INVALID_UID);
    return nobody = BlackboardPlayer(BlackboardPlayer::INVALID_UID);
}

std::string ClientBlackboard::GetPlayerDisplayName() const
{
    const BlackboardPlayer& player = GetLocalPlayer();
    Debug::Log("[ClientBB] GetPlayerDisplayName: playerUID ", player.uid);
    return player.displayName;
}

std::string ClientBlackboard::GetPlayerAvatarName() const
{
    const BlackboardPlayer& player = GetLocalPlayer();
    Debug::Log("[ClientBB] GetPlayerCostumeName: playerUID ", player.uid);
    return player.avatar;
}

bool ClientBlackboard::HasVotedForMission(const std::string& missionName) const
{
    return GetLocalPlayer().votedMissionName == missionName;
}

Powerup* ClientBlackboard::GetPowerup() const
{
    const std::string& name = GetLocalPlayer().powerupName;
    return name.empty() ? nullptr : PowerupManager::FindPowerup(name);
}

bool ClientBlackboard::IsPlayerDead(int playerUID) const
{
    if (playerUID == BlackboardPlayer::INVALID_UID)
        return GetLocalPlayer().isDead;
    if (BlackboardPlayer* player = FindPlayerByUID(playerUID))
        return player->isDead;
    Log::Warning("[ClientBB] IsPlayerDead: No player with UID ", playerUID);
    return true;
}

std::string ClientBlackboard::GetPausePlayerName() const
{
    if (BlackboardPlayer* player = FindPlayerByUID(m_pausePlayerUID))
        return player->displayName;
    Log::Warning("[ClientBB] Unable to find pause player ", m_pausePlayerUID);
    return {};
}

void ClientBlackboard::Send(NetMessageType type, const NetArgs& args) { Client()->Send(type, args); }

void ClientBlackboard::SetPlayerDisplayName(const std::string& displayName)
{
    const BlackboardPlayer& player = GetLocalPlayer();
    Debug::Log("[ClientBB] SetPlayerDisplayName: playerUID ", player.uid, " displayName ", displayName);
    if (player.displayName != displayName)
        Send(NetMessageType::SetPlayerDisplayName, MakeNetArgs(player.uid, displayName));
}

void ClientBlackboard::SetPlayerOnlinePlayerId(const std::string& onlinePlayerId)
{
    const BlackboardPlayer& player = GetLocalPlayer();
    Debug::Log("[ClientBB] SetPlayerOnlinePlayerId: playerUID ", player.uid, " onlinePlayerId ", onlinePlayerId);
    if (player.onlinePlayerId == onlinePlayerId)
        return Debug::Log("[ClientBB] Online player id already matches");
    Send(NetMessageType::SetPlayerOnlinePlayerId, MakeNetArgs(player.uid, onlinePlayerId));
}

void ClientBlackboard::SetPlayerAvatarName(const std::string& avatarName)
{
    const BlackboardPlayer& player = GetLocalPlayer();
    Debug::Log("[ClientBB] SetPlayerAvatarName: playerUID ", player.uid, " costumeName ", avatarName);
    if (player.avatar == avatarName)
        return Debug::Log("[ClientBB] Avatar name already matches");
    Send(NetMessageType::SetPlayerAvatarName, MakeNetArgs(player.uid, avatarName));
}

void ClientBlackboard::SetPlayerState(BlackboardPlayer::State state)
{
    const BlackboardPlayer& player = GetLocalPlayer();
    Debug::Log("[ClientBB] SetPlayerState: playerUID ", player.uid, " state ", EnumName(state));
    if (player.state == state)
        return Debug::Log("[ClientBB] State already matches");
    Send(NetMessageType::SetPlayerState, MakeNetArgs(player.uid, state));
}

void ClientBlackboard::SetMission(const std::string& missionName)
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] SetMission: playerUID ", uid, " missionName ", missionName);
    Send(NetMessageType::SetMission, MakeNetArgs(uid, missionName));
}

void ClientBlackboard::VoteForMission(const std::string& missionName)
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] VoteForMission: playerUID ", uid, " missionName ", missionName);
    Send(NetMessageType::VoteForMission, MakeNetArgs(uid, missionName));
}

void ClientBlackboard::RequestStartGame()
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] RequestStartGame: playerUID ", uid);
    Send(NetMessageType::RequestStartGame, MakeNetArgs(uid));
}

void ClientBlackboard::CancelStartGame()
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] CancelStartGame: playerUID ", uid);
    Send(NetMessageType::CancelStartGame, MakeNetArgs(uid));
}

void ClientBlackboard::SetMissionUnlocked(const Item& item)
{
    // Sent while this player still joins, when the match can't tell his uid yet.
    int uid = NetManager::LocalPlayerUID();
    Debug::Log("[ClientBB] SetMissionUnlocked: playerUID ", uid, ", item  ", item.Name());
    Send(NetMessageType::SetMissionUnlocked, MakeNetArgs(uid, item.Name()));
}

void ClientBlackboard::SetChallengeComplete(const std::string& challengeName)
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] SetChallengeComplete: playerUID ", uid, " challenge ", challengeName);
    Send(NetMessageType::ChallengeComplete, MakeNetArgs(uid, challengeName));
}

void ClientBlackboard::AddPoints(int points)
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] AddPoints: playerUID ", uid, " points ", points);
    Send(NetMessageType::AddPoints, MakeNetArgs(uid, points));
}

void ClientBlackboard::SetPowerupPickedUp(const Powerup& powerup)
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] SetPowerupPickedUp: playerUID ", uid, " powerupName ", powerup.Name());
    Send(NetMessageType::PowerupPickedUp, MakeNetArgs(uid, powerup.Name()));
}

void ClientBlackboard::SetPowerupUsed(int targetPlayerUID)
{
    int uid = GetLocalPlayer().uid;
    Debug::Log("[ClientBB] SetPowerupUsed: playerUID ", uid, " on player ", targetPlayerUID);
    Send(NetMessageType::PowerupUsed, MakeNetArgs(uid, targetPlayerUID));
}

void ClientBlackboard::SetPlayerDead() { Send(NetMessageType::PlayerDead, MakeNetArgs(GetLocalPlayer().uid)); }

void ClientBlackboard::SendSpeech(int targetPlayerUID, const std::string& speechText,
                                  const std::string& speechParameter)
{
    Send(NetMessageType::SendSpeech, MakeNetArgs(GetLocalPlayer().uid, targetPlayerUID, speechText, speechParameter));
}

void ClientBlackboard::SetMessageRead(BlackboardMessage& message)
{
    if (message.isRead)
        return Log::Warning("[ClientBB] SetMessageRead: Message id ", message.Id(), " type ", EnumName(message.type),
                            " was already read");
    int uid = GetLocalPlayer().uid;
    Send(NetMessageType::MessageRead, MakeNetArgs(uid, message.Id()));
    message.isRead = true;
    Debug::Log("[ClientBB] SetMessageRead: playerUID ", uid, " messageId ", message.Id());
}

void ClientBlackboard::SetIsPaused(bool isPaused, NetPauseReason pauseReason)
{
    Debug::Log("[ClientBB] SetIsPaused: ", isPaused, ", pauseReason ", EnumName(pauseReason));
    Send(NetMessageType::IsPaused, MakeNetArgs(isPaused, GetLocalPlayer().uid, pauseReason));
}

void ClientBlackboard::Reset()
{
    Super::Reset();
    m_isValid = false;
    m_deserialiseTime = 0;
}

void ClientBlackboard::Deserialise(const NetBytes& snapshot)
{
    ByteReader reader(snapshot);
    m_isValid = true;
    Debug::Log("[ClientBB] Begin deserialise");
    m_serverName = reader.Text();
    m_lastUpdateTime = reader.Float();
    m_screenState = BlackboardScreenState(reader.Byte());
    m_countdown = reader.Int();
    m_countdownCancelPlayerUID = reader.Int();
    m_missionName = reader.Text();
    m_missionStartTime = reader.Float();
    m_challengeName = reader.Text();
    m_challengeEndTime = reader.Float();
    m_challengeFailOnComplete = reader.Bool();
    m_challengeIsFinal = reader.Bool();
    m_challengeIsResolved = reader.Bool();
    m_enablePowerups = reader.Bool();

    std::vector<int> stillThere;
    int count = reader.Byte();
    if (count > MAX_PLAYERS)
        throw std::runtime_error("more players than a match holds");
    // A snapshot that broke off in the middle may have left too many behind.
    if (m_players.size() > MAX_PLAYERS)
        m_players.clear();
    for (int left = count; left > 0; left--) {
        int uid = reader.Int();
        stillThere.push_back(uid);
        BlackboardPlayer* player = FindPlayerByUID(uid);
        if (!player)
            player = m_players.emplace_back(std::make_shared<BlackboardPlayer>(uid)).get();
        player->Deserialise(reader);
        player->hostsPlace = count - left;
    }
    std::erase_if(m_players, [&](auto& player) { return !Contains(stillThere, player->uid); });
    m_pausePlayerUID = reader.Int();
    Debug::Log("[ClientBB] End deserialise, num players: ", m_players.size());
    m_deserialiseTime = Time::Now();
}

} // namespace vantrel
