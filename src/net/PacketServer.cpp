#include "net/PacketServer.h"

#include "engine/system/Time.h"

#include <algorithm>

namespace vantrel {

using engine::Time;

bool PacketServer::Start(const std::string& address, int port)
{
    auto parsed = platform::Address::Parse(address, port);
    platform::TcpListener listener;
    if (!parsed || !listener.Listen(*parsed))
        return false;
    m_listeners.push_back(std::move(listener));
    return true;
}

void PacketServer::Stop()
{
    m_listeners.clear();
    for (const auto& player : m_players)
        player->line.Close();
    m_players.clear();
}

void PacketServer::Update()
{
    AcceptPlayers();
    // A listener may stop the server, or close the next player's line.
    for (const auto& player : PlayerList(m_players))
        if (IsActive())
            UpdatePlayer(*player);
    for (const auto& player : PlayerList(m_players))
        if (!player->line.IsOpen() && !player->line.HasNext() && std::erase(m_players, player) > 0 && player->hasJoined)
            PlayerDisconnected.Raise(*player);
}

void PacketServer::AcceptPlayers()
{
    platform::Address from;
    for (platform::TcpListener& listener : m_listeners)
        while (auto socket = listener.Accept(from))
            if (HasRoomFor(from.Text()))
                m_players.push_back(std::make_shared<Player>(
                    Player{++m_lastNumber, from.Text(), PacketLine(std::move(*socket)), Time::RealSinceStart(), {}}));
}

bool PacketServer::HasRoomFor(const std::string& address) const
{
    PlayerList strangers;
    size_t count = 0;
    for (const auto& player : m_players) {
        count += player->line.IsOpen();
        if (player->line.IsOpen() && !player->isGuest && player->address == address)
            strangers.push_back(player);
    }
    if (strangers.size() < MostStrangers)
        return count < MostPlayers;
    strangers[0]->line.Close();
    return true;
}

void PacketServer::UpdatePlayer(Player& player)
{
    player.line.Update();
    for (int left = MostPacketsPerUpdate; left > 0; left--) {
        auto packet = player.line.Next();
        if (!packet)
            break;
        Answer(player, *packet);
        if (!IsActive())
            return;
    }
    if (!player.hasJoined && Time::RealSinceStart() - player.connectTime > HelloPeriod)
        player.line.Close();
}

void PacketServer::Answer(Player& player, const Packet& packet)
{
    ByteReader reader(packet.body);
    if (packet.id == PacketAlive)
        return;
    if (player.hasJoined)
        return PacketReceived.Raise(player, packet.id, reader);
    try {
        if (packet.id == PacketHello && player.name.empty()) {
            player.name = reader.Text();
            return player.line.Send(PacketWelcome, {});
        }
        if (packet.id == PacketJoin && !player.name.empty()) {
            ByteWriter channel;
            channel.Int(reader.Int());
            player.hasJoined = true;
            player.line.Send(PacketJoined, channel.Bytes());
            return PlayerConnected.Raise(player);
        }
    } catch (const std::exception&) {
        // A greeting that ends too early is none.
    }
    player.line.Close();
}

PacketServer::Player* PacketServer::FindPlayer(int number) const
{
    auto found = std::find_if(m_players.begin(), m_players.end(), [&](auto& one) { return one->number == number; });
    return found == m_players.end() ? nullptr : found->get();
}

void PacketServer::Close(int number)
{
    if (Player* player = FindPlayer(number))
        player->line.Close();
}

void PacketServer::SendToAll(const NetBytes& frame)
{
    for (const auto& player : m_players)
        if (player->hasJoined)
            player->line.SendFrame(frame);
}

} // namespace vantrel
