// One connection that carries packets: a length, an id, a body. It never waits, and it closes itself when the other
// side breaks the rules, says nothing for too long, or doesn't take what it is sent.
#pragma once

#include "net/NetBytes.h"
#include "platform/Sockets.h"

#include <optional>

namespace vantrel {

struct Packet {
    uint8_t id;
    NetBytes body;

    // The bytes that travel: the length, the id and the body.
    static NetBytes Frame(uint8_t id, const NetBytes& body);
};

// What the line itself needs before a match can speak. Not sent by anything else.
enum LinePacketId : uint8_t {
    // The client's name, and the answer to it.
    PacketHello = 1,
    PacketWelcome = 2,
    // The wish to join a channel, and the answer. Both bear the channel's number.
    PacketJoin = 3,
    PacketJoined = 4,
    // So that silence means something.
    PacketAlive = 5,
};

class PacketLine {
public:
    static constexpr size_t MostFrameBytes = 1 << 20;
    static constexpr size_t MostUnsentBytes = 4 << 20;
    // So that a flood can't hold up a frame: the rest waits in the network.
    static constexpr size_t MostBytesPerUpdate = 64 << 10;
    // Seconds. Long enough for a world to load on the other side.
    static constexpr float MostSilence = 30;
    static constexpr float AlivePeriod = 3;

    explicit PacketLine(platform::TcpSocket socket);

    bool IsOpen() const { return m_socket.IsOpen(); }
    // Why the line isn't open any more; empty when it was closed on this side.
    const std::string& Fault() const { return m_fault; }
    // What came by it and wasn't taken is forgotten.
    void Close();

    void Send(uint8_t id, const NetBytes& body) { SendFrame(Packet::Frame(id, body)); }
    void SendFrame(const NetBytes& frame);
    // Sends and receives what can be without waiting.
    void Update();
    // The next packet that has arrived, also when the other side has hung up since.
    std::optional<Packet> Next();
    bool HasNext() const;

private:
    void Fail(const std::string& fault);
    void Read();
    void Write();

    platform::TcpSocket m_socket;
    std::string m_fault;
    NetBytes m_received;
    size_t m_taken = 0;
    NetBytes m_unsent;
    size_t m_sent = 0;
    double m_lastUpdateTime;
    float m_silence = 0;
    float m_timeUntilAlive = AlivePeriod;
};

} // namespace vantrel
