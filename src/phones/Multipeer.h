// What a phone would need to play with others nearby without a network. Nothing here is bound to such a thing: whatever
// is begun says so in the log, and fails.
#pragma once

#include "core/HashtableUtils.h"
#include "core/Singleton.h"
#include "engine/content/Unused.h"
#include "net/NetBytes.h"
#include "net/NetDiscovery.h"

#include <deque>
#include <mutex>

namespace Quenlow {

using engine::StaticEvent;
using vantrel::Hashtable;
using vantrel::NetBytes;

struct MultipeerDiscovery {
    static inline StaticEvent<const std::string&, const Hashtable&> PeerFound;
    static inline StaticEvent<const std::string&> PeerLost;
    static inline StaticEvent<const std::string&> Error;

    static bool Start();
    static void Stop();
    // Nothing rather than an empty list: nobody can be searched for here.
    static std::optional<std::vector<std::string>> GetPeers();
};

struct MultipeerServer {
    static inline StaticEvent<const std::string&> Error;
    static inline StaticEvent<const std::string&> PeerConnecting;
    static inline StaticEvent<const std::string&> PeerConnected;
    static inline StaticEvent<const std::string&> PeerDisconnected;
    static inline StaticEvent<const std::string&> SendDataError;
    static inline StaticEvent<const std::string&, const NetBytes&> DataReceived;

    static bool Start(const Hashtable& info);
    static void Stop();
    static void DropPeer(const std::string& peer);
    static std::vector<std::string> GetConnectedPeers();
    static void SendDataToAllPeers(const NetBytes& data);
};

struct MultipeerClient {
    static inline StaticEvent<const std::string&> Error;
    static inline StaticEvent<const std::string&> Connecting;
    static inline StaticEvent<const std::string&> Connected;
    static inline StaticEvent<const std::string&> Disconnected;
    static inline StaticEvent<const std::string&> SendDataError;
    static inline StaticEvent<const std::string&, const NetBytes&> DataReceived;

    static bool Connect(const std::string& peer);
    static void Disconnect();
    static std::string GetState();
    static void SendData(const NetBytes&) {}
};

// A phone would report here what it hears. Data may come from any thread.
class MultipeerManager : public Singleton<MultipeerManager> {
    COMPONENT(MultipeerManager, Singleton<MultipeerManager>)
public:
    struct PeerData {
        std::string peer;
        NetBytes data;
    };
    // The name under which peers find each other.
    engine::Unused<std::string> serviceType{"quenlow-proj"};
    // At most this much of each queue is handed on in a frame.
    int MaxQueuedDataProcessedPerUpdate = 100;

    static std::string GetLocalPeer();

    void OnDiscoveryError(const std::string& text) { MultipeerDiscovery::Error.Raise(text); }
    // JSON with the name under "peer".
    void OnDiscoveryPeerFound(const std::string& text);
    void OnDiscoveryPeerLost(const std::string& peer) { MultipeerDiscovery::PeerLost.Raise(peer); }
    void OnServerError(const std::string& text) { MultipeerServer::Error.Raise(text); }
    void OnServerPeerConnecting(const std::string& peer) { MultipeerServer::PeerConnecting.Raise(peer); }
    void OnServerPeerConnected(const std::string& peer) { MultipeerServer::PeerConnected.Raise(peer); }
    void OnServerPeerDisconnected(const std::string& peer) { MultipeerServer::PeerDisconnected.Raise(peer); }
    void OnServerSendDataError(const std::string& text) { MultipeerServer::SendDataError.Raise(text); }
    void OnClientError(const std::string& text) { MultipeerClient::Error.Raise(text); }
    void OnClientConnecting(const std::string& peer) { MultipeerClient::Connecting.Raise(peer); }
    void OnClientConnected(const std::string& peer) { MultipeerClient::Connected.Raise(peer); }
    void OnClientDisconnected(const std::string& peer) { MultipeerClient::Disconnected.Raise(peer); }
    void OnClientSendDataError(const std::string& text) { MultipeerClient::SendDataError.Raise(text); }
    static void OnServerDataReceived(const std::string& peer, const uint8_t* bytes, size_t count);
    static void OnClientDataReceived(const std::string& peer, const uint8_t* bytes, size_t count);

protected:
    void OnFrame() override;

private:
    friend struct MultipeerClient;
    friend struct MultipeerServer;

    class DataQueue {
    public:
        void Add(PeerData data);
        void Clear();
        void Process(StaticEvent<const std::string&, const NetBytes&>& event, int most);

    private:
        std::deque<PeerData> m_queue;
        std::mutex m_mutex;
    };
    static DataQueue s_serverDataQueue;
    static DataQueue s_clientDataQueue;
};

} // namespace Quenlow

namespace vantrel {

class NetDiscoveryImpl_MultiPeer : public NetDiscoveryImpl {
    COMPONENT(NetDiscoveryImpl_MultiPeer, NetDiscoveryImpl)
public:
    // True although no search begins.
    bool Init() override;
    void Shutdown() override;

private:
    void OnClientError(const std::string& text);
    void OnPeerFound(const std::string& peer, const Hashtable& info);
    void OnPeerLost(const std::string& peer);

    std::vector<NetDiscoveryServerRef> m_servers;
};

} // namespace vantrel
