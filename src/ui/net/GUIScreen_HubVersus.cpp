#include "ui/net/GUIScreen_HubVersus.h"

#include "core/AnalyticsManager.h"
#include "core/AppInfo.h"
#include "core/GUIUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/TextField.h"
#include "engine/language/Language.h"
#include "engine/system/Text.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetDiscovery.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "net/NetUtilsTNet.h"
#include "net/SpeechBag.h"
#include "platform/Device.h"
#include "presentation/audio/SoundManager.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/net/LobbyRows.h"

#include <set>

namespace vantrel {

using PopupText = GUIScreen_HubVersus::PopupText;
FIELDS(PopupText, title, message)
FIELDS(GUIScreen_HubVersus, titleText, wifiSpriteName, multiPeerSpriteName, wifiSupportWebsiteURL, countdownDuration,
       maxGoButtonMessageLabelWidth, disconnectedWifiText, goButtonMessageMissionLockedText,
       goButtonMessageNeedPlayersText, goButtonMessagePlayersNotReadyText, connectingDelayCommentTime, nobodyFoundTime,
       pokeSpamLimit, popupTextFailedToHost, popupTextFailedToJoin, backButton, backButtonTransition,
       chooseGameTransition, hostGameButton, helpButton, enterGameCodeButton, searchingTransition,
       searchingServerListOffsetTransition, serverListTransition, searchingLabel, searchingTerm, foundTerm, serverList,
       gameCodeTransition, gameCodeInput, gameCodeEditButton, gameCodeJoinButton, connectingTransition, helpTransitions,
       helpShowWebsiteButton, netAddressList, wifiSsidLabel, errorTransition, errorTitleLabel, errorMessageLabel,
       errorSounds, lobbyTransitions, playerList, missionList, missionTransition, musicButton, commTypeSprite,
       gameCodeLabel, inviteTransition, gameCodeCornerTransition, inviteTextLabel, inviteCodeLabel, goButton,
       goButtonLabel, goButtonMessageTransition, goButtonMessageLabel, countdownTransition, countdownLabel,
       countdownBeepSound, countdownCancelSound, connectingDelayMessageBag, spamMessageBag, speechOnJoin, speechOnBored,
       speechOnStartCountdown, speechOnCancelCountdown, speechOnCountdownStopped, speechOnPokeSelf, speechOnPokePlayer)

void GUIScreen_HubVersus::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateEntered, &GUIScreen_HubVersus::OnStateEntered);
    ListenForLife(m_stateMachine.StateExited, &GUIScreen_HubVersus::OnStateExited);
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_HubVersus::OnStateUpdated);
    // Copies: a line is said after a delay, and templates, which are never active, can't wait for that.
    for (Needed<SpeechBag>* bag : {&speechOnJoin, &speechOnBored, &speechOnStartCountdown, &speechOnCancelCountdown,
                                   &speechOnCountdownStopped, &speechOnPokeSelf, &speechOnPokePlayer})
        *bag = TransformUtils::Instantiate(bag->Get(), &GetTransform());
    WireButtons();
    WireNavigation();
    goButtonMessageLabel->SetText("");
}

