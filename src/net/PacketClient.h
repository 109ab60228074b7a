// Connects to a PacketServer under a name.
#pragma once

#include "engine/object/Event.h"
#include "net/PacketLine.h"

namespace vantrel {

class PacketClient {
public:
    // Seconds, until the other side has answered.
    static constexpr float ConnectPeriod = 10;

    std::string playerName;

    // Whether it worked, and what went wrong.
    engine::Event<bool, const std::string&> Connected;
    engine::Event<bool, const std::string&> JoinedChannel;
    // Raised only for a connection that had succeeded.
    engine::Event<> Disconnected;
    engine::Event<uint8_t, ByteReader&> PacketReceived;

    bool IsConnected() const { return m_stage == Stage::Connected; }
    bool IsConnecting() const { return m_stage == Stage::Connecting || m_stage == Stage::Greeting; }

    // To whichever answers first.
    void Connect(const std::vector<platform::Address>& addresses);
    // The address that has answered.
    const platform::Address& HostAddress() const { return m_hostAddress; }
    void JoinChannel(int channel);
    void Disconnect();
    void Send(uint8_t id, const NetBytes& body);
    void Update();

private:
    enum class Stage { None, Connecting, Greeting, Connected };

    void UpdateConnecting();
    void UpdateLine();
    void Fail(const std::string& message);

    Stage m_stage = Stage::None;
    struct Attempt {
        platform::Address address;
        platform::TcpSocket socket;
    };
    std::vector<Attempt> m_attempts;
    platform::Address m_hostAddress;
    std::optional<PacketLine> m_line;
    double m_connectTime = 0;
    // Grows with each connection, so that what belongs to an old one ends.
    int m_connection = 0;
};

} // namespace vantrel
