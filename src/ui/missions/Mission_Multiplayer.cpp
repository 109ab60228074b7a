#include "ui/missions/Mission_Multiplayer.h"

#include "core/AnalyticsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "missions/MissionManager.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "net/ServerBlackboard.h"
#include "net/SpeechBag.h"
#include "net/powerups/GUIPiece_GameNetPowerupLabels.h"
#include "net/powerups/PowerupManager.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/net/GUIPiece_GameNetChallenge.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/net/GUIPiece_GamePowerup.h"
#include "ui/net/GUIScreen_GameNetDisconnected.h"
#include "ui/net/GUIScreen_GameNetPodium.h"
#include "ui/net/GUIScreen_GameNetReconnect.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GameRestart.h"
#include "ui/run/HUDPieces.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission_Multiplayer, typeDisplayName, startingPoints, maxPoints, speechOnPause, showWinnerDuration)

using ScreenState = BlackboardScreenState;

static const char* IsHost() { return NetServer::Instance()->IsHosting() ? "True" : "False"; }

static void SetPointsVisible(bool isVisible)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNetPoints>(); piece && !isVisible)
        piece->HideNames();
    GUIPiece::SetVisible<GUIPiece_GameNetPoints>(isVisible);
}

static void SetPowerupsVisible(bool isVisible)
{
    if (auto* slot = GUIPiece::Get<GUIPiece_GamePowerup>())
        slot->Reset();
    if (auto* labels = GUIPiece::Get<GUIPiece_GameNetPowerupLabels>())
        labels->Reset();
    GUIPiece::SetVisible<GUIPiece_GamePowerup>(isVisible);
    GUIPiece::SetVisible<GUIPiece_GameNetPowerupLabels>(isVisible);
}

void Mission_Multiplayer::ShowOverGame(GUIScreen* screen, bool force)
{
    auto* game = GUIScreen::Get<GUIScreen_Game>();
    // While time stands still the game's camera doesn't find the hero by itself: it would still be where his last ride
    // has ended, or high above him after the podium.
    if (!MainCamera::Instance()->IsDirectedBy(*game))
        game->SnapNextCameraUpdate();
    GUIScreenManager::SetScreens({screen, game}, force);
}

bool Mission_Multiplayer::EnablePowerups() const
{
    return NetClient::Instance() && NetClient::Instance()->GetClientBlackboard()->EnablePowerups();
}

void Mission_Multiplayer::OnStartMission()
{
    NetClient& client = *NetClient::Instance();
    AnalyticsManager::SendEvent("multiplayer_started", "id", MissionId(), "is_host", IsHost(), "player_count",
                                int(NetClient::Match().Players().size()), "comm_type", client.CommType());
    Listen(client.Disconnected, &Mission_Multiplayer::OnClientDisconnected);
    Listen(client.BlackboardUpdated, &Mission_Multiplayer::OnClientBlackboardUpdated);
    if (auto* podium = GUIScreen::Get<GUIScreen_GameNetPodium>())
        Listen(podium->FinishedShowingPodium, &Mission_Multiplayer::Finish);
    if (PowerupManager* powerups = PowerupManager::Instance())
        Listen(powerups->ClientPowerupUsed, &Mission_Multiplayer::OnClientPowerupUsed);
    SetPowerupsVisible(true);
    // In the place of score and distance a match shows its players.
    if (auto* score = GUIPiece::Get<GUIPiece_GameScore>())
        Listen(score->Showing, &Mission_Multiplayer::HideScore);
    if (auto* distance = GUIPiece::Get<GUIPiece_GameDistance>())
        Listen(distance->Showing, &Mission_Multiplayer::HideScore);
    NetClient::Match().SetPlayerState(BlackboardPlayer::State::InGame);
    m_hasInvokedSpawnPlayer = false;
    m_isLocalLoadComplete = false;
    m_timeUntilPodium = showWinnerDuration;
    // The line may have been lost while the world was loading, when nobody listened.
    m_isDisconnected = !client.IsConnected();
    m_disconnectReason = m_isDisconnected ? client.LastDisconnectReason() : NetDisconnectReason::UserInitiated;
}

void Mission_Multiplayer::HideScore()
{
    for (GUIPiece* piece :
         std::initializer_list<GUIPiece*>{GUIPiece::Get<GUIPiece_GameScore>(), GUIPiece::Get<GUIPiece_GameDistance>()})
        if (piece)
            piece->SnapHide();
}

void Mission_Multiplayer::OnGameLoaded()
{
    m_synchroniseScreen = true;
    m_isLocalLoadComplete = true;
    NetClient::Match().SetPlayerState(BlackboardPlayer::State::Loaded);
    SetPointsVisible(true);
}

bool Mission_Multiplayer::HasGameBegun() const
{
    return m_isLocalLoadComplete && NetClient::Match().ScreenState() != ScreenState::Loading;
}

