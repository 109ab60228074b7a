#include "platform/Sockets.h"

#include <arpa/inet.h>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace platform {

namespace {

sockaddr_in ToSystem(const Address& address)
{
    sockaddr_in system{};
    system.sin_family = AF_INET;
    system.sin_addr.s_addr = htonl(address.number);
    system.sin_port = htons(uint16_t(address.port));
    return system;
}

Address FromSystem(const sockaddr_in& system) { return {ntohl(system.sin_addr.s_addr), ntohs(system.sin_port)}; }

void Switch(int file, int level, int option, int value) { setsockopt(file, level, option, &value, sizeof value); }

// Packets go out at once. Where the other computer doesn't even confirm them for this long, the line is cut: a busy
// game is silent, too, but its system still answers. The system waits twice as long before each further try, so only a
// line that is back within half of this time is sure to be found again.
void TuneLine(int file)
{
    constexpr int MostUnconfirmedMilliseconds = 20'000;
    Switch(file, IPPROTO_TCP, TCP_NODELAY, 1);
    Switch(file, IPPROTO_TCP, TCP_USER_TIMEOUT, MostUnconfirmedMilliseconds);
}

bool IsOnlyLater(int error) { return error == EAGAIN || error == EWOULDBLOCK || error == EINTR; }

std::optional<size_t> Moved(ssize_t count)
{
    if (count > 0)
        return size_t(count);
    if (count < 0 && IsOnlyLater(errno))
        return 0;
    return {};
}

} // namespace

std::optional<Address> Address::Parse(const std::string& text, int port)
{
    in_addr number;
    if (inet_pton(AF_INET, text.c_str(), &number) != 1)
        return {};
    return Address{ntohl(number.s_addr), port};
}

std::string Address::Text() const
{
    char text[INET_ADDRSTRLEN]{};
    in_addr system{htonl(number)};
    inet_ntop(AF_INET, &system, text, sizeof text);
    return text;
}

Socket& Socket::operator=(Socket&& other) noexcept
{
    if (this != &other) {
        Close();
        m_file = std::exchange(other.m_file, -1);
    }
    return *this;
}

void Socket::Close()
{
    if (m_file >= 0)
        close(std::exchange(m_file, -1));
}

bool Socket::Open(int type)
{
    Close();
    m_file = socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    return IsOpen();
}

bool TcpSocket::Connect(const Address& address)
{
    if (!Open(SOCK_STREAM))
        return false;
    TuneLine(m_file);
    sockaddr_in system = ToSystem(address);
    if (connect(m_file, reinterpret_cast<sockaddr*>(&system), sizeof system) == 0 || errno == EINPROGRESS)
        return true;
    Close();
    return false;
}

TcpSocket::Progress TcpSocket::FinishConnecting(std::string& error)
{
    pollfd waiting{m_file, POLLOUT, 0};
    if (poll(&waiting, 1, 0) == 0)
        return Progress::Waiting;
    int fault = 0;
    socklen_t size = sizeof fault;
    if (getsockopt(m_file, SOL_SOCKET, SO_ERROR, &fault, &size) != 0)
        fault = errno;
    if (fault == 0)
        return Progress::Connected;
    error = std::strerror(fault);
    return Progress::Failed;
}

std::optional<size_t> TcpSocket::Read(void* bytes, size_t most) { return Moved(recv(m_file, bytes, most, 0)); }

std::optional<size_t> TcpSocket::Write(const void* bytes, size_t count)
{
    return Moved(send(m_file, bytes, count, MSG_NOSIGNAL));
}

bool TcpListener::Listen(const Address& address)
{
    if (!Open(SOCK_STREAM))
        return false;
    // Or nobody could host for a minute after the last match.
    Switch(m_file, SOL_SOCKET, SO_REUSEADDR, 1);
    sockaddr_in system = ToSystem(address);
    if (bind(m_file, reinterpret_cast<sockaddr*>(&system), sizeof system) == 0 && listen(m_file, 16) == 0)
        return true;
    Close();
    return false;
}

std::optional<TcpSocket> TcpListener::Accept(Address& from)
{
    sockaddr_in system{};
    socklen_t size = sizeof system;
    int file = accept4(m_file, reinterpret_cast<sockaddr*>(&system), &size, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (file < 0)
        return {};
    TuneLine(file);
    from = FromSystem(system);
    return TcpSocket(file);
}

bool UdpSocket::Start(const Address& address, const std::string& group)
{
    if (!Open(SOCK_DGRAM))
        return false;
    // Several copies on one computer listen to the same port.
    Switch(m_file, SOL_SOCKET, SO_REUSEADDR, 1);
    Switch(m_file, IPPROTO_IP, IP_MULTICAST_LOOP, 1);
    in_addr network{htonl(address.number)};
    setsockopt(m_file, IPPROTO_IP, IP_MULTICAST_IF, &network, sizeof network);
    // A socket that listens takes any address, as packets to the group don't go to its own. One that only sends takes
    // its own, by which the others know it.
    sockaddr_in system = ToSystem(address.port == 0 ? address : Address{INADDR_ANY, address.port});
    if (bind(m_file, reinterpret_cast<sockaddr*>(&system), sizeof system) != 0) {
        Close();
        return false;
    }
    if (address.port != 0 && !Join(address, group)) {
        Close();
        return false;
    }
    return true;
}

bool UdpSocket::Join(const Address& address, const std::string& group)
{
    ip_mreq membership{};
    inet_pton(AF_INET, group.c_str(), &membership.imr_multiaddr);
    membership.imr_interface = in_addr{htonl(address.number)};
    return setsockopt(m_file, IPPROTO_IP, IP_ADD_MEMBERSHIP, &membership, sizeof membership) == 0 ||
           errno == EADDRINUSE;
}

bool UdpSocket::Send(const Address& to, const void* bytes, size_t count)
{
    sockaddr_in system = ToSystem(to);
    return sendto(m_file, bytes, count, 0, reinterpret_cast<sockaddr*>(&system), sizeof system) == ssize_t(count);
}

std::optional<size_t> UdpSocket::Receive(void* bytes, size_t most, Address& from)
{
    sockaddr_in system{};
    socklen_t size = sizeof system;
    ssize_t count = recvfrom(m_file, bytes, most, 0, reinterpret_cast<sockaddr*>(&system), &size);
    if (count < 0)
        return {};
    from = FromSystem(system);
    return size_t(count);
}

} // namespace platform
