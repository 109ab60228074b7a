// The player's line to the host is cut. His ride stands still until he is back in the match, or gives it up.
#pragma once

#include "core/TimeScaleManager.h"
#include "net/NetTypes.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIScreen.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class GUIScreen_GameNetReconnect : public GUIScreen {
    COMPONENT(GUIScreen_GameNetReconnect, GUIScreen)
public:
    GUITransitions buttonTransitions;
    Needed<GUIButton> retryButton, cancelButton;
    Needed<GUITransition> connectingTransition, successTransition;
    // Shakes by this many degrees when an attempt has failed.
    Needed<Transform> errorPivot;
    float errorShakeAmount = 20;
    float errorShakeDuration = 0.5f;
    Ref<Sound> errorSound;

    bool OnBack() override { return false; }
    bool HeedsKeys() const override { return m_hands.HaveRested(); }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnOpened() override;
    void OnClosing() override;
    void OnClosed() override;
    void OnUpdate() override;

private:
    void OnRetry();
    void OnCancel();
    void OnConnecting(const std::string& address, NetCommType commType);
    void OnReady();
    void OnDisconnected(NetDisconnectReason reason);
    void ShowError();
    HandsAtRest m_hands;
    TimeStop m_timeStop{"net_reconnect"};
};

} // namespace vantrel