void Mission_Multiplayer::OnUpdateMission()
{
    if (NetServer::Instance()->IsHosting())
        OnUpdateServer();
    if (GUIScreenManager::IsBlocked())
        return;
    // All begin to ride together.
    if (HasGameBegun()) {
        if (!std::exchange(m_hasInvokedSpawnPlayer, true))
            InvokeSpawnPlayer();
        if (m_synchroniseScreen)
            m_synchroniseScreen = !SynchroniseScreen(NetClient::Match());
    }
    if (m_isDisconnected && !GUIScreenManager::IsBlocked())
        Abort();
}

void Mission_Multiplayer::OnUpdateServer()
{
    ServerBlackboard& match = *NetServer::Instance()->GetServerBlackboard();
    // With all players gone nobody is left who could end the pause.
    if (match.IsPaused() && match.IsDeserted())
        match.SetIsPaused(false, BlackboardPlayer::INVALID_UID, NetPauseReason::None);
    switch (match.ScreenState()) {
    case ScreenState::Loading:
        if (match.IsLoadingComplete() || match.GetElapsedMissionTime() >= MAX_LOADING_WAIT_TIME)
            match.SetScreenState(ScreenState::Game);
        break;
    case ScreenState::Game:
        if (match.IsPaused())
            match.SetScreenState(ScreenState::Pause);
        break;
    case ScreenState::Pause:
        if (!match.IsPaused())
            match.SetScreenState(ScreenState::Game);
        break;
    default: break;
    }
}

bool Mission_Multiplayer::UpdateTimeUntilPodium(ServerBlackboard& match)
{
    if (!match.IsAnyPlayerWinner()) {
        if (!match.AreAllPlayersDead() && !match.IsDeserted())
            return false;
        match.DecideByPoints();
    }
    m_timeUntilPodium = std::max(m_timeUntilPodium - Time::Delta(), 0.0f);
    if (m_timeUntilPodium > 0)
        return true;
    match.CalculateGamePlacements();
    match.SetAllPlayerStates(BlackboardPlayer::State::NotReady);
    match.SetScreenState(ScreenState::Podium);
    return true;
}

bool Mission_Multiplayer::SynchroniseScreen(ClientBlackboard& match)
{
    switch (match.ScreenState()) {
    case ScreenState::Podium:
        if (GUIScreen::IsOpen<GUIScreen_HubVersus>())
            return false;
        if (!GUIScreen::IsOpen<GUIScreen_GameNetPodium>()) {
            ShowOverGame(GUIScreen::Get<GUIScreen_GameNetPodium>());
            SetPointsVisible(false);
            GUIPiece::Hide<GUIPiece_GameNetChallenge>();
            GUIPiece::Hide<GUIPiece_GamePowerup>();
            // Powerups may have turned the picture upside down, and nobody stands on a podium like that.
            if (PowerupManager* powerups = PowerupManager::Instance())
                powerups->EndPowerups();
        }
        return true;
    case ScreenState::Pause:
        // A player who comes into a match that is paused waits, too, once his world is there.
        if (GUIScreen::IsOpen<GUIScreen_GameLoad>()) {
            GUIScreenManager::SetScreen<GUIScreen_Game>();
            return false;
        }
        // The pause also covers a dare that came up as somebody paused, or nobody could end it.
        if (!GUIScreen::IsOpen<GUIScreen_GamePause>())
            ShowOverGame(GUIScreen::Get<GUIScreen_GamePause>());
        return true;
    case ScreenState::Game:
        if (!GUIScreen::IsOpen<GUIScreen_Game>())
            GUIScreenManager::SetScreen<GUIScreen_Game>();
        return true;
    case ScreenState::Lobby:
    case ScreenState::Countdown:
        // The others have left the podium while this device heard nothing of them: it goes to the lobby without one.
        if (!m_isDisconnected && !GUIScreen::IsOpen<GUIScreen_GameNetPodium>())
            Finish();
        return true;
    default: return true;
    }
}

void Mission_Multiplayer::OnClientPowerupUsed(int targetPlayerUID, Powerup& powerup)
{
    const auto* slot = GUIPiece::Get<GUIPiece_GamePowerup>();
    const auto* points = GUIPiece::Get<GUIPiece_GameNetPoints>();
    if (auto* victim = slot && points ? points->FindPlayer(targetPlayerUID) : nullptr)
        victim->ReceivePowerup(powerup, *slot->powerupIcon);
}

void Mission_Multiplayer::OnGameScreenOpening(GUIScreen& screen)
{
    Super::OnGameScreenOpening(screen);
    SetPointsVisible(true);
    GUIPiece::Show<GUIPiece_GamePowerup>();
}

void Mission_Multiplayer::OnPauseScreenOpening(GUIScreen& screen)
{
    Super::OnPauseScreenOpening(screen);
    GUIPiece::Hide<GUIPiece_GamePowerup>();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNetPoints>())
        piece->ShowNames();
}

