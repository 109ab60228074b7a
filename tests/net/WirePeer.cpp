#include "tests/net/WirePeer.h"

#include <arpa/inet.h>
#include <cerrno>
#include <cstring>
#include <netinet/in.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

static sockaddr_in Endpoint(const std::string& address, int port)
{
    sockaddr_in endpoint{};
    endpoint.sin_family = AF_INET;
    endpoint.sin_port = htons(uint16_t(port));
    inet_pton(AF_INET, address.c_str(), &endpoint.sin_addr);
    return endpoint;
}

Wire& Wire::Byte(int value)
{
    bytes += char(value);
    return *this;
}

Wire& Wire::Int(int64_t value)
{
    for (int i = 0; i < 4; i++)
        Byte(int(value >> (8 * i) & 255));
    return *this;
}

Wire& Wire::Text(const std::string& text)
{
    size_t size = text.size();
    for (; size > 127; size /= 128)
        Byte(int(size % 128 + 128));
    Byte(int(size));
    bytes += text;
    return *this;
}

Wire& Wire::FloatArg(float value)
{
    uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    return Byte(6).Int(bits);
}

WirePeer::WirePeer(const std::string& host, const std::string& from)
{
    m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (!from.empty()) {
        sockaddr_in own = Endpoint(from, 0);
        bind(m_socket, reinterpret_cast<sockaddr*>(&own), sizeof own);
    }
    sockaddr_in endpoint = Endpoint(host, 5129);
    if (connect(m_socket, reinterpret_cast<sockaddr*>(&endpoint), sizeof endpoint) != 0)
        throw std::runtime_error("nobody hosts at " + host);
}

WirePeer::~WirePeer() { close(m_socket); }

void WirePeer::SendBytes(const std::string& bytes)
{
    // What the host doesn't take now is lost: it may have hung up, and this side never waits for it.
    if (send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT) < 0 && errno != EAGAIN)
        m_isClosed = true;
}

void WirePeer::SendPacket(int id, const std::string& body)
{
    SendBytes(Wire().Int(int64_t(body.size()) + 1).Byte(id).bytes + body);
}

void WirePeer::Greet(const std::string& name)
{
    SendPacket(1, Wire().Text(name).bytes);
    SendPacket(3, Wire().Int(1).bytes);
}

void WirePeer::Join(int uid, const std::string& name, int version)
{
    Greet(std::to_string(uid));
    std::string table = "{\"player_name\": \"" + name + "\", \"avatar_name\": \"Fox\"}";
    Say(100, 4, Wire().ByteArg(version).TextArg("").IntArg(uid).TextArg(table));
}

void WirePeer::Say(int type, int count, const Wire& arguments)
{
    SendPacket(250, Wire().Byte(type).Byte(count).bytes + arguments.bytes);
}

void WirePeer::Read()
{
    char bytes[65536];
    for (;;) {
        ssize_t count = recv(m_socket, bytes, sizeof bytes, MSG_DONTWAIT);
        if (count <= 0) {
            m_isClosed |= count == 0 || (errno != EAGAIN && errno != EINTR);
            return;
        }
        m_received.append(bytes, size_t(count));
    }
}

std::vector<WirePeer::Packet> WirePeer::Receive()
{
    Read();
    std::vector<Packet> packets;
    for (;;) {
        uint32_t length;
        if (m_received.size() < 4)
            return packets;
        std::memcpy(&length, m_received.data(), 4);
        if (m_received.size() < 4 + length)
            return packets;
        packets.push_back({uint8_t(m_received[4]), m_received.substr(5, length - 1)});
        m_received.erase(0, 4 + length);
        if (packets.back().id == 251)
            m_heard.push_back(packets.back().body);
    }
}

bool WirePeer::HasHeard(int type, const std::string& arguments)
{
    Receive();
    for (const std::string& body : m_heard)
        if (uint8_t(body[0]) == type && body.find(arguments, 2) != body.npos)
            return true;
    return false;
}

bool WirePeer::IsClosed()
{
    Read();
    return m_isClosed;
}
