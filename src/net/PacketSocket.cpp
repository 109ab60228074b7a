#include "net/PacketSocket.h"

#include "net/PacketLine.h"

namespace vantrel {

using platform::Address;

bool PacketSocket::Start(const std::string& address, int port)
{
    auto parsed = Address::Parse(address, port);
    return parsed && m_socket.Start(*parsed, Group);
}

bool PacketSocket::Join(const std::string& address)
{
    auto parsed = Address::Parse(address);
    return parsed && m_socket.Join(*parsed, Group);
}

bool PacketSocket::Broadcast(int port, uint8_t id, const NetBytes& body)
{
    NetBytes frame = Packet::Frame(id, body);
    return m_socket.Send(*Address::Parse(Group, port), frame.data(), frame.size());
}

std::optional<PacketSocket::Received> PacketSocket::Receive()
{
    uint8_t bytes[2048];
    Address from;
    auto count = m_socket.Receive(bytes, sizeof bytes, from);
    if (!count)
        return {};
    Received received{from.Text(), from.port, {}};
    ByteReader reader(bytes, *count);
    if (*count >= 4 && reader.Int() == int32_t(reader.Left()))
        received.packet = reader.Raw(reader.Left());
    return received;
}

} // namespace vantrel
