#include "net/NetServerImpl_TNet.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/Item.h"
#include "net/NetManager.h"
#include "net/NetUtilsTNet.h"
#include "net/ServerBlackboard.h"
#include "save/SaveGameManager.h"

namespace vantrel {

FIELDS(NetServerImpl_TNet)

void NetServerImpl_TNet::OnCreated()
{
    m_stateMachine.StateUpdated.Add(this, &NetServerImpl_TNet::OnStateUpdated);
    m_stateMachine.SetState(State::None);
    m_gameServer.PacketReceived.Add(this, &NetServerImpl_TNet::OnPacketReceived);
    m_gameServer.PlayerConnected.Add(this, &NetServerImpl_TNet::OnPlayerConnected);
    m_gameServer.PlayerDisconnected.Add(this, &NetServerImpl_TNet::OnPlayerDisconnected);
}

void NetServerImpl_TNet::OnDestroyed() { Shutdown(); }

bool NetServerImpl_TNet::FailInit(const char* term)
{
    m_errorMessage = term;
    m_cards.clear();
    m_gameServer.Stop();
    Log::Error("[NetServer:Tnet] ", term);
    return false;
}

bool NetServerImpl_TNet::Init()
{
    if (m_stateMachine.State() != State::None) {
        Log::Error("[NetServer:TNet] Invalid state for Init: ", EnumName(m_stateMachine.State()));
        return false;
    }
    m_errorMessage.clear();
    if (!NetUtilsTNet::DefaultLocalAddress())
        return FailInit("MP_ERROR_NO_WIFI_ADDRESS_MESSAGE");
    OpenCards();
    if (m_cards.empty())
        return FailInit("MP_ERROR_COULD_NOT_START_SERVER_MESSAGE");
    if (std::none_of(m_cards.begin(), m_cards.end(), [](auto& card) { return card.adverts.IsActive(); }))
        return FailInit("MP_ERROR_COULD_NOT_ADVERTISE_MESSAGE");
    m_nextAdvertiseTime = Time::RealSinceStart();
    m_stateMachine.SetState(State::Running);
    return true;
}

void NetServerImpl_TNet::OpenCards()
{
    std::string code;
    for (const NetUtilsTNet::AddressInfo& local : NetUtilsTNet::LocalAddresses()) {
        const std::string& address = local.address;
        if (std::none_of(m_cards.begin(), m_cards.end(), [&](auto& card) { return card.address == address; })) {
            if (!m_gameServer.Start(address, NetManager::TCP_PORT))
                continue;
            m_cards.push_back({address, {}});
            m_cards.back().adverts.Start(address, 0);
            Log::Info("[NetServer:Tnet] Started server at ", address, ", port ", NetManager::TCP_PORT, ", game code ",
                      NetUtilsTNet::GenerateGameCode(address));
        }
        if (code.empty())
            code = NetUtilsTNet::GenerateGameCode(address);
    }
    // No code while there is no network: nobody could come in by the old one.
    m_gameCode = code;
}

void NetServerImpl_TNet::Broadcast(uint8_t id, const NetBytes& body)
{
    for (Card& card : m_cards) {
        auto send = [&] { return card.adverts.Broadcast(NetManager::UDP_SEARCH_PORT, id, body); };
        // To the system a card that was unplugged comes back as another one: that needs a new socket.
        if (!send() && card.adverts.Start(card.address, 0))
            send();
    }
}

void NetServerImpl_TNet::OnFrame()
{
    if (m_gameServer.IsActive())
        m_gameServer.Update();
    m_stateMachine.UpdateState();
}

void NetServerImpl_TNet::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::ShuttingDown && realTime > ShutdownWaitPeriod)
        m_stateMachine.SetState(State::Shutdown);
    if (state != State::Running)
        return;
    DeliverPackets();
    CloseStrangers();
    if (Time::RealSinceStart() < m_nextAdvertiseTime)
        return;
    OpenCards();
    Advertise();
    m_nextAdvertiseTime = Time::RealSinceStart() + AdvertisePeriod;
}

void NetServerImpl_TNet::Advertise()
{
    NetServer* server = GetComponentInParents<NetServer>(true);
    // A full match vanishes from the others' lists.
    if (!server || !server->GetServerBlackboard()->HasFreePlayerSlot())
        return;
    Item* avatar = NetManager::LocalPlayerAvatar();
    ByteWriter writer;
    writer.Int(DiscoveryMagic);
    writer.Text(SaveGameManager::LocalPlayerName());
    writer.Text(avatar ? avatar->Name() : "");
    Broadcast(PacketAdvert, writer.Bytes());
}

void NetServerImpl_TNet::Shutdown()
{
    if (m_stateMachine.State() == State::ShuttingDown || m_stateMachine.State() == State::Shutdown)
        return;
    m_stateMachine.SetState(State::ShuttingDown);
    ByteWriter writer;
    writer.Int(DiscoveryMagic);
    Broadcast(PacketHostGone, writer.Bytes());
    m_cards.clear();
    m_gameServer.Stop();
    m_remotePlayers.clear();
    m_places.clear();
    m_packetQueue.Clear();
}