void GUIScreen_HubVersus::WireButtons()
{
    ListenForLife(helpButton->Clicked, [this](GUIButton&) {
        if (CurrentState() == State::Discovering)
            m_stateMachine.SetState(State::ShowingHelp);
    });
    ListenForLife(hostGameButton->Clicked, [this](GUIButton&) {
        if (CurrentState() == State::Discovering && CanEnterMultiplayerGame())
            Host();
    });
    ListenForLife(enterGameCodeButton->Clicked, [this](GUIButton&) {
        if (CurrentState() == State::Discovering)
            m_stateMachine.SetState(State::EnteringGameCode);
    });
    ListenForLife(gameCodeEditButton->Clicked, [this](GUIButton&) { gameCodeInput->Focus(); });
    ListenForLife(gameCodeJoinButton->Clicked, [this](GUIButton&) { JoinRoomWithCode(); });
    ListenForLife(gameCodeInput->Submitted, [this](const std::string&) { JoinRoomWithCode(); });
    gameCodeInput->filter = [](char32_t letter, const std::string&) { return letter >= '0' && letter <= '9'; };
    ListenForLife(helpShowWebsiteButton->Clicked, [this](GUIButton&) {
        std::string address = wifiSupportWebsiteURL;
        if (size_t place = address.find("{0}"); place != std::string::npos)
            address.replace(place, 3, Language::Current().code);
        platform::Device::OpenWebAddress(address);
    });
    helpShowWebsiteButton->GetObject().SetActive(!wifiSupportWebsiteURL.empty() && !PlatformUtils::IsAndroidTV());
    ListenForLife(goButton->Clicked, &GUIScreen_HubVersus::OnGoButtonClicked);
    ListenForLife(musicButton->Clicked,
                  [](GUIButton& button) { SoundManager::Instance()->SetMusicEnabled(button.IsSelected()); });
}

void GUIScreen_HubVersus::WireNavigation()
{
    // Up leads from the lower edge back to the mission from which the player came.
    auto toMission = [this](GUIButton&, GUINavigationDir direction, bool) {
        if (CurrentState() != State::Lobby)
            return true;
        if (direction != GUINavigationDir::Up || !m_lastSelectedMissionButton)
            return false;
        Interface::Select(&m_lastSelectedMissionButton->GetObject());
        return true;
    };
    goButton->CustomNavigate = toMission;
    musicButton->CustomNavigate = toMission;
    backButton->CustomNavigate = [this](GUIButton& button, GUINavigationDir direction, bool) {
        if (direction != GUINavigationDir::Up)
            return false;
        const auto* server = serverList->GetElementAt<GUIElement_HubNetLobbyServer>(0);
        if (CurrentState() == State::ShowingHelp)
            Interface::Select(helpShowWebsiteButton->GetObject().IsActive() ? &helpShowWebsiteButton->GetObject()
                                                                            : &button.GetObject());
        else if (CurrentState() == State::Discovering && server)
            Interface::Select(&server->button->GetObject());
        return true;
    };
}

void GUIScreen_HubVersus::OnOpening()
{
    // The podium's tune is the same, and goes on.
    if (const SoundManager* sounds = SoundManager::Instance(); sounds && music)
        if (MusicLayer* layer = sounds->GetCurrentMusicLayer(); layer->GetClip() == music->clip.Get())
            layer->Play(0);
    Super::OnOpening();
    AnalyticsManager::SendEvent("open_versus");
    netAddressList->ClearElements();
    wifiSsidLabel->SetText("");
    NetClient& client = *NetClient::Instance();
    Listen(client.Connecting, &GUIScreen_HubVersus::OnClientConnecting);
    Listen(client.Ready, &GUIScreen_HubVersus::OnClientReady);
    Listen(client.Disconnected, &GUIScreen_HubVersus::OnClientDisconnected);
    Listen(client.BlackboardUpdated, &GUIScreen_HubVersus::OnClientBlackboardUpdated);
    Listen(client.BlackboardMessageReceived, &GUIScreen_HubVersus::OnClientBlackboardMessageReceived);
    if (client.IsConnected())
        m_stateMachine.SetState(State::LoadingLobby, true);
    else if (m_discoverMode != DiscoverMode::Host)
        m_stateMachine.SetState(State::Discovering, true);
    else
        Host();
}

void GUIScreen_HubVersus::Host()
{
    NetServer& server = *NetServer::Instance();
    if (server.Init())
        // This device's own client may be further than that already.
        m_stateMachine.SetState(NetClient::Instance()->IsConnected() ? State::LoadingLobby : State::Connecting);
    else
        ShowHostingError();
}

void GUIScreen_HubVersus::ShowHostingError()
{
    std::string message = NetServer::Instance()->ErrorMessage();
    ShowError(popupTextFailedToHost.title, message.empty() ? popupTextFailedToHost.message : message);
    m_waitsForNetwork = message == "MP_ERROR_NO_WIFI_ADDRESS_MESSAGE";
}

