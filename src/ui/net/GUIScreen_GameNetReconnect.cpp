#include "ui/net/GUIScreen_GameNetReconnect.h"

#include "engine/content/Fields.h"
#include "engine/tween/Tween.h"
#include "net/NetClient.h"
#include "net/NetServer.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIScreen_GameRestart.h"

namespace vantrel {

FIELDS(GUIScreen_GameNetReconnect, buttonTransitions, retryButton, cancelButton, connectingTransition,
       successTransition, errorPivot, errorShakeAmount, errorShakeDuration, errorSound)

void GUIScreen_GameNetReconnect::OnCreated()
{
    Super::OnCreated();
    ListenForLife(retryButton->Clicked, [this](GUIButton&) { OnRetry(); });
    ListenForLife(cancelButton->Clicked, [this](GUIButton&) { OnCancel(); });
}

void GUIScreen_GameNetReconnect::OnOpening()
{
    Super::OnOpening();
    retryButton->SetDisabled(true);
    m_hands.Begin();
    NetClient& client = *NetClient::Instance();
    Listen(client.Connecting, &GUIScreen_GameNetReconnect::OnConnecting);
    Listen(client.Ready, &GUIScreen_GameNetReconnect::OnReady);
    Listen(client.Disconnected, &GUIScreen_GameNetReconnect::OnDisconnected);
}

void GUIScreen_GameNetReconnect::OnOpened()
{
    Super::OnOpened();
    m_timeStop.Hold();
}

void GUIScreen_GameNetReconnect::OnClosing()
{
    Super::OnClosing();
    NetClient& client = *NetClient::Instance();
    Unlisten(client.Connecting, &GUIScreen_GameNetReconnect::OnConnecting);
    Unlisten(client.Ready, &GUIScreen_GameNetReconnect::OnReady);
    Unlisten(client.Disconnected, &GUIScreen_GameNetReconnect::OnDisconnected);
}

void GUIScreen_GameNetReconnect::OnClosed()
{
    Super::OnClosed();
    m_timeStop.Release();
}

// The player can't retry until the lost connection has been cleared away.
void GUIScreen_GameNetReconnect::OnUpdate()
{
    retryButton->SetDisabled(!NetClient::Instance()->IsReadyToConnect());
    m_hands.PressByJumpKey();
}

void GUIScreen_GameNetReconnect::OnRetry()
{
    retryButton->SetDisabled(true);
    if (!NetClient::Instance()->Reconnect())
        ShowError();
}

void GUIScreen_GameNetReconnect::OnCancel()
{
    NetClient::Instance()->Disconnect();
    NetServer::Instance()->Shutdown();
    GUIScreenManager::SetScreen<GUIScreen_GameRestart>();
}

void GUIScreen_GameNetReconnect::OnConnecting(const std::string&, NetCommType)
{
    GUITransitionUtils::HideAll(buttonTransitions);
    connectingTransition->Show();
    successTransition->Hide();
}

void GUIScreen_GameNetReconnect::OnReady()
{
    GUITransitionUtils::HideAll(buttonTransitions);
    connectingTransition->Hide();
    successTransition->Show();
    GUIScreenManager::SetScreen<GUIScreen_GameRestart>();
}

void GUIScreen_GameNetReconnect::OnDisconnected(NetDisconnectReason) { ShowError(); }

void GUIScreen_GameNetReconnect::ShowError()
{
    GUITransitionUtils::ShowAll(buttonTransitions);
    connectingTransition->Hide();
    successTransition->Hide();
    Tween::KillAll(*errorPivot);
    errorPivot->SetRotation(Quat());
    Tween::Rotation(*errorPivot, {0, 0, errorShakeAmount}, errorShakeDuration).SetEase(Ease::Punch);
    SoundManager::PlaySound(errorSound, SoundGroup::UI);
}

} // namespace vantrel
