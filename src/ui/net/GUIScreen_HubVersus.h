// Where players meet for a match: one opens it, the others find it or type its code, and all wait in its lobby until
// somebody presses go. The host's copy also counts the start down.
#pragma once

#include "core/SimpleStateMachine.h"
#include "engine/gui/TextField.h"
#include "net/NetTypes.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/hub/HubPieces.h"
#include "ui/missions/Mission_Multiplayer.h"

namespace vantrel {

class BlackboardMessage;
class ClientBlackboard;
class CommentMessageBag;
class GUIElement_HubNetLobbyMission;
class ServerBlackboard;
class SpeechBag;

class GUIScreen_HubVersus : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubVersus, GUIScreen_HubPlace)
public:
    enum class DiscoverMode { Host, AutoJoin, Choose };
    enum class State { Discovering, EnteringGameCode, Connecting, LoadingLobby, Lobby, Playing, ShowingHelp, Error };
    // Terms.
    struct PopupText {
        RECORD(PopupText)
        std::string title;
        std::string message;
    };
    // How many matches have begun on this device, as host or not.
    static constexpr const char* MultiplayerGamesPlayedPrefsKey = "mp_games_played";

    std::string titleText = "Versus Games";
    std::string wifiSpriteName = "gui_icon_bw_wifi";
    std::string multiPeerSpriteName = "gui_icon_bw_multipeer";
    // {0} is the language's code. Without an address there is no button for it.
    std::string wifiSupportWebsiteURL;
    float countdownDuration = 3;
    int maxGoButtonMessageLabelWidth = 1000;
    std::string disconnectedWifiText = "MP_COULD_NOT_DETECT_WIFI_SSID";
    std::string goButtonMessageMissionLockedText = "MP_MISSION_IS_LOCKED";
    std::string goButtonMessageNeedPlayersText = "MP_NOT_ENOUGH_PLAYERS";
    std::string goButtonMessagePlayersNotReadyText = "MP_NOT_ALL_READY";
    // Real seconds until the commentator remarks on it.
    float connectingDelayCommentTime = 5;
    // Real seconds until a player who only wanted to join is offered to open a match himself, or to type a code.
    float nobodyFoundTime = 4;
    // This many pokes make the commentator step in. Every second forgives one.
    float pokeSpamLimit = 12;
    PopupText popupTextFailedToHost, popupTextFailedToJoin;

    Needed<GUIButton> backButton;
    Needed<GUITransition> backButtonTransition;

    Needed<GUITransition> chooseGameTransition;
    // Also shown to a player who wanted to join any match and has found none.
    Needed<GUIButton> hostGameButton, helpButton, enterGameCodeButton;
    Needed<GUITransition> searchingTransition, searchingServerListOffsetTransition, serverListTransition;
    // Tells that matches are being looked for, and asks for a choice as soon as there are any.
    Needed<Label> searchingLabel;
    std::string searchingTerm = "MP_SEARCHING", foundTerm = "MP_FOUND";
    Needed<GUIElementList> serverList;

    Needed<GUITransition> gameCodeTransition;
    Needed<TextField> gameCodeInput;
    Needed<GUIButton> gameCodeEditButton, gameCodeJoinButton;

    Needed<GUITransition> connectingTransition;

    GUITransitions helpTransitions;
    Needed<GUIButton> helpShowWebsiteButton;
    Needed<GUIElementList> netAddressList;
    Needed<Label> wifiSsidLabel;

    Needed<GUITransition> errorTransition;
    Needed<Label> errorTitleLabel, errorMessageLabel;
    std::vector<Ref<Sound>> errorSounds;

    GUITransitions lobbyTransitions;
    Needed<GUIElementList> playerList, missionList;
    Needed<GUITransition> missionTransition;
    Needed<GUIButton> musicButton;
    Needed<Sprite> commTypeSprite;
    Needed<Label> gameCodeLabel;
    // The first is seen as long as the player is alone, and tells how his friends find him. From then on the code
    // stands in its corner.
    Needed<GUITransition> inviteTransition, gameCodeCornerTransition;
    Needed<Label> inviteTextLabel, inviteCodeLabel;
    Needed<GUIButton> goButton;
    Needed<Label> goButtonLabel;
    Needed<GUITransition> goButtonMessageTransition;
    Needed<Label> goButtonMessageLabel;
    Needed<GUITransition> countdownTransition;
    Needed<Label> countdownLabel;
    Ref<Sound> countdownBeepSound, countdownCancelSound;

    Ref<CommentMessageBag> connectingDelayMessageBag, spamMessageBag;
    Needed<SpeechBag> speechOnJoin, speechOnBored, speechOnStartCountdown, speechOnCancelCountdown,
        speechOnCountdownStopped, speechOnPokeSelf, speechOnPokePlayer;

    GUIScreen_HubVersus() { cameraEaseType = Ease::QuintOut; }

    // What the player wants when the screen opens next.
    void SetInitialMode(DiscoverMode mode) { m_discoverMode = mode; }
    State CurrentState() const { return m_stateMachine.State(); }
    bool OnBack() override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnClosing() override;
    void OnUpdate() override;

