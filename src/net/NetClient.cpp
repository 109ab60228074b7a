#include "net/NetClient.h"

#include "core/DataUtils.h"
#include "core/HashtableUtils.h"
#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "missions/Item.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "net/ClientBlackboard.h"
#include "net/NetClientImpls.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "net/SpeechBag.h"
#include "save/SaveGameManager.h"

#include <nlohmann/json.hpp>

namespace vantrel {

FIELDS(NetClientImpl)
FIELDS(NetClient, speechOnUserQuitting)

nlohmann::json NetNegotiationData::ToHashtable() const
{
    return {{"player_name", PlayerName}, {"avatar_name", AvatarName}};
}

void NetNegotiationData::FromHashtable(const nlohmann::json& table)
{
    Reset();
    PlayerName = HashtableUtils::GetString(table, "player_name");
    AvatarName = HashtableUtils::GetString(table, "avatar_name");
}

void NetClient::OnCreated()
{
    Super::OnCreated();
    m_stateMachine.StateEntered.Add(this, &NetClient::OnStateEntered);
    m_stateMachine.StateExited.Add(this, &NetClient::OnStateExited);
    m_stateMachine.StateUpdated.Add(this, &NetClient::OnStateUpdated);
    m_clientBlackboard = &GetObject().AddComponent<ClientBlackboard>();
    m_stateMachine.SetState(State::None);
    InitNetMsgHandlers();
    ListenForLife(App::Quitting, &NetClient::OnQuitting);
}

// Says goodbye: a player who closes his window isn't expected back, and nobody waits for him.
void NetClient::OnQuitting()
{
    if (IsConnected())
        Send(NetMessageType::UserQuitting, MakeNetArgs(NetManager::LocalPlayerUID()));
}

void NetClient::InitNetMsgHandlers()
{
    auto& router = m_netMsgRouter;
    router.Add<&NetClient::Msg_AcceptConnection>(*this, NetMessageType::AcceptConnection, "Msg_AcceptConnection");
    router.Add<&NetClient::Msg_RejectConnection>(*this, NetMessageType::RejectConnection, "Msg_RejectConnection");
    router.Add<&NetClient::Msg_ServerQuitting>(*this, NetMessageType::ServerQuitting, "Msg_ServerQuitting");
    router.Add<&NetClient::Msg_BlackboardUpdate>(*this, NetMessageType::BlackboardUpdate, "Msg_BlackboardUpdate");
    router.Add<&NetClient::Msg_PingRequest>(*this, NetMessageType::PingRequest, "Msg_PingRequest");
}

void NetClient::OnFrame()
{
    // No frame counts for more than half a second: while a world loads nobody listens here, and the host isn't silent.
    m_hostSilence += std::min(Time::UnscaledDelta(), 0.5f);
    m_stateMachine.UpdateState();
}

std::string NetClient::GameCode() const { return m_impl ? m_impl->GameCode() : ""; }
ClientBlackboard& NetClient::Match() { return *Instance()->GetClientBlackboard(); }

bool NetClient::FailConnect(const std::string& message)
{
    m_errorMessage = message;
    Log::Error(message);
    return false;
}

bool NetClient::Connect(const std::string& address, NetCommType commType)
{
    if (!IsReadyToConnect())
        return FailConnect(Concat("Expected State to be None (not ", EnumName(GetState()), "); programmer error"));
    if (m_impl)
        return FailConnect("Expected m_impl to be null; programmer error");
    m_address = address;
    m_commType = commType;
    m_implTypeQueue.clear();
    if (commType != NetCommType::None && commType != NetCommType::WiFi)
        return FailConnect(Concat("Not implemented: a connection by ", EnumName(commType)));
    m_implTypeQueue.push_back(commType == NetCommType::WiFi ? ImplType::TNet : ImplType::Local);
    return ConnectNextImpl();
}

bool NetClient::ConnectNextImpl()
{
    if (m_implTypeQueue.empty())
        return false;
    bool isLocal = m_implTypeQueue.front() == ImplType::Local;
    m_implTypeQueue.pop_front();
    Object& object = Object::Create(isLocal ? "NetClientImpl_Local" : "NetClientImpl_TNet", &GetObject());
    if (isLocal)
        m_impl = &object.AddComponent<NetClientImpl_Local>();
    else
        m_impl = &object.AddComponent<NetClientImpl_TNet>();
    ListenForLife(m_impl->ConnectSuccessful, &NetClient::OnConnectSuccessful);
    ListenForLife(m_impl->ConnectFailed, &NetClient::OnConnectFailed);
    ListenForLife(m_impl->DataRecieved, &NetClient::OnDataReceived);
    ListenForLife(m_impl->Disconnected, &NetClient::OnDisconnected);
    m_stateMachine.SetState(State::Connecting);
    if (m_impl->Connect(m_address))
        return true;
    Disconnect(NetDisconnectReason::ConnectionLost);
    return false;
}

bool NetClient::Expects(State state, const char* answer) const
{
    // A player who turns back while he joins may still be answered.
    if (GetState() != state && GetState() != State::Quitting)
        Log::Error("[NetClient] Received ", answer, " in unexpected state: ", EnumName(GetState()));
    return GetState() == state;
}

void NetClient::OnConnectSuccessful()
{
    if (Expects(State::Connecting, "connect success"))
        m_stateMachine.SetState(State::Negotiating);
}

void NetClient::OnDataReceived(const NetBytes& body)
{
    m_hostSilence = 0;
    NetUtils::RouteRawPacket(m_netMsgRouter, body);
}

void NetClient::Disconnect(NetDisconnectReason reason)
{
    if (GetState() == State::None || GetState() == State::ShuttingDown)
        return;
    m_lastDisconnectReason = reason;
    m_stateMachine.SetState(State::ShuttingDown);
    m_impl->Disconnect(reason);
    if (m_implTypeQueue.empty())
        Disconnected.Raise(reason);
}

void NetClient::Disconnect()
{
    m_implTypeQueue.clear();
    if (GetState() == State::None || GetState() >= State::Quitting)
        return;
    if (speechOnUserQuitting && !(NetServer::Instance() && NetServer::Instance()->IsHosting()))
        speechOnUserQuitting->Speak(BlackboardPlayer::INVALID_UID);
    m_stateMachine.SetState(State::Quitting);
}

bool NetClient::Send(NetMessageType type, const NetArgs& args) { return m_impl && m_impl->Send(type, args); }
void NetClient::Receive(NetMessageType type, const NetArgs& args)
{
    // A match that this device has closed still speaks until the others have gone.
    if (!m_impl)
        return;
    m_hostSilence = 0;
    NetUtils::RouteMessage(m_netMsgRouter, type, args);
}

void NetClient::DebugLoseConnection()
{
    if (m_impl)
        m_impl->DebugLoseConnection();
}

void NetClient::Negotiate()
{
    m_implTypeQueue.clear();
    NetNegotiationData data;
    data.PlayerName = SaveGameManager::LocalPlayerName();
    if (Item* avatar = NetManager::LocalPlayerAvatar())
        data.AvatarName = avatar->Name();
    Send(NetMessageType::NegotiateConnection,
         MakeNetArgs(NetManager::PROTOCOL_VERSION, m_impl->ProtocolUserData(), NetManager::LocalPlayerUID(),
                     HashtableUtils::Encode(data.ToHashtable())));
}

void NetClient::OnStateEntered(State state)
{
    if (state == State::Connecting) {
        m_clientBlackboard->Reset();
        m_unlockedMissions.clear();
        Connecting.Raise(m_address, m_commType);
    } else if (state == State::Negotiating) {
        Negotiate();
    } else if (state == State::WaitingForData) {
        if (MissionManager* missions = MissionManager::Instance())
            for (const Ref<Mission>& mission : missions->multiplayerMissions)
                if (mission && mission->Unlocked())
                    m_clientBlackboard->SetMissionUnlocked(*mission);
    } else if (state == State::Ready) {
        Ready.Raise();
    } else if (state == State::Quitting) {
        Send(NetMessageType::UserQuitting, MakeNetArgs(NetManager::LocalPlayerUID()));
    }
}

void NetClient::OnStateExited(State state, State)
{
    if (state != State::ShuttingDown)
        return;
    m_clientBlackboard->Reset();
    m_unlockedMissions.clear();
}

void NetClient::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::None) {
        ConnectNextImpl();
    } else if (state == State::WaitingForData) {
        if (m_clientBlackboard->FindLocalPlayer())
            m_stateMachine.SetState(State::Ready);
    } else if (state == State::Quitting && realTime > QuitDisconnectDelay) {
        Disconnect(NetDisconnectReason::UserInitiated);
    } else if (state == State::ShuttingDown && m_impl->IsShutdownComplete()) {
        Destroy(&m_impl->GetObject());
        m_impl = nullptr;
        m_stateMachine.SetState(State::None);
    }
}