void Mission_Multiplayer::OnPauseScreenClosing(GUIScreen& screen)
{
    Super::OnPauseScreenClosing(screen);
    GUIPiece::Show<GUIPiece_GamePowerup>();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNetPoints>())
        piece->HideNames();
}

void Mission_Multiplayer::OnTrickShotScreenOpening(GUIScreen& screen)
{
    Super::OnTrickShotScreenOpening(screen);
    GUIPiece::Hide<GUIPiece_GamePauseToggle>();
}

void Mission_Multiplayer::OnTrickShotScreenClosing(GUIScreen& screen)
{
    Super::OnTrickShotScreenClosing(screen);
    GUIPiece::Show<GUIPiece_GamePauseToggle>();
}

void Mission_Multiplayer::OnPauseMission()
{
    if (speechOnPause)
        speechOnPause->Speak(BlackboardPlayer::INVALID_UID);
    NetClient::Match().SetIsPaused(true, NetPauseReason::UserInput);
    if (GUIScreen::IsOpen<GUIScreen_Game>())
        ShowOverGame(GUIScreen::Get<GUIScreen_GamePause>());
}

void Mission_Multiplayer::OnResumeMission() { NetClient::Match().SetIsPaused(false, NetPauseReason::UserInput); }

void Mission_Multiplayer::OnPlayerKilled()
{
    NetClient::Match().SetPlayerDead();
    GUIPiece::Hide<GUIPiece_GamePowerup>();
}

void Mission_Multiplayer::OnClientDisconnected(NetDisconnectReason reason)
{
    // When the whole game closes the client has gone already.
    if (!NetClient::Instance())
        return;
    AnalyticsManager::SendEvent("multiplayer_disconnect", "reason", reason, "is_host", IsHost(), "comm_type",
                                NetClient::Instance()->CommType());
    m_disconnectReason = reason;
    m_isDisconnected = true;
}

void Mission_Multiplayer::OnStopMission(StopMissionResult result)
{
    SetPointsVisible(false);
    GUIPiece::Hide<GUIPiece_GameNetChallenge>();
    SetPowerupsVisible(false);
    if (PowerupManager* powerups = PowerupManager::Instance())
        Unlisten(powerups->ClientPowerupUsed, &Mission_Multiplayer::OnClientPowerupUsed);
    NetClient* client = NetClient::Instance();
    if (!client)
        return;
    Unlisten(client->Disconnected, &Mission_Multiplayer::OnClientDisconnected);
    Unlisten(client->BlackboardUpdated, &Mission_Multiplayer::OnClientBlackboardUpdated);
    if (auto* podium = GUIScreen::Get<GUIScreen_GameNetPodium>())
        Unlisten(podium->FinishedShowingPodium, &Mission_Multiplayer::Finish);
    if (result == StopMissionResult::Abort && m_disconnectReason != NetDisconnectReason::ConnectionLost) {
        client->Disconnect();
        NetServer::Instance()->Shutdown();
    }
    if (result != StopMissionResult::Destroy)
        ShowEnd();
}

void Mission_Multiplayer::ShowEnd()
{
    if (NetClient::Instance()->IsConnected() || m_disconnectReason == NetDisconnectReason::UserInitiated)
        return ShowOverGame(GUIScreen::Get<GUIScreen_GameRestart>(), true);
    if (m_disconnectReason == NetDisconnectReason::ConnectionLost)
        return ShowOverGame(GUIScreen::Get<GUIScreen_GameNetReconnect>(), true);
    std::string title, content;
    NetManager::GetNetPopupStrings(m_disconnectReason, title, content);
    auto* notice = GUIScreen::Get<GUIScreen_GameNetDisconnected>();
    notice->Setup(title, content, "", GUIScreen::Get<GUIScreen_GameRestart>());
    ShowOverGame(notice, true);
}

// Leads the player back to the match, where it goes on or waits in its lobby; without one, to the title.
void Mission_Multiplayer::OnReadyToRestart()
{
    bool isConnected = NetClient::Instance()->IsConnected();
    MissionManager& missions = *MissionManager::Instance();
    PrepareToRestartMission();
    if (isConnected && NetClient::Match().IsInGame()) {
        Location::Instance()->Reload();
        if (missions.StartMultiplayerMission(NetClient::Match().MissionName()))
            return;
    }
    auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>();
    if (isConnected)
        NetClient::Match().SetPlayerState(BlackboardPlayer::State::NotReady);
    if (isConnected && GUIScreen_HubScreenTransition::SnapTo(lobby, "versus")) {
        MissionManager::LoadBehindLobby();
        ScreenTransitionManager::FadeIn();
    } else {
        // This leads to the title, which uncovers itself once its world is there.
        MissionManager::Load();
    }
}

} // namespace vantrel