private:
    void WireButtons();
    void WireNavigation();
    void OnStateEntered(State state);
    void OnStateExited(State state, State next);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void ShowError(const std::string& title, const std::string& message);
    void ReturnToInitialState();

    // Finding a match.
    bool CanEnterMultiplayerGame() const;
    void Host();
    void ShowGameCode();
    void ShowHostingError();
    void UpdateServerList();
    void JoinRoomWithCode();
    void WriteCode() { gameCodeInput->Focus(); }
    void ShowHelp();
    void OnClientConnecting(const std::string& address, NetCommType commType);
    void OnClientReady() { m_stateMachine.SetState(State::LoadingLobby); }
    void OnClientDisconnected(NetDisconnectReason reason);

    // The lobby, in VersusLobby.cpp.
    void LoadLobby();
    void EnterLobby();
    void OnClientBlackboardUpdated(ClientBlackboard& match);
    void OnClientBlackboardMessageReceived(BlackboardMessage& message);
    void UpdateMission(ClientBlackboard& match);
    void SetMissionRowChosen(bool isChosen);
    void UpdatePlayers(ClientBlackboard& match);
    void UpdateCountdown(ClientBlackboard& match, int countdown);
    void UpdateServerLobby();
    void BeginMatch(ServerBlackboard& match);
    void UpdateClientLobby();
    void ShowGoButtonMessage(const std::string& message);
    // Why the match can't begin, as a text for the player. Empty when it can.
    std::string FindReasonNotToGo() const;
    void OnGoButtonClicked(GUIButton& button);
    void OnPlayerClicked(GUIButton& button);
    GUIElement_HubNetLobbyMission* FindMissionRow(const Component* mission) const;

    SimpleStateMachine<State> m_stateMachine;
    DiscoverMode m_discoverMode = DiscoverMode::Choose;
    bool m_hasCommentedOnConnectionDelay = false;
    bool m_isHost = false;
    // No match could be opened, as there is no network. One is opened once there is.
    bool m_waitsForNetwork = false;
    double m_nextNetworkCheck = 0;
    bool m_isPokeMuted = false;
    float m_pokeSpamTimer = 0;
    int m_lobbyMissionFrameWait = 0;
    bool m_isSomebodyLeaving = false;
    Ref<Mission_Multiplayer> m_currentMission;
    // The reason that the player was shown when he pressed go and it couldn't begin.
    std::string m_shownReason;
    Ref<GUIButton> m_lastSelectedMissionButton;
    // -1 for none.
    int m_lastCountdown = -1;
    // When this device showed the countdown's first number.
    double m_countdownShownTime = 0;
    // How far the start of the match is. Only the host knows.
    enum class Start { Waiting, CountingDown, Done };
    Start m_start = Start::Waiting;
    double m_countdownStartTime = 0;
};

} // namespace vantrel
