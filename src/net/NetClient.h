// This device's connection to a match, the host's own included.
#pragma once

#include "core/SimpleStateMachine.h"
#include "core/Singleton.h"
#include "net/BlackboardPlayer.h"
#include "net/NetMessage.h"

#include <deque>
#include <nlohmann/json_fwd.hpp>

namespace vantrel {

class ClientBlackboard;
class SpeechBag;

// A way to the host.
class NetClientImpl : public Component {
    COMPONENT(NetClientImpl, Component)
public:
    Event<> ConnectSuccessful;
    Event<const std::string&> ConnectFailed;
    Event<const NetBytes&> DataRecieved;
    Event<NetDisconnectReason> Disconnected;

    virtual std::string ProtocolUserData() const { return {}; }
    virtual bool IsShutdownComplete() const = 0;
    virtual std::string GameCode() const = 0;
    virtual NetCommType CommType() const = 0;
    // True says only that the attempt has begun.
    virtual bool Connect(const std::string& address) = 0;
    virtual void Disconnect(NetDisconnectReason reason) = 0;
    virtual bool Send(NetMessageType type, const NetArgs& args) = 0;
    // As if the network had failed.
    virtual void DebugLoseConnection() = 0;
};

// What somebody who joins says of himself.
struct NetNegotiationData {
    std::string PlayerName;
    std::string AvatarName;

    void Reset() { *this = {}; }
    nlohmann::json ToHashtable() const;
    void FromHashtable(const nlohmann::json& table);
};

class NetClient : public Singleton<NetClient> {
    COMPONENT(NetClient, Singleton<NetClient>)
public:
    enum class State { None, Connecting, Negotiating, WaitingForData, Ready, Quitting, ShuttingDown };

    // Real seconds.
    static constexpr float QuitDisconnectDelay = 2;
    static constexpr float LongSilence = 5;
    static constexpr int FrameOrder = -50;

    // Said to all when this player leaves a match that somebody else hosts.
    Ref<SpeechBag> speechOnUserQuitting;

    Event<const std::string&, NetCommType> Connecting;
    // A connection, or the attempt, is over for good.
    Event<NetDisconnectReason> Disconnected;
    // For listeners that weren't there yet when Disconnected was raised.
    NetDisconnectReason LastDisconnectReason() const { return m_lastDisconnectReason; }
    Event<> Ready;
    Event<ClientBlackboard&> BlackboardUpdated;
    // Once for each that this player gets.
    Event<BlackboardMessage&> BlackboardMessageReceived;

    bool IsConnected() const { return m_stateMachine.State() == State::Ready; }
    bool IsReadyToConnect() const { return m_stateMachine.State() == State::None; }
    State GetState() const { return m_stateMachine.State(); }
    // Nothing has come for a while, though the host asks every two seconds whether all are there. The line may recover
    // by itself.
    bool IsHostSilent() const { return IsConnected() && m_hostSilence > LongSilence; }
    NetCommType CommType() const { return m_commType; }
    std::string GameCode() const;
    Ref<ClientBlackboard> GetClientBlackboard() const { return m_clientBlackboard; }
    // What is known of the match. Only while there is a client.
    static ClientBlackboard& Match();
    // Those that any player of the match has unlocked: all may play them in it.
    const std::vector<std::string>& UnlockedMissions() const { return m_unlockedMissions; }
    // Why Connect refused.
    const std::string& ErrorMessage() const { return m_errorMessage; }
    void SetErrorMessage(const std::string& message) { m_errorMessage = message; }

    // Of several addresses, with blanks between them, the first to answer counts.
    bool Connect(const std::string& address, NetCommType commType);
    // To where it was connected last.
    bool Reconnect() { return Connect(std::string(m_address), m_commType); }
    // Says goodbye first.
    void Disconnect();
    bool Send(NetMessageType type, const NetArgs& args);
    // A message from a host on this same device, which needs no network.
    void Receive(NetMessageType type, const NetArgs& args);
    void DebugLoseConnection();

    void Msg_AcceptConnection(int uid);
    void Msg_RejectConnection(int uid, uint8_t reason);
    void Msg_ServerQuitting();
    void Msg_BlackboardUpdate(NetBytes data);
    void Msg_PingRequest(float requestTime);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    enum class ImplType { TNet, Local };

    void OnQuitting();
    void InitNetMsgHandlers();
    bool FailConnect(const std::string& message);
    bool ConnectNextImpl();
    void Disconnect(NetDisconnectReason reason);
    void Negotiate();
    // Whether the host's answer belongs to the present state. Logs an error where it doesn't and nothing explains that.
    bool Expects(State state, const char* answer) const;
    void OnStateEntered(State state);
    void OnStateExited(State state, State next);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void OnConnectSuccessful();
    void OnConnectFailed(const std::string&) { Disconnect(NetDisconnectReason::ConnectionLost); }
    void OnDataReceived(const NetBytes& body);
    void OnDisconnected(NetDisconnectReason reason) { Disconnect(reason); }

    std::string m_errorMessage;
    SimpleStateMachine<State> m_stateMachine;
    Ref<ClientBlackboard> m_clientBlackboard;
    std::vector<std::string> m_unlockedMissions;
    NetMsgRouter m_netMsgRouter;
    float m_hostSilence = 0;
    std::string m_address;
    NetCommType m_commType = NetCommType::None;
    NetDisconnectReason m_lastDisconnectReason = NetDisconnectReason::UserInitiated;
    // The kinds of connection that are still to be tried.
    std::deque<ImplType> m_implTypeQueue;
    Ref<NetClientImpl> m_impl;
};

} // namespace vantrel
