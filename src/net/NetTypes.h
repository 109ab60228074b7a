// What devices that play together must agree on. The numbers travel.
#pragma once

#include <cstdint>
#include <string>

namespace vantrel {

enum class NetMessageType : uint8_t {
    // To the host. Each names its sender's uid.
    NegotiateConnection = 100,
    UserQuitting = 101,
    SetPlayerDisplayName = 110,
    SetPlayerOnlinePlayerId = 111,
    SetPlayerAvatarName = 112,
    SetPlayerState = 113,
    SetMission = 119,
    VoteForMission = 120,
    RequestStartGame = 121,
    CancelStartGame = 122,
    SetMissionUnlocked = 123,
    ChallengeComplete = 130,
    AddPoints = 131,
    PowerupPickedUp = 140,
    PowerupUsed = 141,
    PlayerDead = 150,
    SendSpeech = 160,
    MessageRead = 170,
    IsPaused = 180,
    PingResponse = 190,
    // From the host to everybody.
    AcceptConnection = 200,
    RejectConnection = 201,
    ServerQuitting = 202,
    BlackboardUpdate = 210,
    PingRequest = 220,
};

// For the log: the name in this code, or the number of a type that it doesn't know.
std::string NameOf(NetMessageType type);

enum class NetMessageRecipient : uint8_t { All = 0, Server = 1 };
enum class NetRejectConnectionReason : uint8_t { VersionMismatch = 1, ServerFull = 2, Kicked = 3 };

// None is the host's own client, inside the process.
enum class NetCommType : uint8_t { None = 0, WiFi = 1, Multipeer = 2 };

enum class NetDisconnectReason {
    UserInitiated = 0,
    ConnectionLost = 1,
    ServerShutdown = 2,
    ServerFull = 3,
    ServerVersionMismatch = 4,
    ServerKicked = 5,
};

enum class NetPauseReason : uint8_t { None = 1, UserInput = 2, ApplicationSwitched = 3 };

} // namespace vantrel
