// Connections to other computers, none of which ever waits.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

namespace platform {

// IPv4.
struct Address {
    uint32_t number = 0;
    int port = 0;

    // Four numbers with dots, nothing else.
    static std::optional<Address> Parse(const std::string& text, int port = 0);
    // Without the port.
    std::string Text() const;
};

class Socket {
public:
    Socket() = default;
    Socket(Socket&& other) noexcept : m_file(other.m_file) { other.m_file = -1; }
    Socket& operator=(Socket&& other) noexcept;
    ~Socket() { Close(); }

    bool IsOpen() const { return m_file >= 0; }
    void Close();

protected:
    explicit Socket(int file) : m_file(file) {}
    bool Open(int type);

    int m_file = -1;
};

class TcpSocket : public Socket {
public:
    TcpSocket() = default;

    // Only begins. False when it can't even do that.
    bool Connect(const Address& address);
    enum class Progress { Waiting, Connected, Failed };
    Progress FinishConnecting(std::string& error);

    // How many bytes went through: 0 for none at present, nothing when the connection is over.
    std::optional<size_t> Read(void* bytes, size_t most);
    std::optional<size_t> Write(const void* bytes, size_t count);

private:
    friend class TcpListener;
    explicit TcpSocket(int file) : Socket(file) {}
};

class TcpListener : public Socket {
public:
    bool Listen(const Address& address);
    // Nothing when nobody waits.
    std::optional<TcpSocket> Accept(Address& from);
};

class UdpSocket : public Socket {
public:
    // Packets to a group go out through the network of this address. Port 0 takes any.
    bool Start(const Address& address, const std::string& group);
    // Hears the group in the network of this address, too.
    bool Join(const Address& address, const std::string& group);
    bool Send(const Address& to, const void* bytes, size_t count);
    std::optional<size_t> Receive(void* bytes, size_t most, Address& from);
};

} // namespace platform
