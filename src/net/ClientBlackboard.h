// A device's mirror of the match. It never changes by itself: what would change the match is asked of the host, and
// comes back with the next snapshot.
#pragma once

#include "net/Blackboard.h"
#include "net/NetMessage.h"

namespace vantrel {

class Item;
class NetClient;
class Powerup;

class ClientBlackboard : public Blackboard {
    COMPONENT(ClientBlackboard, Blackboard)
public:
    // Whether there was a snapshot since the connection began.
    bool IsValid() const { return m_isValid; }
    NetClient* Client();
    float GetCurrentGameTime() const override { return m_lastUpdateTime + GetTimeSinceDeserialise(); }
    // Since the last snapshot, in game seconds of this device.
    float GetTimeSinceDeserialise() const;
    bool IsChallengeResolved() const override { return HasChallenge() && m_challengeIsResolved; }

    // Null where the match doesn't know this device.
    BlackboardPlayer* FindLocalPlayer() const;
    // A blank one with uid 0 where the match doesn't know this device.
    BlackboardPlayer& GetLocalPlayer() const;
    std::string GetPlayerDisplayName() const;
    std::string GetPlayerAvatarName() const;
    BlackboardPlayer::State GetPlayerState() const { return GetLocalPlayer().state; }
    bool HasVotedForMission(const std::string& missionName) const;
    int GetPoints() const { return GetLocalPlayer().gamePoints; }
    // What this player holds, or null.
    Powerup* GetPowerup() const;
    // 0 for this device's player. Strangers count as dead.
    bool IsPlayerDead(int playerUID) const;
    std::string GetPausePlayerName() const;
    const BlackboardPlayer::MessageList& GetLocalMessages() const { return GetLocalPlayer().messages; }

    // Requests to the host. Those that change nothing aren't sent.
    void SetPlayerDisplayName(const std::string& displayName);
    void SetPlayerOnlinePlayerId(const std::string& onlinePlayerId);
    void SetPlayerAvatarName(const std::string& avatarName);
    void SetPlayerState(BlackboardPlayer::State state);
    // Requests that are always sent.
    void SetMission(const std::string& missionName);
    void VoteForMission(const std::string& missionName);
    void RequestStartGame();
    void CancelStartGame();
    void SetMissionUnlocked(const Item& item);
    void SetChallengeComplete(const std::string& challengeName);
    void AddPoints(int points);
    void SetPowerupPickedUp(const Powerup& powerup);
    void SetPowerupUsed(int targetPlayerUID);
    void SetPlayerDead();
    // 0 speaks to everybody.
    void SendSpeech(int targetPlayerUID, const std::string& speechText, const std::string& speechParameter);
    void SetMessageRead(BlackboardMessage& message);
    void SetIsPaused(bool isPaused, NetPauseReason pauseReason);

    void Reset() override;
    // Throws where the snapshot ends too early. What stood before that is taken over.
    void Deserialise(const NetBytes& snapshot);

private:
    void Send(NetMessageType type, const NetArgs& args);

    bool m_isValid = false;
    double m_deserialiseTime = 0;
    Ref<NetClient> m_client;
};

} // namespace vantrel