void GUIScreen_HubVersus::OnClosing()
{
    Super::OnClosing();
    GUIPiece::Hide<GUIPiece_HubScreenTitle>();
    NetDiscovery::Instance()->Shutdown();
    NetClient& client = *NetClient::Instance();
    Unlisten(client.Connecting, &GUIScreen_HubVersus::OnClientConnecting);
    Unlisten(client.Ready, &GUIScreen_HubVersus::OnClientReady);
    Unlisten(client.Disconnected, &GUIScreen_HubVersus::OnClientDisconnected);
    Unlisten(client.BlackboardUpdated, &GUIScreen_HubVersus::OnClientBlackboardUpdated);
    Unlisten(client.BlackboardMessageReceived, &GUIScreen_HubVersus::OnClientBlackboardMessageReceived);
}

void GUIScreen_HubVersus::OnStateEntered(State state)
{
    backButtonTransition->SetVisible(state != State::Lobby);
    switch (state) {
    case State::Discovering:
        if (m_discoverMode == DiscoverMode::Choose)
            chooseGameTransition->Show();
        searchingTransition->Show();
        searchingServerListOffsetTransition->SnapHide();
        searchingLabel->SetTerm(searchingTerm);
        serverList->ClearElements();
        break;
    case State::EnteringGameCode:
        // Whatever the player came for, back leads from here to a list from which he chooses himself.
        m_discoverMode = DiscoverMode::Choose;
        gameCodeTransition->Show();
        if (gameCodeInput->GetText().empty())
            gameCodeInput->Focus();
        break;
    case State::Connecting:
        m_hasCommentedOnConnectionDelay = false;
        chooseGameTransition->Hide();
        searchingTransition->Hide();
        connectingTransition->Show();
        break;
    case State::LoadingLobby: LoadLobby(); break;
    case State::Lobby: EnterLobby(); break;
    case State::ShowingHelp:
        // From here, too, back leads to a list from which the player chooses himself.
        m_discoverMode = DiscoverMode::Choose;
        ShowHelp();
        break;
    case State::Error: errorTransition->Show(); break;
    case State::Playing: break;
    }
}

void GUIScreen_HubVersus::OnStateExited(State state, State next)
{
    switch (state) {
    case State::Discovering:
        for (GUITransition* transition :
             {chooseGameTransition.Get(), searchingTransition.Get(), serverListTransition.Get()})
            transition->Hide();
        if (next != State::Connecting)
            NetDiscovery::Instance()->Shutdown();
        break;
    case State::EnteringGameCode: gameCodeTransition->Hide(); break;
    case State::Connecting:
        GUIPiece::Hide<GUIPiece_Commentator>();
        connectingTransition->Hide();
        break;
    case State::Lobby:
        GUITransitionUtils::HideAll(lobbyTransitions);
        missionTransition->Hide();
        inviteTransition->Hide();
        gameCodeCornerTransition->Hide();
        countdownTransition->Hide();
        // Entering the lobby has scheduled this remark, even for a player who goes straight on into a match that is
        // under way.
        speechOnBored->CancelSpeak();
        GUIPiece::Hide<GUIPiece_HubScreenTitle>();
        break;
    case State::ShowingHelp: GUITransitionUtils::HideAll(helpTransitions); break;
    case State::Error: errorTransition->Hide(); break;
    case State::LoadingLobby:
    case State::Playing: break;
    }
}

