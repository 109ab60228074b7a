// Packets to the whole network.
#pragma once

#include "net/NetBytes.h"
#include "platform/Sockets.h"

#include <optional>

namespace vantrel {

class PacketSocket {
public:
    static constexpr const char* Group = "224.168.100.17";

    // The address is this device's, in the network that it speaks to. Port 0 only sends.
    bool Start(const std::string& address, int port);
    // Hears another network of this device as well.
    bool Join(const std::string& address);
    void Stop() { m_socket.Close(); }
    bool IsActive() const { return m_socket.IsOpen(); }
    bool Broadcast(int port, uint8_t id, const NetBytes& body);

    struct Received {
        std::string address;
        int port;
        // The id and the body. Empty for what has another length than it says.
        NetBytes packet;
    };
    std::optional<Received> Receive();

private:
    platform::UdpSocket m_socket;
};

} // namespace vantrel
