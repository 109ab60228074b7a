#include "net/NetDiscoveryImpl_TNet.h"

#include "core/AppInfo.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "net/NetManager.h"
#include "net/NetMessage.h"
#include "net/NetUtilsTNet.h"

namespace vantrel {

FIELDS(NetDiscoveryImpl_TNet)

bool NetDiscoveryImpl_TNet::Init()
{
    m_servers.clear();
    // Without a network the search begins all the same, and waits for one.
    std::string address = NetUtilsTNet::DefaultLocalAddress().value_or("127.0.0.1");
    if (!m_udpSocket.Start(address, NetManager::UDP_SEARCH_PORT)) {
        Log::Warning("[NetDiscovery:TNet] Could not start discovery");
        return false;
    }
    Log::Info("[NetDiscovery:TNet] Starting wifi discovery; my IP: ", address);
    JoinCards();
    WiFiUtils::AcquireMulticastLock();
    ListenForLife(App::FocusChanged, &NetDiscoveryImpl_TNet::OnFocusChanged);
    return true;
}

void NetDiscoveryImpl_TNet::JoinCards()
{
    for (const auto& [address] : NetUtilsTNet::LocalAddresses())
        m_udpSocket.Join(address);
    m_nextCardsTime = Time::RealSinceStart() + CardsPeriod;
}

void NetDiscoveryImpl_TNet::Shutdown()
{
    Log::Info("[NetDiscovery:TNet] Stopping wifi discovery");
    Unlisten(App::FocusChanged, &NetDiscoveryImpl_TNet::OnFocusChanged);
    WiFiUtils::ReleaseMulticastLock();
    m_udpSocket.Stop();
}

void NetDiscoveryImpl_TNet::OnFocusChanged(bool hasFocus)
{
    if (hasFocus)
        WiFiUtils::AcquireMulticastLock();
    else
        WiFiUtils::ReleaseMulticastLock();
}

void NetDiscoveryImpl_TNet::OnFrame()
{
    if (m_udpSocket.IsActive() && Time::RealSinceStart() >= m_nextCardsTime)
        JoinCards();
    for (int left = MostPacketsPerFrame; left > 0 && m_udpSocket.IsActive(); left--) {
        auto received = m_udpSocket.Receive();
        if (!received)
            break;
        try {
            ReadPacket(*received);
        } catch (const std::exception& error) {
            Log::Warning("Exception reading discovery packet from ", received->address, ": ", error.what());
        }
    }
    RemoveTimedOut();
}

void NetDiscoveryImpl_TNet::ReadPacket(const PacketSocket::Received& received)
{
    const std::string& sender = received.address;
    if (received.packet.size() <= 4)
        return Debug::Log("[NetDiscovery:TNet] Ignoring packet that was too small (", received.packet.size(), ") from ",
                          sender);
    ByteReader reader(received.packet);
    uint8_t id = reader.Byte();
    if (reader.Int() != DiscoveryMagic)
        return Debug::Log("[NetDiscovery:TNet] Ignoring packet from ", sender, " that did not contain discovery magic");
    if (id == PacketAdvert)
        return OnAdvert(sender, reader);
    if (id != PacketHostGone)
        return;
    if (NetDiscoveryServerRef server = Find(sender)) {
        Log::Info("[NetDiscovery:TNet] Server shut down: ", server->ServerName, " at ", sender);
        Remove(server);
    } else {
        Debug::Log("[NetDiscovery:TNet] Received shutdown message from unknown server: ", sender, ":", received.port);
    }
}

void NetDiscoveryImpl_TNet::OnAdvert(const std::string& sender, ByteReader& reader)
{
    std::string name = NetUtils::CleanName(reader.Text());
    std::string avatar = reader.Text();
    Debug::Log("[NetDiscovery:TNet] Found server: ", name, " at ", sender);
    NetDiscoveryServerRef known = Find(sender);
    NetDiscoveryServerRef server = known ? known : std::make_shared<NetDiscoveryServer>();
    server->ServerName = name;
    server->AvatarName = avatar.size() <= MostAvatarBytes ? avatar : "";
    server->LastSeenTime = Time::RealSinceStart();
    if (known)
        return;
    server->Address = sender;
    server->GameCode = NetUtilsTNet::GenerateGameCode(sender);
    m_servers.push_back(server);
    ServerAdded.Raise(server);
}

NetDiscoveryServerRef NetDiscoveryImpl_TNet::Find(const std::string& address) const
{
    for (const NetDiscoveryServerRef& server : m_servers)
        if (server->Address == address)
            return server;
    return nullptr;
}

void NetDiscoveryImpl_TNet::Remove(const NetDiscoveryServerRef& server)
{
    std::erase(m_servers, server);
    ServerRemoved.Raise(server);
}

void NetDiscoveryImpl_TNet::RemoveTimedOut()
{
    for (const NetDiscoveryServerRef& server : std::vector(m_servers)) {
        if (Time::RealSinceStart() - server->LastSeenTime <= DiscoveryTimeout)
            continue;
        Log::Info("[NetDiscovery:TNet] Server timed out: ", server->Address);
        Remove(server);
    }
}

} // namespace vantrel
