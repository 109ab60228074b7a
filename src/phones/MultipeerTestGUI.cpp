#include "phones/MultipeerTestGUI.h"

#include "core/LoggerModule.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "engine/system/Random.h"

#include <map>
#include <nlohmann/json.hpp>

namespace Quenlow {

using engine::Log;

FIELDS(GUIElement_MultipeerPeer, button, label)
FIELDS(MultipeerTestGUI, nameField, factField, stateLabel, discoveredPeerList, connectedPeerList, logLabel)

static constexpr const char* NameKey = "display_name";
static constexpr const char* FactKey = "fun_fact";

static NetBytes ToBytes(std::string_view text) { return {text.begin(), text.end()}; }

void MultipeerTestGUI::OnCreated()
{
    if (!Preferences::HasKey(NameKey))
        Preferences::SetString(NameKey, "Torvik");
    if (!Preferences::HasKey(FactKey))
        Preferences::SetString(
            FactKey, Random::Pick(std::vector<std::string>{"Likes kittens", "Watches daytime TV", "Giggles incessantly",
                                                           "Has a pet condor", "Makes games occasionally"}));
    ListenToDiscovery();
    ListenToServer();
    ListenToClient();
    ListenForLife(nameField->Changed, [](const std::string& name) { Preferences::SetString(NameKey, name); });
    ListenForLife(factField->Changed, [](const std::string& fact) { Preferences::SetString(FactKey, fact); });
}

void MultipeerTestGUI::OnStarted()
{
    nameField->SetText(Preferences::GetString(NameKey));
    factField->SetText(Preferences::GetString(FactKey));
    for (GUIButton* button : GetObject().GetComponentsInChildren<GUIButton>(true))
        ListenForLife(button->Clicked, &MultipeerTestGUI::OnButtonClicked);
}

void MultipeerTestGUI::ListenToDiscovery()
{
    ListenForLife(MultipeerDiscovery::PeerFound, [this](const std::string& peer, const Hashtable&) {
        Log::Info("[Callback] PeerFound ", peer);
        m_discoveredPeers.push_back(peer);
        ShowPeers();
    });
    ListenForLife(MultipeerDiscovery::PeerLost, [this](const std::string& peer) {
        Log::Info("[Callback] PeerLost ", peer);
        std::erase(m_discoveredPeers, peer);
        ShowPeers();
    });
    ListenForLife(MultipeerDiscovery::Error, [](const std::string& text) { Log::Info("[Callback] Error ", text); });
}

void MultipeerTestGUI::ListenToServer()
{
    ListenForLife(MultipeerServer::Error, [](const std::string& text) { Log::Info("[Callback] Error ", text); });
    ListenForLife(MultipeerServer::PeerConnecting,
                  [](const std::string& peer) { Log::Info("[Callback] PeerConnecting ", peer); });
    ListenForLife(MultipeerServer::PeerConnected, [this](const std::string& peer) {
        Log::Info("[Callback] PeerConnected ", peer);
        m_connectedPeers.push_back(peer);
        ShowPeers();
    });
    ListenForLife(MultipeerServer::PeerDisconnected, [this](const std::string& peer) {
        Log::Info("[Callback] PeerDisconnected ", peer);
        std::erase(m_connectedPeers, peer);
        ShowPeers();
    });
    ListenForLife(MultipeerServer::SendDataError,
                  [](const std::string& text) { Log::Info("[Callback] SendDataError ", text); });
    ListenForLife(MultipeerServer::DataReceived, [](const std::string& peer, const NetBytes& data) {
        Log::Info("[Callback] DataReceived ", peer, ": ", std::string(data.begin(), data.end()));
    });
}

void MultipeerTestGUI::ListenToClient()
{
    auto show = [this](engine::StaticEvent<const std::string&>& event, const char* name, const char* state) {
        ListenForLife(event, [this, name, state](const std::string& text) {
            Log::Info("[Callback] ", name, " ", text);
            if (state)
                stateLabel->SetText(state);
        });
    };
    show(MultipeerClient::Error, "Error", nullptr);
    show(MultipeerClient::Connecting, "Connecting", "Connecting");
    show(MultipeerClient::Connected, "Connected", "Connected");
    show(MultipeerClient::Disconnected, "Disconnected", "Not connected");
    show(MultipeerClient::SendDataError, "SendDataError", nullptr);
    ListenForLife(MultipeerClient::DataReceived, [](const std::string& peer, const NetBytes& data) {
        Log::Info("[Callback] DataReceived ", peer, ": ", std::string(data.begin(), data.end()));
    });
}

void MultipeerTestGUI::OnButtonClicked(GUIButton& button)
{
    // By the names of the buttons.
    static const std::map<std::string, void (*)(MultipeerTestGUI&)> actions = {
        {"Local", [](auto&) { Log::Info("Local peer: ", MultipeerManager::GetLocalPeer()); }},
        {"DiscoveryStart", [](auto&) { MultipeerDiscovery::Start(); }},
        {"DiscoveryStop", [](auto&) { MultipeerDiscovery::Stop(); }},
        {"DiscoveryPeers",
         [](auto& self) {
             auto peers = MultipeerDiscovery::GetPeers();
             if (!peers)
                 return Log::Info("No peers");
             self.m_discoveredPeers = *peers;
             self.ShowPeers();
         }},
        {"ClientDisconnect", [](auto&) { MultipeerClient::Disconnect(); }},
        {"ClientState", [](auto& self) { self.stateLabel->SetText(MultipeerClient::GetState()); }},
        {"ClientSend", [](auto&) { MultipeerClient::SendData(ToBytes("Hello world from the puny client!")); }},
        {"ServerStart",
         [](auto&) {
             if (!MultipeerServer::Start(
                     {{NameKey, Preferences::GetString(NameKey)}, {FactKey, Preferences::GetString(FactKey)}}))
                 Log::Info("Failed to start server");
         }},
        {"ServerStop", [](auto&) { MultipeerServer::Stop(); }},
        {"ServerPeers",
         [](auto& self) {
             self.m_connectedPeers = MultipeerServer::GetConnectedPeers();
             self.ShowPeers();
         }},
        {"ServerSend",
         [](auto&) { MultipeerServer::SendDataToAllPeers(ToBytes("Hello world from the magnificent server!")); }},
        {"Bottom", [](auto& self) { self.SnapToBottom(); }},
        {"Clear",
         [](auto& self) {
             Logger::Logs().clear();
             self.logLabel->SetText("");
         }},
    };
    if (auto action = actions.find(button.Name()); action != actions.end())
        action->second(*this);
}

void MultipeerTestGUI::OnConnectClicked(GUIButton& button)
{
    if (!MultipeerClient::Connect(button.GetComponent<GUIElement_MultipeerPeer>()->peer))
        Log::Info("Client couldn't start connecting");
}

void MultipeerTestGUI::OnDropClicked(GUIButton& button)
{
    MultipeerServer::DropPeer(button.GetComponent<GUIElement_MultipeerPeer>()->peer);
}

void MultipeerTestGUI::FillList(GUIElementList& list, const char* action, const PeerList& peers)
{
    list.ClearElements();
    for (const std::string& peer : peers) {
        auto* element = list.AddElement<GUIElement_MultipeerPeer>();
        element->peer = peer;
        element->label->SetText(action + peer);
        element->button->Clicked.Set({this, &list == connectedPeerList.Get() ? &MultipeerTestGUI::OnDropClicked
                                                                             : &MultipeerTestGUI::OnConnectClicked});
    }
    list.UpdateElementPositions();
}

void MultipeerTestGUI::ShowPeers()
{
    FillList(*discoveredPeerList, "Connect: ", m_discoveredPeers);
    FillList(*connectedPeerList, "Drop: ", m_connectedPeers);
}

void MultipeerTestGUI::SnapToBottom()
{
    if (auto* view = logLabel->GetComponentInParents<ScrollView>(true))
        view->MoveRelative({0, float(logLabel->Height())});
}

void MultipeerTestGUI::OnFrame()
{
    if (Logger::LastLogDate() <= m_lastLogDate)
        return;
    m_lastLogDate = Logger::LastLogDate();
    std::string text;
    for (const std::string& line : Logger::Logs())
        text += line + "\n";
    logLabel->SetText(text.size() > MaxLogStringLength ? text.substr(text.size() - MaxLogStringLength) : text);
}

} // namespace Quenlow