bool NetServerImpl_TNet::Send(NetMessageType type, NetMessageRecipient, const NetArgs& args)
{
    if (m_stateMachine.State() != State::Running) {
        Log::Info("[NetServer:TNet] Ignoring Send in state: ", EnumName(m_stateMachine.State()));
        return false;
    }
    if (type != NetMessageType::PingRequest)
        Debug::Log("[NetServer:TNet] Send: ", NameOf(type));
    m_gameServer.SendToAll(Packet::Frame(PacketFromHost, NetMessage{type, args}.Write()));
    return true;
}

void NetServerImpl_TNet::OnPacketReceived(PacketServer::Player& player, uint8_t id, ByteReader& reader)
{
    if (id == PacketFromClient)
        return m_packetQueue.Add(reader, player.number);
    Log::Info("[NetServer:Tnet] Received unknown packet type ", id, ", size ", reader.Left());
    if (auto sender = m_remotePlayers.find(player.number); sender != m_remotePlayers.end())
        AddFault(sender->first, sender->second);
}

void NetServerImpl_TNet::DeliverPackets()
{
    for (const auto& packet : m_packetQueue.TakeAll()) {
        if (!m_remotePlayers.contains(packet.sender))
            continue;
        int interrupted = std::exchange(m_sender, packet.sender);
        DataRecieved.Raise(*this, packet.body);
        m_sender = interrupted;
    }
}

void NetServerImpl_TNet::OnPlayerConnected(PacketServer::Player& player)
{
    int uid = NetManager::ParsePlayerUID(player.name);
    Log::Info("[NetServer:Tnet] Remote player connected, uid: ", uid);
    m_remotePlayers[player.number] = {uid, 0, Time::RealSinceStart()};
}

void NetServerImpl_TNet::OnPlayerDisconnected(PacketServer::Player& player)
{
    // His goodbye may still wait among the packets, and after one he isn't expected back.
    DeliverPackets();
    auto gone = m_remotePlayers.extract(player.number);
    if (!gone)
        return;
    Log::Info("[NetServer:Tnet] Remote player disconnected, uid: ", gone.mapped().announcedUID);
    if (int uid = gone.mapped().admittedUID)
        PlayerDisconnected.Raise(uid);
}

void NetServerImpl_TNet::CloseStrangers()
{
    std::vector<int> strangers;
    for (const auto& [connection, player] : m_remotePlayers)
        if (player.admittedUID == 0 && Time::RealSinceStart() - player.connectTime > AdmissionPeriod)
            strangers.push_back(connection);
    for (int connection : strangers)
        Close(connection);
}

void NetServerImpl_TNet::Close(int connection)
{
    m_gameServer.Close(connection);
    auto closed = m_remotePlayers.extract(connection);
    if (closed && closed.mapped().admittedUID)
        PlayerDisconnected.Raise(closed.mapped().admittedUID);
}

int NetServerImpl_TNet::SenderUID() const
{
    auto sender = m_remotePlayers.find(m_sender);
    return sender == m_remotePlayers.end() ? 0 : sender->second.admittedUID;
}

bool NetServerImpl_TNet::CanSenderBe(int uid, const std::string& protocolUserData) const
{
    auto sender = m_remotePlayers.find(m_sender);
    const PacketServer::Player* player = m_gameServer.FindPlayer(m_sender);
    if (sender == m_remotePlayers.end() || !player || uid <= 0 || sender->second.announcedUID != uid)
        return false;
    auto place = m_places.find(uid);
    // A player who came without a key is known by his address alone.
    return place == m_places.end() || (place->second.key == protocolUserData &&
                                       (!protocolUserData.empty() || place->second.address == player->address));
}

void NetServerImpl_TNet::OnConnectionAccepted(const std::string& protocolUserData, int uid)
{
    const NetServer* server = GetComponentInParents<NetServer>(true);
    if (m_places.size() >= MostPlaces && server)
        std::erase_if(m_places,
                      [&](auto& place) { return !server->GetServerBlackboard()->FindPlayerByUID(place.first); });
    if (PacketServer::Player* player = m_gameServer.FindPlayer(m_sender)) {
        player->isGuest = true;
        m_places[uid] = {protocolUserData, player->address};
    }
    for (auto one = m_remotePlayers.begin(); one != m_remotePlayers.end();) {
        auto player = one++;
        if (player->second.admittedUID == uid) {
            m_gameServer.Close(player->first);
            m_remotePlayers.erase(player);
        }
    }
    if (auto sender = m_remotePlayers.find(m_sender); sender != m_remotePlayers.end())
        sender->second.admittedUID = uid;
}

void NetServerImpl_TNet::CloseSender() { Close(m_sender); }

void NetServerImpl_TNet::OnSenderFault()
{
    if (auto sender = m_remotePlayers.find(m_sender); sender != m_remotePlayers.end())
        AddFault(sender->first, sender->second);
}

void NetServerImpl_TNet::AddFault(int connection, RemotePlayer& player)
{
    if (Time::RealSinceStart() - player.faultTime > 1) {
        player.faultTime = Time::RealSinceStart();
        player.faults = 0;
    }
    if (++player.faults < MostFaults)
        return;
    Log::Warning("[NetServer:Tnet] Closing a connection that sends nonsense, uid: ", player.announcedUID);
    Close(connection);
}

} // namespace vantrel