void GUIScreen_HubVersus::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::Discovering) {
        // The search may still be closing when the player comes back at once.
        if (NetDiscovery::Instance()->GetState() == NetDiscovery::State::ShuttingDown)
            return;
        NetDiscovery::Instance()->Init();
        enterGameCodeButton->SetDisabled(!CanEnterMultiplayerGame());
        hostGameButton->SetDisabled(!CanEnterMultiplayerGame());
        UpdateServerList();
        if (realTime >= nobodyFoundTime && CurrentState() == state && !chooseGameTransition->IsShowing()) {
            chooseGameTransition->Show();
            GUIButton::SelectDefault();
        }
    } else if (state == State::Connecting) {
        // Nothing is being opened any more: it has failed. While the last match still closed, nobody could know that.
        if (m_discoverMode == DiscoverMode::Host && CanEnterMultiplayerGame())
            return ShowHostingError();
        if (realTime > connectingDelayCommentTime && !std::exchange(m_hasCommentedOnConnectionDelay, true) &&
            connectingDelayMessageBag)
            connectingDelayMessageBag->Speak();
    } else if (state == State::Error) {
        if (!m_waitsForNetwork || Time::RealSinceStart() < m_nextNetworkCheck)
            return;
        m_nextNetworkCheck = Time::RealSinceStart() + 1;
        if (CanEnterMultiplayerGame() && NetUtilsTNet::DefaultLocalAddress())
            Host();
    } else if (state == State::LoadingLobby) {
        if (++m_lobbyMissionFrameWait >= 4)
            m_stateMachine.SetState(State::Lobby);
    } else if (state == State::Lobby) {
        if (m_isHost)
            UpdateServerLobby();
        UpdateClientLobby();
    }
}

void GUIScreen_HubVersus::OnUpdate()
{
    Super::OnUpdate();
    m_stateMachine.UpdateState();
}

bool GUIScreen_HubVersus::CanEnterMultiplayerGame() const
{
    return NetServer::Instance()->State() == NetServer::NetState::None && NetClient::Instance()->IsReadyToConnect();
}

void GUIScreen_HubVersus::UpdateServerList()
{
    if (!CanEnterMultiplayerGame())
        return;
    // Connecting may change the list.
    std::vector<NetDiscoveryServerRef> found = NetDiscovery::Instance()->ServerList;
    if (m_discoverMode == DiscoverMode::AutoJoin) {
        if (!found.empty())
            NetClient::Instance()->Connect(found[0]->Address, found[0]->CommType);
        return;
    }
    using Row = GUIElement_HubNetLobbyServer;
    bool wasEmpty = serverList->ElementCount() == 0;
    // Sets, as somebody may announce a great many made-up matches.
    std::set<std::string> addresses, shown;
    for (const NetDiscoveryServerRef& server : found)
        addresses.insert(server->Address);
    bool hasChanged =
        serverList->RemoveAllElements<Row>([&](Row& row) { return !addresses.contains(row.Address()); }) > 0;
    serverList->ForEachElement<Row>([&](Row& row) { shown.insert(row.Address()); });
    for (const NetDiscoveryServerRef& server : found) {
        if (shown.contains(server->Address))
            continue;
        hasChanged = true;
        Row* row = serverList->AddElement<Row>();
        row->Setup(*server);
        row->button->Clicked.Set({[this, server](GUIButton&) {
            if (CanEnterMultiplayerGame())
                NetClient::Instance()->Connect(server->Address, server->CommType);
        }});
    }
    if (serverList->ElementCount() == 0) {
        serverListTransition->SnapHide();
        searchingServerListOffsetTransition->Hide();
        searchingLabel->SetTerm(searchingTerm);
        return;
    }
    if (hasChanged)
        serverList->UpdateElementPositions();
    serverListTransition->Show();
    searchingServerListOffsetTransition->Show();
    if (wasEmpty) {
        searchingLabel->SetTerm(foundTerm);
        Interface::Select(&serverList->GetElementAt<Row>(0)->button->GetObject());
    }
}

void GUIScreen_HubVersus::JoinRoomWithCode()
{
    if (CurrentState() != State::EnteringGameCode || !CanEnterMultiplayerGame())
        return;
    auto code = ParseInteger(gameCodeInput->GetText());
    auto address = code ? NetUtilsTNet::LookupGameCode(std::to_string(*code)) : std::nullopt;
    if (address) {
        NetClient::Instance()->Connect(*address, NetCommType::WiFi);
        return;
    }
    // Nothing that could be a code.
    SoundManager::PlayRandomSound(errorSounds, SoundGroup::UI);
    Invoke(&GUIScreen_HubVersus::WriteCode, 0);
}

