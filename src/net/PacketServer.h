// Accepts players who connect, and hands on what they send.
#pragma once

#include "engine/object/Event.h"
#include "net/PacketLine.h"

#include <memory>

namespace vantrel {

class PacketServer {
public:
    struct Player {
        // Never used again.
        int number;
        std::string address;
        PacketLine line;
        double connectTime;
        // Given by the other side.
        std::string name;
        bool hasJoined = false;
    };
    static constexpr size_t MostPlayers = 16;
    // Of each player.
    static constexpr int MostPacketsPerUpdate = 100;
    // Seconds, until somebody has said who he is.
    static constexpr float HelloPeriod = 10;

    engine::Event<Player&> PlayerConnected;
    engine::Event<Player&> PlayerDisconnected;
    engine::Event<Player&, uint8_t, ByteReader&> PacketReceived;

    bool Start(const std::string& address, int port);
    // Nobody is told.
    void Stop();
    bool IsActive() const { return m_listener.IsOpen(); }
    void Update();

    // Null for one who is gone.
    Player* FindPlayer(int number) const;
    // He is told of in the next update.
    void Close(int number);
    void SendToAll(const NetBytes& frame);

private:
    using PlayerList = std::vector<std::shared_ptr<Player>>;

    void AcceptPlayers();
    void UpdatePlayer(Player& player);
    void Answer(Player& player, const Packet& packet);

    platform::TcpListener m_listener;
    PlayerList m_players;
    int m_lastNumber = 0;
};

} // namespace vantrel
