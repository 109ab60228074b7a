#include "net/NetClientImpls.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/PerGame.h"
#include "engine/system/SecureBytes.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "net/NetUtilsTNet.h"

namespace vantrel {

FIELDS(NetClientImpl_TNet)
FIELDS(NetClientImpl_Local)

void NetClientImpl_TNet::OnCreated()
{
    // The host reads the uid from the connection's name, and so knows who speaks.
    m_client.playerName = NetManager::WritePlayerUID(NetManager::LocalPlayerUID());
    m_client.Connected.Add(this, &NetClientImpl_TNet::OnNetworkConnect);
    m_client.JoinedChannel.Add(this, &NetClientImpl_TNet::OnNetworkJoinChannel);
    m_client.Disconnected.Add(this, &NetClientImpl_TNet::OnNetworkDisconnect);
    m_client.PacketReceived.Add(this, &NetClientImpl_TNet::OnPacketReceived);
}

std::string NetClientImpl_TNet::ProtocolUserData() const
{
    static PerGame<std::string> key;
    if (key->empty())
        *key = SecureHex(32);
    return *key;
}

void NetClientImpl_TNet::OnDestroyed() { m_client.Disconnect(); }

bool NetClientImpl_TNet::IsShutdownComplete() const
{
    return !m_client.IsConnected() && !m_client.IsConnecting() &&
           Time::RealSinceStart() - m_disconnectTime > ShutdownWaitPeriod;
}

bool NetClientImpl_TNet::Connect(const std::string& address)
{
    if (m_client.IsConnected() || m_client.IsConnecting()) {
        Log::Warning("[NetClient:TNet] Already connected to a server; programmer error");
        return false;
    }
    if (address.empty()) {
        Log::Error("[NetClient:TNet] No address was provided");
        return false;
    }
    m_address = address;
    m_disconnectReason = NetDisconnectReason::ConnectionLost;
    std::vector<platform::Address> endpoints;
    for (std::string_view one : Split(address, ' ')) {
        auto endpoint = platform::Address::Parse(std::string(one), NetManager::TCP_PORT);
        if (!endpoint) {
            Log::Warning("[NetClient:TNet] Not an address: ", one);
            return false;
        }
        endpoints.push_back(*endpoint);
    }
    m_gameCode = NetUtilsTNet::GenerateGameCode(endpoints[0].Text());
    Log::Info("[NetClient:TNet] Connecting to ", m_gameCode, ", ", address, ":", NetManager::TCP_PORT);
    m_packetQueue.Clear();
    m_client.Connect(endpoints);
    return true;
}

void NetClientImpl_TNet::FailConnect(const std::string& message)
{
    ConnectFailed.Raise(message);
    m_client.Disconnect();
    m_disconnectTime = Time::RealSinceStart();
}

void NetClientImpl_TNet::OnNetworkConnect(bool success, const std::string& message)
{
    Log::Info("[NetClient:TNet] OnNetworkConnect: ", success, ", ", message);
    if (success) {
        m_gameCode = NetUtilsTNet::GenerateGameCode(m_client.HostAddress().Text());
        return m_client.JoinChannel(CHANNEL_ID);
    }
    Log::Warning("[NetClient:TNet] Error connecting to server: ", message);
    FailConnect(message);
}

void NetClientImpl_TNet::OnNetworkJoinChannel(bool success, const std::string& message)
{
    if (success) {
        Log::Info("[NetClient:TNet] I have joined a channel");
        return ConnectSuccessful.Raise();
    }
    Log::Warning("[NetClient:TNet] Error joining channel on server: ", message);
    FailConnect(message);
}

void NetClientImpl_TNet::OnNetworkDisconnect()
{
    Log::Info("[NetClient:TNet] Disconnected from server");
    m_disconnectTime = Time::RealSinceStart();
    // The host's last words may say why.
    DeliverPackets();
    Disconnected.Raise(m_disconnectReason);
    Log::Info("[NetClient:TNet] Finished OnNetworkDisconnect");
}

void NetClientImpl_TNet::Disconnect(NetDisconnectReason reason)
{
    Log::Info("[NetClient:TNet] Disconnecting from ", m_address);
    m_disconnectReason = reason;
    m_packetQueue.Clear();
    m_client.Disconnect();
    m_disconnectTime = Time::RealSinceStart();
}

void NetClientImpl_TNet::OnPacketReceived(uint8_t id, ByteReader& reader)
{
    if (id == PacketFromHost)
        m_packetQueue.Add(reader);
    else
        Log::Warning("[NetClient:TNet] Received unexpected custom packet from server, id ", id);
}

void NetClientImpl_TNet::OnFrame()
{
    m_client.Update();
    DeliverPackets();
}

void NetClientImpl_TNet::DeliverPackets()
{
    for (const auto& packet : m_packetQueue.TakeAll())
        // Nothing more after a goodbye.
        if (m_disconnectReason == NetDisconnectReason::ConnectionLost)
            DataRecieved.Raise(packet.body);
}

bool NetClientImpl_TNet::Send(NetMessageType type, const NetArgs& args)
{
    if (type != NetMessageType::PingResponse)
        Debug::Log("[NetClient:TNet] Send: ", NameOf(type));
    if (!m_client.IsConnected()) {
        Log::Warning("[NetClient:TNet] Not connected to server; cannot send message ", NameOf(type));
        return false;
    }
    m_client.Send(PacketFromClient, NetMessage{type, args}.Write());
    return true;
}

void NetClientImpl_TNet::DebugLoseConnection()
{
    Log::Info("[NetClient:TNet] Debug: Deliberately losing connection to ", m_address);
    m_disconnectReason = NetDisconnectReason::ConnectionLost;
    m_client.Disconnect();
}

std::string NetClientImpl_Local::GameCode() const
{
    return NetServer::Instance() ? NetServer::Instance()->GameCode() : "";
}

bool NetClientImpl_Local::Connect(const std::string&)
{
    m_isConnected = true;
    ConnectSuccessful.Raise();
    return true;
}

void NetClientImpl_Local::Disconnect(NetDisconnectReason reason)
{
    if (std::exchange(m_isConnected, false))
        Disconnected.Raise(reason);
}

bool NetClientImpl_Local::Send(NetMessageType type, const NetArgs& args)
{
    if (!m_isConnected || !NetServer::Instance())
        return false;
    NetServer::Instance()->ProcessLocalClientPacket(NetMessage{type, args}.Write());
    return true;
}

void NetClientImpl_Local::DebugLoseConnection()
{
    Log::Info("[NetClient] Debug: Deliberately losing connection to self");
    Disconnect(NetDisconnectReason::ConnectionLost);
}

} // namespace vantrel
