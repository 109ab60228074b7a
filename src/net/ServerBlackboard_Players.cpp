// Who plays, and what he is told.
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "missions/ItemManager.h"
#include "net/ServerBlackboard.h"
#include "net/SpeechBag.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"

namespace vantrel {

using ConnectionState = BlackboardPlayer::ConnectionState;

BlackboardPlayer* ServerBlackboard::Find(int playerUID, const char* operation) const
{
    BlackboardPlayer* player = FindPlayerByUID(playerUID);
    if (!player)
        Log::Warning("[ServerBB] ", operation, ": could not find player with uid [", playerUID, "]");
    return player;
}

bool ServerBlackboard::IsLoadingComplete() const
{
    return std::all_of(m_players.begin(), m_players.end(), [](auto& player) {
        return !player->IsConnected() || player->state == BlackboardPlayer::State::Loaded;
    });
}

bool ServerBlackboard::AreAllPlayersDead() const
{
    return std::all_of(m_players.begin(), m_players.end(),
                       [this](auto& player) { return !IsInMatch(*player) || player->isDead; });
}

bool ServerBlackboard::IsInMatch(const BlackboardPlayer& player) const
{
    return player.IsConnected() ||
           (player.connectionState == ConnectionState::Lost && GetElapsedRealTime() - player.lostTime < ComebackPeriod);
}

bool ServerBlackboard::IsDeserted() const
{
    return std::count_if(m_players.begin(), m_players.end(), [this](auto& player) { return IsInMatch(*player); }) < 2;
}

bool ServerBlackboard::IsPlaceFree(const BlackboardPlayer& player) const
{
    return player.IsGone() && !(player.isWinner && m_screenState >= BlackboardScreenState::Loading);
}

bool ServerBlackboard::HasFreePlayerSlot() const
{
    return m_players.size() < MAX_PLAYERS ||
           std::any_of(m_players.begin(), m_players.end(), [this](auto& player) { return IsPlaceFree(*player); });
}

ConnectionState ServerBlackboard::GetPlayerConnectionState(int playerUID) const
{
    BlackboardPlayer* player = FindPlayerByUID(playerUID);
    return player ? player->connectionState : ConnectionState::None;
}

std::shared_ptr<BlackboardPlayer> ServerBlackboard::CreatePlayer(int playerUID) const
{
    Log::Info("[ServerBB] Player joined server, uid ", playerUID);
    auto player = std::make_shared<BlackboardPlayer>(playerUID);
    player->PrepareForNewGame(m_rules ? m_rules->startingPoints : 0);
    ItemSet* avatars = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("avatar") : nullptr;
    if (avatars && !avatars->items.empty())
        player->avatar = avatars->items[0]->Name();
    return player;
}

bool ServerBlackboard::AddPlayer(int playerUID)
{
    // A player who went home begins anew, also when his old line hasn't ended yet.
    std::erase_if(m_players, [&](auto& player) {
        return player->uid == playerUID && player->connectionState == ConnectionState::ManualQuit &&
               IsPlaceFree(*player);
    });
    if (BlackboardPlayer* known = FindPlayerByUID(playerUID)) {
        known->connectionState = ConnectionState::Connected;
        known->PrepareForReconnection();
    } else if (m_players.size() < MAX_PLAYERS) {
        m_players.push_back(CreatePlayer(playerUID));
    } else {
        auto findGone = [&](ConnectionState state) {
            return std::find_if(m_players.begin(), m_players.end(),
                                [&](auto& player) { return player->connectionState == state && IsPlaceFree(*player); });
        };
        auto place = findGone(ConnectionState::ManualQuit);
        if (place == m_players.end())
            place = findGone(ConnectionState::Lost);
        if (place == m_players.end())
            return false;
        *place = CreatePlayer(playerUID);
    }
    SendPlayerMessage(playerUID, std::make_shared<BlackboardMessage>(BlackboardMessageType::Initialise, ""));
    for (const std::string& mission : m_unlockedMissions)
        SendPlayerMessage(playerUID,
                          std::make_shared<BlackboardMessage>(BlackboardMessageType::UnlockMission, mission));
    return true;
}

void ServerBlackboard::RemovePlayer(int playerUID)
{
    BlackboardPlayer* player = FindPlayerByUID(playerUID);
    if (!player)
        return Log::Warning("[ServerBB] Trying to remove player that doesn't exist: ", playerUID);
    if (player->connectionState != ConnectionState::ManualQuit) {
        player->connectionState = ConnectionState::Lost;
        player->lostTime = GetElapsedRealTime();
    } else if (IsPlaceFree(*player)) {
        std::erase_if(m_players, [&](auto& one) { return one.get() == player; });
    }
    SetDirty();
}

void ServerBlackboard::RemoveDisconnectedPlayers()
{
    if (std::erase_if(m_players, [](auto& player) { return player->IsGone(); }) > 0)
        SetDirty();
}

void ServerBlackboard::SetPlayerDisplayName(int playerUID, const std::string& displayName)
{
    BlackboardPlayer* player = FindPlayerByUID(playerUID);
    if (!player)
        return Log::Warning("[ServerBB] SetPlayerDisplayName: Could not find player: ", playerUID,
                            ", new display name: ", displayName);
    player->displayName = displayName;
    SetDirty();
}

void ServerBlackboard::SetPlayerOnlinePlayerId(int playerUID, const std::string& onlinePlayerId)
{
    BlackboardPlayer* player = FindPlayerByUID(playerUID);
    if (!player)
        return Log::Warning("[ServerBB] SetPlayerOnlinePlayerId: Could not find player: ", playerUID,
                            ", new onlinePlayerId: ", onlinePlayerId);
    player->onlinePlayerId = onlinePlayerId;
    SetDirty();
}

void ServerBlackboard::SetPlayerAvatarName(int playerUID, const std::string& avatarName)
{
    BlackboardPlayer* player = FindPlayerByUID(playerUID);
    if (!player)
        return Log::Warning("[ServerBB] SetPlayerCostumeName: Could not find player: ", playerUID,
                            ", new avatar: ", avatarName);
    if (std::exchange(player->avatar, avatarName) != avatarName)
        SetDirty();
}

void ServerBlackboard::SetPlayerState(int playerUID, BlackboardPlayer::State state)
{
    if (BlackboardPlayer* player = Find(playerUID, "SetPlayerState")) {
        player->state = state;
        SetDirty();
    }
}

void ServerBlackboard::SetAllPlayerStates(BlackboardPlayer::State state)
{
    for (const auto& player : m_players)
        player->state = state;
    SetDirty();
}

void ServerBlackboard::SetPlayerConnectionState(int playerUID, ConnectionState connectionState)
{
    if (BlackboardPlayer* player = Find(playerUID, "SetPlayerConnectionState")) {
        player->connectionState = connectionState;
        SetDirty();
    }
}

void ServerBlackboard::SetPlayerDead(int playerUID)
{
    if (BlackboardPlayer* player = Find(playerUID, "SetPlayerDead")) {
        player->isDead = true;
        player->powerupName.clear();
        SetDirty();
    }
}

void ServerBlackboard::VoteForMission(int playerUID, const std::string& missionName)
{
    if (BlackboardPlayer* player = Find(playerUID, "VoteForMission")) {
        player->votedMissionName = missionName;
        SetDirty();
    }
}

void ServerBlackboard::SetPingTime(int playerUID, float requestTime, float ping)
{
    if (BlackboardPlayer* player = Find(playerUID, "SetPingTime")) {
        player->ping = ping;
        player->lastPingResponse = requestTime;
    }
}

void ServerBlackboard::SetPingState(int playerUID, BlackboardPlayer::PingState pingState)
{
    BlackboardPlayer* player = Find(playerUID, "SetPingState");
    if (player && std::exchange(player->pingState, pingState) != pingState)
        SetDirty(LAZY_SEND_DELAY_PINGSTATE);
}

void ServerBlackboard::GivePowerupToPlayer(int playerUID, const std::string& powerupName)
{
    if (BlackboardPlayer* player = Find(playerUID, "GivePowerupToPlayer")) {
        player->powerupName = powerupName;
        SetDirty();
    }
}

bool ServerBlackboard::FindPowerupTargets(const Powerup& powerup, int playerUID, int targetPlayerUID,
                                          std::vector<BlackboardPlayer*>& targets, int& speechTarget) const
{
    auto addAll = [&](int excludeUID) {
        for (const auto& player : m_players)
            if (player->uid != excludeUID)
                targets.push_back(player.get());
        return true;
    };
    auto isHere = [&](int uid) { return GetPlayerConnectionState(uid) == ConnectionState::Connected; };
    auto addOne = [&](int uid) {
        if (BlackboardPlayer* player = FindPlayerByUID(uid))
            targets.push_back(player);
        speechTarget = uid;
        return !targets.empty();
    };
    speechTarget = BlackboardPlayer::INVALID_UID;
    switch (powerup.target) {
    case PowerupTarget::Myself: targets.push_back(FindPlayerByUID(playerUID)); return true;
    case PowerupTarget::AllOthers: return addAll(playerUID);
    case PowerupTarget::All: return addAll(BlackboardPlayer::INVALID_UID);
    // The user has already seen it fly at one of the leaders.
    case PowerupTarget::Leader: return addOne(GetLeaderUID(playerUID, targetPlayerUID));
    case PowerupTarget::SingleOther:
        return addOne(isHere(targetPlayerUID) ? targetPlayerUID : GetRandomPlayerUID(playerUID));
    }
    Log::Warning("[ServerBB] Unknown value for powerup target: ", powerup.target);
    return false;
}

void ServerBlackboard::ApplyPlayerPowerup(int playerUID, int targetPlayerUID)
{
    BlackboardPlayer* player = FindPlayerByUID(playerUID);
    if (!player || player->isDead)
        return Log::Warning("[ServerBB] ApplyPlayerPowerup: could not find player with uid [", playerUID, "]");
    Powerup* powerup = PowerupManager::FindPowerup(player->powerupName);
    std::vector<BlackboardPlayer*> targets;
    int speechTarget = 0;
    if (!powerup) {
        Log::Warning("[ServerBB] Player ", playerUID, " used unknown powerup type '", player->powerupName, "'");
    } else if (FindPowerupTargets(*powerup, playerUID, targetPlayerUID, targets, speechTarget)) {
        auto message =
            std::make_shared<BlackboardMessage>(BlackboardMessageType::ApplyPowerup, powerup->Name(), playerUID);
        for (BlackboardPlayer* target : targets)
            target->Receive(message);
        std::string line = powerup->speechOnApply ? powerup->speechOnApply->ServerGetSpeechLine() : "";
        if (!line.empty())
            HandleSpeech(playerUID, speechTarget, line, "");
    }
    player->powerupName.clear();
    SetDirty();
}

void ServerBlackboard::HandleSpeech(int fromPlayerUID, int toPlayerUID, const std::string& speechText,
                                    const std::string& speechParameter)
{
    auto message = std::make_shared<BlackboardMessage>(BlackboardMessageType::Speech, speechText, fromPlayerUID);
    message->extraDataString = speechParameter;
    if (toPlayerUID == BlackboardPlayer::INVALID_UID)
        return BroadcastPlayerMessage(message);
    SendPlayerMessage(toPlayerUID, message);
    // A player who speaks to himself hears it once.
    if (toPlayerUID != fromPlayerUID)
        SendPlayerMessage(fromPlayerUID, message);
}

void ServerBlackboard::SendPlayerMessage(int playerUID, const std::shared_ptr<BlackboardMessage>& message)
{
    if (BlackboardPlayer* player = Find(playerUID, "SendPlayerMessage")) {
        player->Receive(message);
        SetDirty();
    }
}

void ServerBlackboard::BroadcastPlayerMessage(const std::shared_ptr<BlackboardMessage>& message)
{
    for (const auto& player : m_players)
        player->Receive(message);
    SetDirty();
}

void ServerBlackboard::RemovePlayerMessage(int playerUID, int messageId)
{
    BlackboardPlayer* player = Find(playerUID, "RemovePlayerMessage");
    if (!player)
        return;
    auto message = player->FindMessage(messageId);
    if (!message)
        return Log::Warning("[ServerBB] RemovePlayerMessage: could not find message with id [", messageId,
                            "] on player [", playerUID, "]");
    player->messages.erase(std::find(player->messages.begin(), player->messages.end(), message));
}

} // namespace vantrel
