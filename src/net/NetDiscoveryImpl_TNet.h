// Hears what hosts tell the whole network.
#pragma once

#include "net/NetDiscovery.h"
#include "net/PacketSocket.h"

namespace vantrel {

class NetDiscoveryImpl_TNet : public NetDiscoveryImpl {
    COMPONENT(NetDiscoveryImpl_TNet, NetDiscoveryImpl)
public:
    // Real seconds.
    static constexpr float DiscoveryTimeout = 10;
    static constexpr float CardsPeriod = 2;
    static constexpr int MostPacketsPerFrame = 100;
    // No item has a longer name.
    static constexpr size_t MostAvatarBytes = 64;

    bool Init() override;
    void Shutdown() override;

protected:
    void OnFrame() override;

private:
    // Listens by every network card, also by those that come up during the search.
    void JoinCards();
    void ReadPacket(const PacketSocket::Received& received);
    void OnAdvert(const std::string& sender, ByteReader& reader);
    // By the address; null for an unknown one.
    NetDiscoveryServerRef Find(const std::string& address) const;
    void Remove(const NetDiscoveryServerRef& server);
    void RemoveTimedOut();
    void OnFocusChanged(bool hasFocus);

    std::vector<NetDiscoveryServerRef> m_servers;
    PacketSocket m_udpSocket;
    double m_nextCardsTime = 0;
};

} // namespace vantrel
