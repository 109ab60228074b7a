// The host's side of a match: lets players in, turns what they ask into changes of the match, and tells all of them.
// The host plays too, through a client of its own inside the process.
#pragma once

#include "core/Singleton.h"
#include "net/Blackboard.h"
#include "net/NetMessage.h"

namespace vantrel {

class ServerBlackboard;

// A way by which players reach the host.
class NetServerImpl : public Component {
    COMPONENT(NetServerImpl, Component)
public:
    // While it is raised, the sender can be asked for.
    Event<NetServerImpl&, const NetBytes&> DataRecieved;
    // With his uid. Not for those who were never let in, nor for one who is back by another connection already.
    Event<int> PlayerDisconnected;

    virtual bool IsInitComplete() const = 0;
    virtual bool IsShutdownComplete() const = 0;
    virtual std::string GameCode() const = 0;
    virtual NetCommType CommType() const = 0;
    // A term.
    virtual std::string ErrorMessage() const = 0;
    virtual bool Init() = 0;
    virtual void Shutdown() = 0;
    // From now on the sender speaks for this player, and nobody else does.
    virtual void OnConnectionAccepted(const std::string& protocolUserData, int uid) = 0;
    virtual bool Send(NetMessageType type, NetMessageRecipient recipients, const NetArgs& args) = 0;

    // As whom the sender was let in; 0 before that.
    virtual int SenderUID() const = 0;
    // Whether the sender is who he says, as far as can be known: he has to show the key again with which he was first
    // let in.
    virtual bool CanSenderBe(int uid, const std::string& protocolUserData) const = 0;
    virtual void CloseSender() = 0;
    // The sender has sent what no honest device sends. Too much of that ends the connection.
    virtual void OnSenderFault() = 0;
};

class NetServer : public Singleton<NetServer> {
    COMPONENT(NetServer, Singleton<NetServer>)
public:
    enum class NetState { None, Starting, Ready, Stopping, Error };

    // Seconds: real ones between the goodbye and the end of all connections, unscaled ones for pings.
    static constexpr float DisconnectOnQuitDelay = 0.5f;
    static constexpr float PingRequestPeriod = 2;
    static constexpr float PingUpdatePeriod = 1;
    static constexpr float PingTimeMedium = 0.4f;
    static constexpr float PingTimeHigh = 0.8f;
    // No honest device sends longer texts.
    static constexpr size_t MostTextBytes = 1000;
    static constexpr int FrameOrder = -50;

    // Also while the last match still closes and this one has to wait for it.
    bool IsHosting() const;
    NetState State() const { return m_internalState; }
    Ref<ServerBlackboard> GetServerBlackboard() const { return m_serverBlackboard; }
    // Why hosting failed: a term, or a text for developers.
    std::string ErrorMessage() const;
    void SetErrorMessage(const std::string& message) { m_errorMessage = message; }
    std::string GameCode() const;
    NetCommType FirstCommType() const;

    // False leaves an ErrorMessage. Where the last match has to close first, hosting may also fail later: then
    // IsHosting ends.
    bool Init();
    void Shutdown();
    // To every device, this one included, before it returns.
    void Send(NetMessageType messageType, NetMessageRecipient recipients, const NetArgs& args);
    bool IsPlayerConnected(int uid) const;
    void ProcessLocalClientPacket(const NetBytes& body);

    void Msg_NegotiateConnection(uint8_t protocolVersion, std::string protocolUserData, int uid, std::string extraData);
    void Msg_UserQuitting(int uid);
    void Msg_SetPlayerDisplayName(int uid, std::string displayName);
    void Msg_SetPlayerOnlinePlayerId(int uid, std::string onlinePlayerId);
    void Msg_SetPlayerAvatarName(int uid, std::string avatarName);
    void Msg_SetPlayerState(int uid, BlackboardPlayer::State state);
    void Msg_SetMission(int uid, std::string missionName);
    void Msg_VoteForMission(int uid, std::string missionName);
    void Msg_RequestStartGame(int uid);
    void Msg_CancelStartGame(int uid);
    void Msg_SetMissionUnlocked(int uid, std::string itemName);
    void Msg_ChallengeComplete(int uid, std::string challengeName);
    void Msg_AddPoints(int uid, int points);
    void Msg_PowerupPickedUp(int uid, std::string powerupName);
    void Msg_PowerupUsed(int uid, int targetPlayerUID);
    void Msg_PlayerDead(int uid);
    void Msg_SendSpeech(int uid, int toPlayerUID, std::string speechText, std::string speechParameter);
    void Msg_MessageRead(int uid, int messageId);
    void Msg_IsPaused(bool isPaused, int uid, NetPauseReason pauseReason);
    void Msg_PingResponse(int uid, float requestTime);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void InitNetMsgHandlers();
    bool FailInit(const std::string& message);
    bool Start();
    void ConnectOwnClient();
    void UpdatePings();
    void UpdateStopping();
    void CleanUpImpls();
    void Refuse(int uid, NetRejectConnectionReason reason);
    // Nobody speaks for another, and before he was let in nobody says more than who he is.
    bool MaySenderSay(const NetMessage& message) const;
    void OnDataReceived(NetServerImpl& impl, const NetBytes& body);
    void OnPlayerDisconnected(int uid);
    void OnQuitting();

    NetState m_internalState = NetState::None;
    std::vector<Ref<NetServerImpl>> m_impl;
    Ref<ServerBlackboard> m_serverBlackboard;
    NetMsgRouter m_netMsgRouter;
    // Whose message is being answered; null for the host's own client.
    Ref<NetServerImpl> m_msgImpl;
    double m_sendQuitMessageTime = 0;
    bool m_hasShutdownImpl = false;
    std::string m_errorMessage;
    float m_lastPingRequestTime = 0;
    float m_lastPingUpdateTime = 0;
    // The client is still busy with leaving another match.
    bool m_isOwnClientMissing = false;
    bool m_startsAgain = false;
};

} // namespace vantrel
