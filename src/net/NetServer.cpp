#include "net/NetServer.h"

#include "engine/content/Fields.h"
#include "engine/object/App.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/NetServerImpl_TNet.h"
#include "net/ServerBlackboard.h"

#include <cmath>

namespace vantrel {

FIELDS(NetServerImpl)
FIELDS(NetServer)

using ConnectionState = BlackboardPlayer::ConnectionState;
using PingState = BlackboardPlayer::PingState;

void NetServer::OnCreated()
{
    Super::OnCreated();
    m_serverBlackboard = &GetObject().AddComponent<ServerBlackboard>();
    InitNetMsgHandlers();
    ListenForLife(App::Quitting, &NetServer::OnQuitting);
}

bool NetServer::IsHosting() const
{
    return m_internalState == NetState::Starting || m_internalState == NetState::Ready || m_startsAgain;
}

std::string NetServer::ErrorMessage() const
{
    if (!m_errorMessage.empty())
        return m_errorMessage;
    for (const Ref<NetServerImpl>& impl : m_impl)
        if (std::string message = impl->ErrorMessage(); !message.empty())
            return message;
    return {};
}

std::string NetServer::GameCode() const
{
    for (const Ref<NetServerImpl>& impl : m_impl)
        if (std::string code = impl->GameCode(); !code.empty())
            return code;
    return {};
}

NetCommType NetServer::FirstCommType() const
{
    for (const Ref<NetServerImpl>& impl : m_impl)
        if (impl->IsInitComplete())
            return impl->CommType();
    return NetCommType::None;
}

bool NetServer::FailInit(const std::string& message)
{
    m_errorMessage = message;
    Log::Error(message);
    return false;
}

bool NetServer::Init()
{
    m_errorMessage.clear();
    // The last match is still being closed. This one begins right after it.
    if (m_internalState == NetState::Stopping)
        return m_startsAgain = true;
    if (m_internalState != NetState::None)
        return FailInit("Expected internal state to be None");
    if (!m_impl.empty())
        return FailInit("Expected to have no existing impl");
    return Start();
}

bool NetServer::Start()
{
    Object& object = Object::Create("NetServerImpl_TNet", &GetObject());
    NetServerImpl& impl = object.AddComponent<NetServerImpl_TNet>();
    if (!impl.Init()) {
        m_errorMessage = impl.ErrorMessage().empty() ? "Init failed for impl" : impl.ErrorMessage();
        Destroy(&object);
        Log::Error("[NetServer] Could not init any server instance; unable to host");
        return false;
    }
    m_impl.push_back(&impl);
    ListenForLife(impl.DataRecieved, &NetServer::OnDataReceived);
    ListenForLife(impl.PlayerDisconnected, &NetServer::OnPlayerDisconnected);
    m_serverBlackboard->Reset();
    m_lastPingRequestTime = m_lastPingUpdateTime = 0;
    m_internalState = NetState::Starting;
    ConnectOwnClient();
    return true;
}

void NetServer::ConnectOwnClient()
{
    NetClient* client = NetClient::Instance();
    m_isOwnClientMissing = client && !client->IsReadyToConnect();
    if (!m_isOwnClientMissing && (!client || !client->Connect(GameCode(), NetCommType::None)))
        Log::Error("[NetServer] Could not create client to connect to myself; have you already created a client?");
}

void NetServer::OnFrame()
{
    if (m_isOwnClientMissing && NetClient::Instance()->IsReadyToConnect())
        ConnectOwnClient();
    if (m_internalState == NetState::Starting) {
        if (std::all_of(m_impl.begin(), m_impl.end(), [](auto& impl) { return impl->IsInitComplete(); }))
            m_internalState = NetState::Ready;
    } else if (m_internalState == NetState::Ready) {
        UpdatePings();
    } else if (m_internalState == NetState::Stopping) {
        UpdateStopping();
    }
}

void NetServer::UpdatePings()
{
    auto now = float(Time::UnscaledNow());
    if (now >= m_lastPingRequestTime + PingRequestPeriod) {
        m_lastPingRequestTime = now;
        Send(NetMessageType::PingRequest, NetMessageRecipient::All, MakeNetArgs(now));
    }
    if (now < m_lastPingUpdateTime + PingUpdatePeriod)
        return;
    m_lastPingUpdateTime = now;
    for (const auto& player : Blackboard::PlayerList(m_serverBlackboard->Players())) {
        PingState state = PingState::Low;
        if (player->IsConnected() && player->lastPingResponse != 0) {
            int missed = int(std::floor((now - player->lastPingResponse - PingTimeMedium) / PingRequestPeriod));
            if (missed > 1 || player->ping >= PingTimeHigh)
                state = PingState::High;
            else if (missed > 0 || player->ping >= PingTimeMedium)
                state = PingState::Medium;
            if (state != PingState::Low)
                Debug::Log("[Net] Ping is ", state == PingState::High ? "HIGH" : "MEDIUM", " for player ", player->uid,
                           " ping ", player->ping, " pingsMissed ", missed);
        }
        m_serverBlackboard->SetPingState(player->uid, state);
    }
}

void NetServer::Shutdown()
{
    m_startsAgain = false;
    m_isOwnClientMissing = false;
    if (m_internalState == NetState::None || m_internalState == NetState::Stopping)
        return;
    if (m_internalState == NetState::Ready) {
        Send(NetMessageType::ServerQuitting, NetMessageRecipient::All, {});
        m_sendQuitMessageTime = Time::RealSinceStart();
    }
    m_hasShutdownImpl = false;
    m_internalState = NetState::Stopping;
}

void NetServer::UpdateStopping()
{
    if (!m_hasShutdownImpl) {
        if (Time::RealSinceStart() <= m_sendQuitMessageTime + DisconnectOnQuitDelay)
            return;
        for (const Ref<NetServerImpl>& impl : m_impl) {
            impl->Shutdown();
            Unlisten(impl->DataRecieved, &NetServer::OnDataReceived);
            Unlisten(impl->PlayerDisconnected, &NetServer::OnPlayerDisconnected);
        }
        m_hasShutdownImpl = true;
    } else if (std::all_of(m_impl.begin(), m_impl.end(), [](auto& impl) { return impl->IsShutdownComplete(); })) {
        CleanUpImpls();
        m_internalState = NetState::None;
        if (std::exchange(m_startsAgain, false))
            Start();
    }
}

void NetServer::CleanUpImpls()
{
    for (const Ref<NetServerImpl>& impl : m_impl)
        if (impl)
            Destroy(&impl->GetObject());
    m_impl.clear();
    m_errorMessage.clear();
}

void NetServer::OnQuitting()
{
    Shutdown();
    for (const Ref<NetServerImpl>& impl : m_impl)
        impl->Shutdown();
    CleanUpImpls();
}

void NetServer::Send(NetMessageType messageType, NetMessageRecipient recipients, const NetArgs& args)
{
    if (m_impl.empty())
        return;
    for (const Ref<NetServerImpl>& impl : std::vector(m_impl))
        impl->Send(messageType, recipients, args);
    if (NetClient* client = NetClient::Instance())
        client->Receive(messageType, args);
}

bool NetServer::IsPlayerConnected(int uid) const
{
    return m_serverBlackboard->GetPlayerConnectionState(uid) == ConnectionState::Connected;
}

void NetServer::ProcessLocalClientPacket(const NetBytes& body)
{
    // The host's own client may answer while a message from somebody else is still being handled.
    Ref<NetServerImpl> interrupted = std::exchange(m_msgImpl, nullptr);
    NetUtils::RouteRawPacket(m_netMsgRouter, body);
    m_msgImpl = interrupted;
}

void NetServer::OnDataReceived(NetServerImpl& impl, const NetBytes& body)
{
    m_msgImpl = &impl;
    if (!NetUtils::RouteRawPacket(m_netMsgRouter, body, [this](auto& message) { return MaySenderSay(message); }))
        impl.OnSenderFault();
    m_msgImpl = nullptr;
}

bool NetServer::MaySenderSay(const NetMessage& message) const
{
    int sender = m_msgImpl->SenderUID();
    bool isIntroduction = message.type == NetMessageType::NegotiateConnection;
    auto refuse = [&](const auto&... why) {
        Log::Warning("[NetServer] Ignoring ", NameOf(message.type), " from player ", sender, ": ", why...);
        return false;
    };
    if (isIntroduction != (sender == 0))
        return refuse(isIntroduction ? "he was let in already" : "he wasn't let in yet");
    for (const NetValue& value : message.args)
        if (auto* text = std::get_if<std::string>(&value); text && text->size() > MostTextBytes)
            return refuse("a text is too long");
    size_t index = message.type == NetMessageType::IsPaused ? 1 : 0;
    const int* uid = index < message.args.size() ? std::get_if<int>(&message.args[index]) : nullptr;
    if (!isIntroduction && uid && *uid != sender)
        return refuse("it speaks for player ", *uid);
    return true;
}

void NetServer::OnPlayerDisconnected(int uid) { m_serverBlackboard->RemovePlayer(uid); }

} // namespace vantrel
