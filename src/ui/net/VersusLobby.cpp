// The lobby itself: who is here, what will be ridden, and the way into the match.
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "engine/language/Language.h"
#include "engine/system/Lists.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"
#include "missions/MissionManager.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetDiscovery.h"
#include "net/NetServer.h"
#include "net/ServerBlackboard.h"
#include "net/SpeechBag.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/net/GUISpeechBubble.h"
#include "ui/net/LobbyRows.h"

namespace vantrel {

using PlayerRow = GUIElement_HubNetLobbyPlayer;
using MissionRow = GUIElement_HubNetLobbyMission;
using ScreenState = BlackboardScreenState;

// Those whose line is lost may come back, but nobody rides against them.
static bool IsAlone(const Blackboard& match)
{
    return std::count_if(match.Players().begin(), match.Players().end(),
                         [](auto& player) { return !player->IsGone(); }) < 2;
}

static Mission_Multiplayer* FindMission(const std::string& name)
{
    for (const Ref<Mission>& mission : MissionManager::Instance()->multiplayerMissions)
        if (mission->MissionId() == name)
            return mission->As<Mission_Multiplayer>();
    return nullptr;
}

void GUIScreen_HubVersus::LoadLobby()
{
    m_isHost = NetServer::Instance()->IsHosting();
    m_lobbyMissionFrameWait = 0;
    m_lastSelectedMissionButton = nullptr;
    if (missionList->ElementCount() == 0) {
        for (const Ref<Mission>& mission : MissionManager::Instance()->multiplayerMissions) {
            auto* row = missionList->AddElement<MissionRow>();
            row->SetMission(*mission);
            row->button->Clicked.Set({[mission](GUIButton&) { NetClient::Match().SetMission(mission->MissionId()); }});
            row->button->Focused.Set({[this](GUIButton& button, bool isFocused) {
                if (isFocused)
                    m_lastSelectedMissionButton = &button;
            }});
            row->button->navigation.down = &goButton->GetObject();
        }
        missionList->UpdateElementPositions();
    }
    missionList->ForEachElement<MissionRow>([](MissionRow& row) {
        row.SetLocked(false);
        row.UpdateName();
        row.button->toggleMode = GUIButton::ToggleMode::None;
        row.button->SetSelected(false);
    });
}

void GUIScreen_HubVersus::EnterLobby()
{
    musicButton->SetSelected(SoundManager::Instance()->MusicEnabled());
    GUITransitionUtils::ShowAll(lobbyTransitions);
    missionTransition->Show();
    if (auto* title = GUIPiece::Get<GUIPiece_HubScreenTitle>()) {
        title->Show();
        GUIPiece_HubScreenTitle::SetTitleText(titleText);
    }
    playerList->ClearElements();
    m_pokeSpamTimer = 0;
    m_isPokeMuted = false;
    m_start = Start::Waiting;
    m_lastCountdown = -1;
    goButton->SetSelected(false);
    goButtonLabel->SetTerm("MP_GO");
    goButtonMessageTransition->Hide();

    NetServer& server = *NetServer::Instance();
    NetClient& client = *NetClient::Instance();
    if (m_isHost) {
        ServerBlackboard& match = *server.GetServerBlackboard();
        match.SetScreenState(ScreenState::Lobby);
        match.RemoveDisconnectedPlayers();
        match.SetEnablePowerups(true);
    }
    NetCommType way = m_isHost ? server.FirstCommType() : client.CommType();
    commTypeSprite->SetSpriteName(way == NetCommType::Multipeer ? multiPeerSpriteName : wifiSpriteName);
    ShowGameCode();
    m_currentMission = nullptr;
    OnClientBlackboardUpdated(NetClient::Match());
    // A player who sees the lobby is ready.
    NetClient::Match().SetPlayerState(BlackboardPlayer::State::Ready);
    if (NetClient::Match().Players().size() > 1)
        speechOnJoin->Speak(BlackboardPlayer::INVALID_UID);
    speechOnBored->Speak(BlackboardPlayer::INVALID_UID);
    NetDiscovery::Instance()->Shutdown();
}

void GUIScreen_HubVersus::ShowGameCode()
{
    std::string code = NetClient::Instance()->GameCode();
    bool isReachable = !code.empty();
    if (!isReachable)
        code = "-";
    if (gameCodeLabel->GetText() == code)
        return;
    gameCodeLabel->SetText(code);
    inviteCodeLabel->SetText(code);
    inviteTextLabel->SetTerm(isReachable ? "MP_INVITE_TEXT" : "MP_ERROR_NO_WIFI_ADDRESS_MESSAGE");
}

void GUIScreen_HubVersus::OnClientBlackboardUpdated(ClientBlackboard& match)
{
    if (CurrentState() != State::Lobby)
        return;
    UpdateMission(match);
    int countdown = 0;
    if (!match.IsInGame()) {
        UpdatePlayers(match);
        countdown = match.ScreenState() == ScreenState::Countdown ? match.Countdown() : -1;
    }
    UpdateCountdown(match, countdown);
}

void GUIScreen_HubVersus::OnClientBlackboardMessageReceived(BlackboardMessage& message)
{
    if (CurrentState() != State::Lobby || message.type != BlackboardMessageType::Speech)
        return;
    auto* row = playerList->FindElement<PlayerRow>([&](PlayerRow& one) { return one.PlayerUID() == message.dataInt; });
    if (row && row->PlayerUID() && row->SpeechBubble())
        row->SpeechBubble()->ShowSpeech(message.dataString, message.extraDataString);
}

GUIElement_HubNetLobbyMission* GUIScreen_HubVersus::FindMissionRow(const Component* mission) const
{
    return missionList->FindElement<MissionRow>([&](MissionRow& row) { return row.GetMission().Get() == mission; });
}

void GUIScreen_HubVersus::SetMissionRowChosen(bool isChosen)
{
    if (auto* row = FindMissionRow(m_currentMission)) {
        row->button->toggleMode = isChosen ? GUIButton::ToggleMode::StickyToggle : GUIButton::ToggleMode::None;
        row->button->SetSelected(isChosen);
    }
}

void GUIScreen_HubVersus::UpdateMission(ClientBlackboard& match)
{
    const auto& missions = MissionManager::Instance()->multiplayerMissions;
    if (Ref<Mission_Multiplayer> mission = FindMission(match.MissionName())) {
        if (mission == m_currentMission)
            return;
        bool isChange = m_currentMission;
        SetMissionRowChosen(false);
        m_currentMission = mission;
        SetMissionRowChosen(true);
        if (auto* row = FindMissionRow(mission); row && isChange)
            Interface::Select(&row->button->GetObject());
        m_shownReason.clear();
        ShowGoButtonMessage(mission->Description());
        return;
    }
    if (!m_isHost || missions.empty())
        return;
    const auto& unlocked = NetClient::Instance()->UnlockedMissions();
    auto chosen = std::find_if(missions.begin(), missions.end(),
                               [&](const Ref<Mission>& mission) { return Contains(unlocked, mission->MissionId()); });
    if (chosen == missions.end()) {
        Log::Error("No missions unlocked, defaulting to first mission!");
        chosen = missions.begin();
    }
    match.SetMission((*chosen)->MissionId());
}

void GUIScreen_HubVersus::UpdatePlayers(ClientBlackboard& match)
{
    for (const auto& player : match.Players()) {
        if (!player->IsNegotiationComplete())
            continue;
        auto* row = playerList->FindElement<PlayerRow>([&](PlayerRow& one) { return one.PlayerUID() == player->uid; });
        if (!row)
            row = playerList->AddElement<PlayerRow>();
        row->button->Clicked.Set({this, &GUIScreen_HubVersus::OnPlayerClicked});
        row->Setup(player.get());
        SaveGameManager::AddFriend(player->onlinePlayerId, player->displayName);
    }
    m_isSomebodyLeaving = false;
    playerList->RemoveAllElements<PlayerRow>([&](PlayerRow& row) {
        if (!row.PlayerUID() || match.FindPlayerByUID(row.PlayerUID()))
            return false;
        // A player's place is free once his head is down, or needed by the next one.
        bool hasLeft = row.Leave() || match.Players().size() >= Blackboard::MAX_PLAYERS;
        m_isSomebodyLeaving |= !hasLeft;
        return hasLeft;
    });
    // A player who has lost his line keeps his place.
    bool isInviting = match.Players().size() < 2;
    inviteTransition->SetVisible(isInviting);
    gameCodeCornerTransition->SetVisible(!isInviting);
    auto rank = [](PlayerRow& row) {
        return std::tuple(row.PlayerUID() == 0, !row.IsLocalPlayer(), row.PlayerName(), row.PlayerUID());
    };
    auto sort = [&] {
        playerList->SortElements<PlayerRow>([&](PlayerRow& a, PlayerRow& b) {
            return rank(a) < rank(b) ? -1 : rank(b) < rank(a) ? 1 : 0;
        });
    };
    sort();
    while (playerList->ElementCount() > Blackboard::MAX_PLAYERS)
        playerList->RemoveElementAt(playerList->ElementCount() - 1);
    while (playerList->ElementCount() < Blackboard::MAX_PLAYERS)
        playerList->AddElement<PlayerRow>()->Setup(nullptr);
    playerList->UpdateElementPositions();
}

void GUIScreen_HubVersus::UpdateCountdown(ClientBlackboard& match, int countdown)
{
    if (countdown == m_lastCountdown)
        return;
    if (countdown < 0) {
        bool isOwnWish = match.CountdownCancelPlayerUID() == match.GetLocalPlayer().uid;
        (isOwnWish ? speechOnCancelCountdown : speechOnCountdownStopped)->Speak(BlackboardPlayer::INVALID_UID);
        speechOnBored->Speak(BlackboardPlayer::INVALID_UID);
        SoundManager::PlaySound(countdownCancelSound, SoundGroup::UI);
        countdownTransition->Hide();
    } else {
        if (m_lastCountdown < 0) {
            m_countdownShownTime = Time::RealSinceStart();
            speechOnStartCountdown->Speak(BlackboardPlayer::INVALID_UID);
            speechOnBored->CancelSpeak();
            speechOnCountdownStopped->CancelSpeak();
        }
        SoundManager::PlaySound(countdownBeepSound, SoundGroup::UI);
        countdownLabel->SetText(std::to_string(countdown));
        countdownTransition->Show();
        goButtonMessageTransition->Hide();
        GUIPiece::Hide<GUIPiece_Commentator>();
    }
    goButton->SetSelected(countdown >= 0);
    // During the countdown a press on this button stops it.
    goButtonLabel->SetTerm(countdown >= 0 ? "MP_STOP" : "MP_GO");
    m_lastCountdown = countdown;
}

void GUIScreen_HubVersus::UpdateServerLobby()
{
    if (m_start == Start::Done)
        return;
    ServerBlackboard& match = *NetServer::Instance()->GetServerBlackboard();
    if (match.ScreenState() == ScreenState::Countdown && IsAlone(match)) {
        match.SetCountdownCancelPlayer(BlackboardPlayer::INVALID_UID);
        match.SetScreenState(ScreenState::Lobby);
    }
    if (match.ScreenState() != ScreenState::Countdown) {
        // Somebody has called it off.
        if (std::exchange(m_start, Start::Waiting) == Start::CountingDown) {
            match.SetCountdown(0);
            match.SetScreenState(ScreenState::Lobby);
        }
        return;
    }
    if (std::exchange(m_start, Start::CountingDown) == Start::Waiting)
        m_countdownStartTime = Time::Now();
    int left = std::max(0, int(std::ceil(countdownDuration - float(Time::Now() - m_countdownStartTime))));
    match.SetCountdown(left);
    if (left == 0)
        BeginMatch(match);
}

void GUIScreen_HubVersus::BeginMatch(ServerBlackboard& match)
{
    Ref<Mission_Multiplayer> mission = FindMission(match.MissionName());
    if (!mission) {
        m_start = Start::Waiting;
        match.SetScreenState(ScreenState::Lobby);
        return;
    }
    m_start = Start::Done;
    match.PrepareForNewGame(mission->Name(), *mission);
    match.SetScreenState(ScreenState::Loading);
    match.SetAllPlayerStates(BlackboardPlayer::State::Loading);
    match.RemoveDisconnectedPlayers();
}

void GUIScreen_HubVersus::UpdateClientLobby()
{
    MissionManager& missions = *MissionManager::Instance();
    if (!IsTransitioning() && NetClient::Match().IsInGame() && !missions.IsLoadingMission()) {
        if (missions.StartMultiplayerMission(NetClient::Match().MissionName())) {
            Preferences::SetInt(MultiplayerGamesPlayedPrefsKey,
                                Preferences::GetInt(MultiplayerGamesPlayedPrefsKey) + 1);
            m_stateMachine.SetState(State::Playing);
        }
        return;
    }
    if (m_isSomebodyLeaving)
        UpdatePlayers(NetClient::Match());
    // The host may have come into another network meanwhile, or have none.
    ShowGameCode();
    std::string reason = FindReasonNotToGo();
    goButton->SetDisabled(!reason.empty());
    // The reason that the player was shown when he pressed go holds no longer.
    if (!m_shownReason.empty() && reason != m_shownReason) {
        m_shownReason = reason;
        ShowGoButtonMessage(reason.empty() && m_currentMission ? m_currentMission->Description() : reason);
    }
    m_pokeSpamTimer = std::max(0.0f, m_pokeSpamTimer - Time::Delta());
    if (m_pokeSpamTimer == 0)
        m_isPokeMuted = false;
}

void GUIScreen_HubVersus::ShowGoButtonMessage(const std::string& message)
{
    if (message.empty()) {
        goButtonMessageTransition->Hide();
        return;
    }
    if (goButtonMessageLabel->GetText() != message) {
        goButtonMessageTransition->SnapHide();
        goButtonMessageLabel->SetOverflow(Label::Overflow::ResizeFreely);
        goButtonMessageLabel->SetText(message);
        if (goButtonMessageLabel->PrintedSize().x > float(maxGoButtonMessageLabelWidth)) {
            goButtonMessageLabel->SetOverflow(Label::Overflow::ShrinkContent);
            goButtonMessageLabel->SetWidth(maxGoButtonMessageLabelWidth);
        }
    }
    goButtonMessageTransition->Show();
}

std::string GUIScreen_HubVersus::FindReasonNotToGo() const
{
    const ClientBlackboard& match = NetClient::Match();
    if (!Contains(NetClient::Instance()->UnlockedMissions(), match.MissionName())) {
        const Item* key = m_currentMission ? m_currentMission->requirements.item : nullptr;
        return Language::Translate(goButtonMessageMissionLockedText, Language::Translate(key ? key->displayName : ""));
    }
    if (IsAlone(match))
        return Language::Translate(goButtonMessageNeedPlayersText);
    for (const auto& player : match.Players())
        if (player->state != BlackboardPlayer::State::Ready &&
            player->connectionState != BlackboardPlayer::ConnectionState::Lost)
            return Language::Translate(goButtonMessagePlayersNotReadyText);
    return {};
}

void GUIScreen_HubVersus::OnGoButtonClicked(GUIButton& button)
{
    if (CurrentState() != State::Lobby)
        return;
    ClientBlackboard& match = NetClient::Match();
    if (match.ScreenState() == ScreenState::Countdown) {
        // Two have pressed at once, or one twice: both want to go.
        constexpr double SecondsToSee = 0.8;
        if (m_lastCountdown >= 0 && Time::RealSinceStart() - m_countdownShownTime >= SecondsToSee)
            match.CancelStartGame();
        else
            button.SetSelected(true);
        return;
    }
    // While the host still stands on the podium nothing begins, even without a reason to show.
    std::string reason = FindReasonNotToGo();
    bool canStart = reason.empty() && match.ScreenState() == ScreenState::Lobby;
    button.SetSelected(canStart);
    if (canStart)
        match.RequestStartGame();
    else if (!reason.empty())
        ShowGoButtonMessage(m_shownReason = reason);
}

void GUIScreen_HubVersus::OnPlayerClicked(GUIButton& button)
{
    if (CurrentState() != State::Lobby || m_start != Start::Waiting || m_isPokeMuted ||
        !NetClient::Instance()->IsConnected())
        return;
    auto* row = playerList->FindElement<PlayerRow>([&](PlayerRow& one) { return one.button.Get() == &button; });
    if (!row)
        return;
    const SpeechBag& bag = row->IsLocalPlayer() ? *speechOnPokeSelf : *speechOnPokePlayer;
    if (std::string line = bag.ServerGetSpeechLine(); !line.empty())
        NetClient::Match().SendSpeech(BlackboardPlayer::INVALID_UID, line, row->PlayerName());
    if (speechOnBored->IsSpeaking())
        speechOnBored->Speak(BlackboardPlayer::INVALID_UID);
    if (++m_pokeSpamTimer < pokeSpamLimit)
        return;
    m_isPokeMuted = true;
    if (spamMessageBag)
        spamMessageBag->Speak();
}

} // namespace vantrel
