#include "net/PacketLine.h"

#include "engine/system/Time.h"

#include <algorithm>

namespace vantrel {

static constexpr size_t LengthBytes = 4;

NetBytes Packet::Frame(uint8_t id, const NetBytes& body)
{
    ByteWriter writer;
    writer.Int(int32_t(body.size() + 1));
    writer.Byte(id);
    writer.Raw(body);
    return writer.Take();
}

PacketLine::PacketLine(platform::TcpSocket socket)
    : m_socket(std::move(socket)), m_lastUpdateTime(engine::Time::RealSinceStart())
{}

void PacketLine::Fail(const std::string& fault)
{
    m_fault = fault;
    m_socket.Close();
}

void PacketLine::Close()
{
    m_socket.Close();
    m_received.clear();
    m_taken = 0;
}

void PacketLine::SendFrame(const NetBytes& frame)
{
    if (!IsOpen())
        return;
    if (m_unsent.size() - m_sent + frame.size() > MostUnsentBytes)
        return Fail("the other side doesn't take what it is sent");
    m_unsent.insert(m_unsent.end(), frame.begin(), frame.end());
    m_timeUntilAlive = AlivePeriod;
    Write();
}

void PacketLine::Update()
{
    // Time in which nobody looked, as while a world loads, says nothing about the other side.
    double now = engine::Time::RealSinceStart();
    float looked = std::min(float(now - m_lastUpdateTime), 0.5f);
    m_lastUpdateTime = now;
    m_silence += looked;
    m_timeUntilAlive -= looked;
    if (IsOpen())
        Read();
    if (IsOpen() && m_silence > MostSilence)
        Fail("the other side has fallen silent");
    if (IsOpen() && m_timeUntilAlive <= 0)
        Send(PacketAlive, {});
    if (IsOpen())
        Write();
}

void PacketLine::Read()
{
    m_received.erase(m_received.begin(), m_received.begin() + std::ptrdiff_t(std::exchange(m_taken, 0)));
    // A sender faster than its listener has to wait.
    for (size_t room = m_received.size() > LengthBytes + MostFrameBytes ? 0 : MostBytesPerUpdate; room > 0;) {
        uint8_t bytes[16 << 10];
        auto count = m_socket.Read(bytes, std::min(sizeof bytes, room));
        if (!count)
            return Fail("the other side has hung up");
        if (*count == 0)
            return;
        m_silence = 0;
        m_received.insert(m_received.end(), bytes, bytes + *count);
        room -= *count;
    }
}

void PacketLine::Write()
{
    while (m_sent < m_unsent.size()) {
        auto count = m_socket.Write(m_unsent.data() + m_sent, m_unsent.size() - m_sent);
        if (!count)
            return Fail("the other side has hung up");
        if (*count == 0)
            break;
        m_sent += *count;
    }
    // Moved up only now and then, as what is left may be long.
    if (m_sent == m_unsent.size() || m_sent > MostUnsentBytes / 4)
        m_unsent.erase(m_unsent.begin(), m_unsent.begin() + std::ptrdiff_t(std::exchange(m_sent, 0)));
}

bool PacketLine::HasNext() const
{
    size_t there = m_received.size() - m_taken;
    return there >= LengthBytes && there - LengthBytes >= uint32_t(ByteReader(&m_received[m_taken], there).Int());
}

std::optional<Packet> PacketLine::Next()
{
    size_t there = m_received.size() - m_taken;
    if (there < LengthBytes)
        return {};
    ByteReader reader(m_received.data() + m_taken, there);
    int32_t length = reader.Int();
    if (length < 1 || size_t(length) > MostFrameBytes) {
        Close();
        m_fault = "a packet has an impossible length";
        return {};
    }
    if (reader.Left() < size_t(length))
        return {};
    m_taken += LengthBytes + size_t(length);
    uint8_t id = reader.Byte();
    return Packet{id, reader.Raw(size_t(length) - 1)};
}

} // namespace vantrel
