#include "phones/Multipeer.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"

#include <nlohmann/json.hpp>

namespace Quenlow {

using engine::Log;
using namespace vantrel;

FIELDS(MultipeerManager, serviceType, MaxQueuedDataProcessedPerUpdate)

MultipeerManager::DataQueue MultipeerManager::s_serverDataQueue;
MultipeerManager::DataQueue MultipeerManager::s_clientDataQueue;

bool MultipeerDiscovery::Start()
{
    Log::Info("[MultipeerDiscovery] Start");
    return false;
}

void MultipeerDiscovery::Stop() { Log::Info("[MultipeerDiscovery] Stop"); }

std::optional<std::vector<std::string>> MultipeerDiscovery::GetPeers()
{
    Log::Info("[MultipeerDiscovery] GetPeers");
    return {};
}

bool MultipeerServer::Start(const Hashtable& info)
{
    Log::Info("[MultipeerServer] Start ", HashtableUtils::Encode(info));
    return false;
}

void MultipeerServer::Stop()
{
    Log::Info("[MultipeerServer] Stop");
    MultipeerManager::s_serverDataQueue.Clear();
}

void MultipeerServer::DropPeer(const std::string& peer) { Log::Info("[MultipeerServer] DropPeer ", peer); }

std::vector<std::string> MultipeerServer::GetConnectedPeers()
{
    Log::Info("[MultipeerServer] GetConnectedPeers");
    return {};
}

void MultipeerServer::SendDataToAllPeers(const NetBytes& data)
{
    Log::Info("[MultipeerServer] SendDataToAllPeers ", data.size());
}

bool MultipeerClient::Connect(const std::string& peer)
{
    Log::Info("[MultipeerClient] Connect ", peer);
    return false;
}

void MultipeerClient::Disconnect()
{
    Log::Info("[MultipeerClient] Disconnect");
    MultipeerManager::s_clientDataQueue.Clear();
}

std::string MultipeerClient::GetState()
{
    Log::Info("[MultipeerClient] GetState");
    return "Not connected";
}

std::string MultipeerManager::GetLocalPeer()
{
    Log::Info("[MultipeerManager] GetLocalPeer");
    return UUIDUtils::GetUniqueDeviceId();
}

void MultipeerManager::OnDiscoveryPeerFound(const std::string& text)
{
    Hashtable info = HashtableUtils::Decode(text).value_or(Hashtable::object());
    MultipeerDiscovery::PeerFound.Raise(HashtableUtils::GetString(info, "peer"), info);
}

void MultipeerManager::OnServerDataReceived(const std::string& peer, const uint8_t* bytes, size_t count)
{
    s_serverDataQueue.Add({peer, {bytes, bytes + count}});
}

void MultipeerManager::OnClientDataReceived(const std::string& peer, const uint8_t* bytes, size_t count)
{
    s_clientDataQueue.Add({peer, {bytes, bytes + count}});
}

void MultipeerManager::OnFrame()
{
    s_serverDataQueue.Process(MultipeerServer::DataReceived, MaxQueuedDataProcessedPerUpdate);
    s_clientDataQueue.Process(MultipeerClient::DataReceived, MaxQueuedDataProcessedPerUpdate);
}

void MultipeerManager::DataQueue::Add(PeerData data)
{
    std::lock_guard lock(m_mutex);
    m_queue.push_back(std::move(data));
}

void MultipeerManager::DataQueue::Clear()
{
    std::lock_guard lock(m_mutex);
    m_queue.clear();
}

void MultipeerManager::DataQueue::Process(StaticEvent<const std::string&, const NetBytes&>& event, int most)
{
    std::deque<PeerData> due;
    {
        std::lock_guard lock(m_mutex);
        if (!event.HasListeners())
            return m_queue.clear();
        while (!m_queue.empty() && int(due.size()) < most) {
            due.push_back(std::move(m_queue.front()));
            m_queue.pop_front();
        }
        if (!m_queue.empty())
            Log::Warning("[Multipeer] Reached maximum queue process count (", most, ") with ", m_queue.size(),
                         " remaining. Aborting until next update.");
    }
    // A listener may well stop the server, which empties the queue.
    for (const PeerData& data : due)
        event.Raise(data.peer, data.data);
}

} // namespace Quenlow

namespace vantrel {

using Quenlow::MultipeerDiscovery;

FIELDS(NetDiscoveryImpl_MultiPeer)

bool NetDiscoveryImpl_MultiPeer::Init()
{
    Log::Info("[NetDiscovery:Multipeer] Init");
    m_servers.clear();
    ListenForLife(MultipeerDiscovery::Error, &NetDiscoveryImpl_MultiPeer::OnClientError);
    ListenForLife(MultipeerDiscovery::PeerFound, &NetDiscoveryImpl_MultiPeer::OnPeerFound);
    ListenForLife(MultipeerDiscovery::PeerLost, &NetDiscoveryImpl_MultiPeer::OnPeerLost);
    MultipeerDiscovery::Start();
    return true;
}

void NetDiscoveryImpl_MultiPeer::Shutdown()
{
    Log::Info("[NetDiscovery:Multipeer] Shutdown");
    Unlisten(MultipeerDiscovery::Error, &NetDiscoveryImpl_MultiPeer::OnClientError);
    Unlisten(MultipeerDiscovery::PeerFound, &NetDiscoveryImpl_MultiPeer::OnPeerFound);
    Unlisten(MultipeerDiscovery::PeerLost, &NetDiscoveryImpl_MultiPeer::OnPeerLost);
    MultipeerDiscovery::Stop();
}

void NetDiscoveryImpl_MultiPeer::OnClientError(const std::string& text)
{
    Log::Info("[NetDiscovery:Multipeer] OnClientError: ", text);
}

void NetDiscoveryImpl_MultiPeer::OnPeerFound(const std::string& peer, const Hashtable& info)
{
    auto server = std::make_shared<NetDiscoveryServer>();
    server->CommType = NetCommType::Multipeer;
    server->Address = peer;
    server->ServerName = HashtableUtils::GetString(info, "name");
    server->AvatarName = HashtableUtils::GetString(info, "avatar");
    server->LastSeenTime = Time::RealSinceStart();
    Log::Info("[NetDiscovery:Multipeer] OnPeerFound: ", peer, ", ", server->ServerName, ", ", server->AvatarName);
    m_servers.push_back(server);
    ServerAdded.Raise(server);
}

void NetDiscoveryImpl_MultiPeer::OnPeerLost(const std::string& peer)
{
    Log::Info("[NetDiscovery:Multipeer] OnPeerLost: ", peer);
    auto found =
        std::find_if(m_servers.begin(), m_servers.end(), [&](auto& server) { return server->Address == peer; });
    if (found == m_servers.end())
        return Log::Error("[NetDiscovery:Multipeer] Did not have record of server: ", peer);
    NetDiscoveryServerRef server = *found;
    m_servers.erase(found);
    ServerRemoved.Raise(server);
}

} // namespace vantrel