void GUIScreen_HubVersus::ShowHelp()
{
    GUITransitionUtils::ShowAll(helpTransitions);
    netAddressList->ClearElements();
    for (const auto& address : NetUtilsTNet::LocalAddresses())
        netAddressList->AddElement<GUIElement_NetAddress>()->SetIP(address.address);
    netAddressList->UpdateElementPositions();
    std::string network = NetManager::GetWiFiSSID();
    wifiSsidLabel->SetText(network.empty() ? GUIUtils::GetTermTranslation(disconnectedWifiText) : network);
    wifiSsidLabel->GetObject().SetActive(!wifiSsidLabel->GetText().empty());
}

void GUIScreen_HubVersus::OnClientConnecting(const std::string&, NetCommType)
{
    m_stateMachine.SetState(State::Connecting);
}

void GUIScreen_HubVersus::OnClientDisconnected(NetDisconnectReason reason)
{
    const NetServer& server = *NetServer::Instance();
    // The player also wants it when he closes his own match, or opens one before the line to another has ended.
    bool isOwnWish = reason == NetDisconnectReason::UserInitiated ||
                     (server.IsHosting() && (reason == NetDisconnectReason::ServerShutdown ||
                                             NetClient::Instance()->CommType() != NetCommType::None));
    std::string title, message;
    if (!isOwnWish)
        NetManager::GetNetPopupStrings(reason, title, message);
    if (CurrentState() == State::Lobby || CurrentState() == State::LoadingLobby) {
        if (isOwnWish) {
            m_stateMachine.SetState(State::Discovering);
            return;
        }
    } else if (CurrentState() == State::Connecting && !isOwnWish) {
        title = popupTextFailedToJoin.title;
        // There was no line yet that could have been lost, so the player isn't told so.
        if (message.empty() || reason == NetDisconnectReason::ConnectionLost)
            message = popupTextFailedToJoin.message;
    } else {
        return;
    }
    NetClient::Instance()->Disconnect();
    ShowError(title, message);
}

void GUIScreen_HubVersus::ShowError(const std::string& title, const std::string& message)
{
    m_waitsForNetwork = false;
    errorTitleLabel->SetTerm(title);
    errorMessageLabel->SetTerm(message);
    SoundManager::PlayRandomSound(errorSounds, SoundGroup::UI);
    m_stateMachine.SetState(State::Error);
}

void GUIScreen_HubVersus::ReturnToInitialState()
{
    bool leaves = NetServer::Instance()->IsHosting() || m_discoverMode == DiscoverMode::AutoJoin;
    NetClient::Instance()->Disconnect();
    NetServer::Instance()->Shutdown();
    if (leaves)
        GUIScreenManager::PopScreen();
    else
        m_stateMachine.SetState(State::Discovering);
}

bool GUIScreen_HubVersus::OnBack()
{
    switch (CurrentState()) {
    case State::Discovering:
    case State::Playing: return GUIScreenManager::PopScreen();
    case State::EnteringGameCode: m_stateMachine.SetState(State::Discovering); return true;
    case State::LoadingLobby: return false;
    case State::Lobby:
        for (SpeechBag* bag : {speechOnJoin.Get(), speechOnBored.Get(), speechOnStartCountdown.Get(),
                               speechOnCancelCountdown.Get(), speechOnCountdownStopped.Get()})
            bag->CancelSpeak();
        NetClient::Instance()->Disconnect();
        NetServer::Instance()->Shutdown();
        GUIScreenManager::PopScreen();
        return true;
    case State::Connecting:
    case State::ShowingHelp:
    case State::Error: ReturnToInitialState(); return true;
    }
    return false;
}

} // namespace vantrel