void NetClient::Msg_AcceptConnection(int uid)
{
    if (uid == NetManager::LocalPlayerUID() && Expects(State::Negotiating, "connection accept message"))
        m_stateMachine.SetState(State::WaitingForData);
}

void NetClient::Msg_RejectConnection(int uid, uint8_t reason)
{
    if (uid != NetManager::LocalPlayerUID() || !Expects(State::Negotiating, "connection reject message"))
        return;
    switch (NetRejectConnectionReason(reason)) {
    case NetRejectConnectionReason::VersionMismatch: return Disconnect(NetDisconnectReason::ServerVersionMismatch);
    case NetRejectConnectionReason::ServerFull: return Disconnect(NetDisconnectReason::ServerFull);
    case NetRejectConnectionReason::Kicked: return Disconnect(NetDisconnectReason::ServerKicked);
    }
    Log::Warning("[NetClient] Our connection was rejected by the server for an unknown reason: ", reason);
    Disconnect(NetDisconnectReason::ConnectionLost);
}

void NetClient::Msg_ServerQuitting() { Disconnect(NetDisconnectReason::ServerShutdown); }

void NetClient::Msg_PingRequest(float requestTime)
{
    Send(NetMessageType::PingResponse, MakeNetArgs(NetManager::LocalPlayerUID(), requestTime));
}

void NetClient::Msg_BlackboardUpdate(NetBytes data)
{
    m_clientBlackboard->Deserialise(data);
    BlackboardUpdated.Raise(*m_clientBlackboard);
    BlackboardPlayer* player = m_clientBlackboard->FindLocalPlayer();
    if (!player)
        return;
    MissionManager* missions = MissionManager::Instance();
    // A copy: a listener may leave the match.
    for (const auto& message : BlackboardPlayer::MessageList(player->messages)) {
        if (message->isRead)
            continue;
        const std::string& data = message->dataString;
        if (message->type == BlackboardMessageType::UnlockMission && !Contains(m_unlockedMissions, data) && missions &&
            ListUtils::FindByName(missions->multiplayerMissions, data))
            m_unlockedMissions.push_back(data);
        if (message->type != BlackboardMessageType::Speech || NetUtils::IsSpeech(data))
            BlackboardMessageReceived.Raise(*message);
        m_clientBlackboard->SetMessageRead(*message);
    }
}

} // namespace vantrel
