// Players reach the host over the network, and others hear that there is a match.
#pragma once

#include "core/SimpleStateMachine.h"
#include "net/NetServer.h"
#include "net/PacketServer.h"
#include "net/PacketSocket.h"

namespace vantrel {

class NetServerImpl_TNet : public NetServerImpl {
    COMPONENT(NetServerImpl_TNet, NetServerImpl)
public:
    enum class State { None, Running, ShuttingDown, Shutdown };

    // Real seconds.
    static constexpr float ShutdownWaitPeriod = 1;
    static constexpr float AdvertisePeriod = 3;
    // How long somebody may be connected without being let in.
    static constexpr float AdmissionPeriod = 15;
    // A player who sends this many senseless packets within a second is cut off.
    static constexpr int MostFaults = 20;
    // Before the server, so that it answers in the same frame.
    static constexpr int FrameOrder = -60;

    bool IsInitComplete() const override { return m_stateMachine.State() != State::None; }
    bool IsShutdownComplete() const override { return m_stateMachine.State() == State::Shutdown; }
    std::string GameCode() const override { return m_gameCode; }
    NetCommType CommType() const override { return NetCommType::WiFi; }
    std::string ErrorMessage() const override { return m_errorMessage; }
    bool Init() override;
    void Shutdown() override;
    void OnConnectionAccepted(const std::string& protocolUserData, int uid) override;
    bool Send(NetMessageType type, NetMessageRecipient recipients, const NetArgs& args) override;
    int SenderUID() const override;
    bool CanSenderBe(int uid, const std::string& protocolUserData) const override;
    void CloseSender() override;
    void OnSenderFault() override;

protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct RemotePlayer {
        // What he calls himself, and as whom he was let in; 0 for nobody.
        int announcedUID = 0;
        int admittedUID = 0;
        double connectTime = 0;
        double faultTime = 0;
        int faults = 0;
    };

    // A network card by which others see the match and come in.
    struct Card {
        std::string address;
        PacketSocket adverts;
    };
    // How somebody proves that a place is his. All hear his uid.
    struct Place {
        std::string key;
        std::string address;
    };
    static constexpr size_t MostPlaces = 1000;

    bool FailInit(const char* term);
    // Opens the match on every network card, also on those that come up while it lasts.
    void OpenCards();
    void Broadcast(uint8_t id, const NetBytes& body);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void DeliverPackets();
    void CloseStrangers();
    void Advertise();
    void OnPacketReceived(PacketServer::Player& player, uint8_t id, ByteReader& reader);
    void OnPlayerConnected(PacketServer::Player& player);
    void OnPlayerDisconnected(PacketServer::Player& player);
    void Close(int connection);
    void AddFault(int connection, RemotePlayer& player);

    SimpleStateMachine<State> m_stateMachine;
    PacketServer m_gameServer;
    NetUtils::PacketQueue m_packetQueue;
    // By the number of the connection. Packets from a connection that isn't in here any more are dropped.
    std::map<int, RemotePlayer> m_remotePlayers;
    // The connection whose packet is being answered; 0 for none.
    int m_sender = 0;
    double m_nextAdvertiseTime = 0;
    std::vector<Card> m_cards;
    // By uid, also of those who are gone.
    std::map<int, Place> m_places;
    std::string m_gameCode;
    std::string m_errorMessage;
};

} // namespace vantrel
