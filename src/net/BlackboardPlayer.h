// One player of a match as all others know him, and what was sent to him alone.
#pragma once

#include "net/NetBytes.h"

#include <memory>

namespace vantrel {

enum class BlackboardMessageType : uint8_t { None, Initialise, ApplyPowerup, Speech, UnlockMission };

// Made by the host, which may put one message into several mailboxes. Each device handles it once.
class BlackboardMessage {
public:
    // A new message, with the next id.
    BlackboardMessage(BlackboardMessageType type, std::string dataString, int dataInt = 0);
    explicit BlackboardMessage(int id) : m_id(id) {}

    BlackboardMessageType type = BlackboardMessageType::None;
    // For ApplyPowerup the powerup's name, for Speech the term, for UnlockMission the mission's name.
    std::string dataString;
    // What the speech speaks of.
    std::string extraDataString;
    // Who used the powerup, or who speaks.
    int dataInt = 0;
    bool isRead = false;

    int Id() const { return m_id; }
    void Serialise(ByteWriter& writer) const;
    // All but the id, by which the reader has found the message or made it.
    void Deserialise(ByteReader& reader);

private:
    int m_id;
};

class BlackboardPlayer {
public:
    enum class State : uint8_t { NotReady = 1, Ready, Loading, Loaded, InGame };
    // Lost ones may come back; those who quit by themselves won't.
    enum class ConnectionState : uint8_t { None, New, Connected, Lost, ManualQuit };
    enum class ChallengeStatus : uint8_t { None, Successful, Failed };
    enum class PingState : uint8_t { Low, Medium, High };
    using MessageList = std::vector<std::shared_ptr<BlackboardMessage>>;

    // Nobody's. Speech that is sent to it goes to all.
    static constexpr int INVALID_UID = 0;
    // A device that doesn't answer would make every snapshot longer than the one before.
    static constexpr int MostMessages = 40;

    explicit BlackboardPlayer(int uid) : uid(uid) {}

    std::string displayName;
    std::string onlinePlayerId;
    // An item in the set "avatar".
    std::string avatar;
    State state = State::NotReady;
    ConnectionState connectionState = ConnectionState::New;
    PingState pingState = PingState::Low;
    std::string votedMissionName;
    // His place in the challenge: 1 for the first who was done, 0 while he isn't.
    int challengePlacement = 0;
    int challengePoints = 0;
    ChallengeStatus challengeStatus = ChallengeStatus::None;
    int gamePoints = 0;
    int gamePlacement = 0;
    // The powerup that he holds; empty for none.
    std::string powerupName;
    bool isDead = false;
    bool isWinner = false;
    MessageList messages;
    // Only the host knows these: the last round trip in seconds, the request that it answered, and since when his line
    // is lost.
    float ping = 0;
    float lastPingResponse = 0;
    float lostTime = 0;
    // In the host's list. Devices keep lists of their own orders, and only this is the same on all.
    int hostsPlace = 0;
    int uid;

    bool IsConnected() const { return connectionState == ConnectionState::Connected; }
    // Gone, in one way or the other.
    bool IsGone() const { return connectionState > ConnectionState::Connected; }
    bool IsNegotiationComplete() const { return connectionState > ConnectionState::New; }
    // Null for an unknown one.
    std::shared_ptr<BlackboardMessage> FindMessage(int id) const;
    // Into a full mailbox only at the cost of an older one, of speech if there is any.
    void Receive(const std::shared_ptr<BlackboardMessage>& message);
    // The picture of the face that he has chosen, or of the usual one where that is unknown. Empty without items.
    std::string GetAvatarIconName() const;

    void PrepareForNewGame(int startingPoints);
    // For a player who comes back after he has lost his line: he keeps his points, his result in the running challenge,
    // and whether he is out.
    void PrepareForReconnection();

    // All but the uid, which the match writes before it: by that the reader finds the player.
    void Serialise(ByteWriter& writer) const;
    // Messages that stay remain the same objects, read marks and all.
    void Deserialise(ByteReader& reader);
};

} // namespace vantrel
