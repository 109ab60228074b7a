// Accepts players who connect, and hands on what they send.
#pragma once

#include "engine/object/Event.h"
#include "net/PacketLine.h"

#include <memory>

namespace vantrel {

class PacketServer {
public:
    struct Player {
        // The connection's own. No later one gets it again.
        int number;
        std::string address;
        PacketLine line;
        double connectTime;
        // As the other side calls itself.
        std::string name;
        bool hasJoined = false;
        // To be set when he is let in. Until then he is a stranger.
        bool isGuest = false;
    };
    static constexpr size_t MostPlayers = 16;
    // From one address. When one more comes the oldest has to go, so that nobody keeps all others out.
    static constexpr size_t MostStrangers = 3;
    // From each player; the rest waits for the next update.
    static constexpr int MostPacketsPerUpdate = 100;
    // Seconds, until somebody has said who he is.
    static constexpr float HelloPeriod = 10;

    engine::Event<Player&> PlayerConnected;
    engine::Event<Player&> PlayerDisconnected;
    engine::Event<Player&, uint8_t, ByteReader&> PacketReceived;

    // Once for each address by which players may come.
    bool Start(const std::string& address, int port);
    // Ends all connections without any PlayerDisconnected.
    void Stop();
    bool IsActive() const { return !m_listeners.empty(); }
    void Update();

    // Null for one who is gone.
    Player* FindPlayer(int number) const;
    // PlayerDisconnected follows in the next update.
    void Close(int number);
    void SendToAll(const NetBytes& frame);

private:
    using PlayerList = std::vector<std::shared_ptr<Player>>;

    void AcceptPlayers();
    bool HasRoomFor(const std::string& address) const;
    void UpdatePlayer(Player& player);
    void Answer(Player& player, const Packet& packet);

    std::vector<platform::TcpListener> m_listeners;
    PlayerList m_players;
    int m_lastNumber = 0;
};

} // namespace vantrel
