// The two ways to a host: over the network, and from the host to itself.
#pragma once

#include "net/NetClient.h"
#include "net/PacketClient.h"

namespace vantrel {

class NetClientImpl_TNet : public NetClientImpl {
    COMPONENT(NetClientImpl_TNet, NetClientImpl)
public:
    static constexpr int CHANNEL_ID = 1;
    // Real seconds.
    static constexpr float ShutdownWaitPeriod = 1;
    // Before the client, so that it answers in the same frame.
    static constexpr int FrameOrder = -60;

    // A key that only this device and the host know, so that nobody else can take this player's place.
    std::string ProtocolUserData() const override;
    bool IsShutdownComplete() const override;
    std::string GameCode() const override { return m_gameCode; }
    NetCommType CommType() const override { return NetCommType::WiFi; }
    bool Connect(const std::string& address) override;
    void Disconnect(NetDisconnectReason reason) override;
    bool Send(NetMessageType type, const NetArgs& args) override;
    void DebugLoseConnection() override;

protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void OnNetworkConnect(bool success, const std::string& message);
    void OnNetworkJoinChannel(bool success, const std::string& message);
    void OnNetworkDisconnect();
    void OnPacketReceived(uint8_t id, ByteReader& reader);
    void FailConnect(const std::string& message);
    void DeliverPackets();

    std::string m_address;
    double m_disconnectTime = 0;
    NetDisconnectReason m_disconnectReason = NetDisconnectReason::UserInitiated;
    std::string m_gameCode;
    NetUtils::PacketQueue m_packetQueue;
    PacketClient m_client;
};

class NetClientImpl_Local : public NetClientImpl {
    COMPONENT(NetClientImpl_Local, NetClientImpl)
public:
    std::string ProtocolUserData() const override { return "local"; }
    bool IsShutdownComplete() const override { return !m_isConnected; }
    std::string GameCode() const override;
    NetCommType CommType() const override { return NetCommType::None; }
    // Successful before it returns.
    bool Connect(const std::string& address) override;
    void Disconnect(NetDisconnectReason reason) override;
    // Answered before it returns.
    bool Send(NetMessageType type, const NetArgs& args) override;
    void DebugLoseConnection() override;

private:
    bool m_isConnected = false;
};

} // namespace vantrel
