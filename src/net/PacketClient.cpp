#include "net/PacketClient.h"

#include "engine/system/Time.h"

namespace vantrel {

using engine::Time;
using platform::TcpSocket;

void PacketClient::Connect(const std::vector<platform::Address>& addresses)
{
    Disconnect();
    m_connection++;
    m_connectTime = Time::RealSinceStart();
    m_stage = Stage::Connecting;
    // Where it can't even begin, the next update tells.
    for (const platform::Address& address : addresses)
        m_attempts.emplace_back(Attempt{address, TcpSocket()}).socket.Connect(address);
}

void PacketClient::Update()
{
    if (m_stage == Stage::Connecting)
        UpdateConnecting();
    else if (m_stage != Stage::None)
        UpdateLine();
    if (IsConnecting() && Time::RealSinceStart() - m_connectTime > ConnectPeriod)
        Fail("nobody answers");
}

void PacketClient::UpdateConnecting()
{
    std::string error = "the network can't be reached";
    auto progress = TcpSocket::Progress::Waiting;
    std::erase_if(m_attempts, [&](Attempt& attempt) {
        if (progress == TcpSocket::Progress::Connected)
            return true;
        progress = attempt.socket.IsOpen() ? attempt.socket.FinishConnecting(error) : TcpSocket::Progress::Failed;
        if (progress == TcpSocket::Progress::Connected) {
            m_line.emplace(std::move(attempt.socket));
            m_hostAddress = attempt.address;
        }
        return progress != TcpSocket::Progress::Waiting;
    });
    if (!m_line)
        return m_attempts.empty() ? Fail(error) : void();
    m_stage = Stage::Greeting;
    m_connectTime = Time::RealSinceStart();
    ByteWriter name;
    name.Text(playerName);
    m_line->Send(PacketHello, name.Bytes());
}

void PacketClient::UpdateLine()
{
    int connection = m_connection;
    m_line->Update();
    while (auto packet = m_line->Next()) {
        ByteReader reader(packet->body);
        if (packet->id == PacketWelcome && m_stage == Stage::Greeting) {
            m_stage = Stage::Connected;
            Connected.Raise(true, "");
        } else if (packet->id == PacketJoined) {
            JoinedChannel.Raise(true, "");
        } else if (packet->id != PacketAlive) {
            PacketReceived.Raise(packet->id, reader);
        }
        // A listener may have closed this line, or begun another one.
        if (connection != m_connection || !m_line)
            return;
    }
    if (m_line->IsOpen())
        return;
    if (m_stage == Stage::Greeting)
        Fail(m_line->Fault());
    else
        Disconnect();
}

void PacketClient::Fail(const std::string& message)
{
    // Told only once it is over: a listener may connect again at once.
    std::string copy = message;
    m_stage = Stage::None;
    m_attempts.clear();
    m_line.reset();
    Connected.Raise(false, copy);
}

void PacketClient::JoinChannel(int channel)
{
    ByteWriter number;
    number.Int(channel);
    Send(PacketJoin, number.Bytes());
}

void PacketClient::Disconnect()
{
    bool wasConnected = IsConnected();
    m_stage = Stage::None;
    m_attempts.clear();
    m_line.reset();
    if (wasConnected)
        Disconnected.Raise();
}

void PacketClient::Send(uint8_t id, const NetBytes& body)
{
    if (IsConnected())
        m_line->Send(id, body);
}

} // namespace vantrel
