// An account in a line: whose it is, the way in and out, and what it offers.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class OnlineAccount;

class GUIElement_HubSettingsAccount : public GUIElement_Base {
    COMPONENT(GUIElement_HubSettingsAccount, GUIElement_Base)
public:
    // None: the next frame shows the account's state anew.
    enum class State { None, Disconnected, Processing, Authenticated, Error };

    Needed<Sprite> iconSprite;
    Needed<GUIButton> toggleButton;
    Needed<Label> statusLabel;
    Needed<GUIButtonTheme> connectedButtonTheme;
    Needed<GUIButtonTheme> disconnectedButtonTheme;
    std::string connectedText = "ACCOUNT_STATUS_CONNECTED";
    std::string disconnectedText = "ACCOUNT_STATUS_CONNECT";
    Needed<Label> playerNameLabel;
    // Seen while it signs in or out.
    Needed<Object> pendingObject;
    // From one button to the next. Buttons for what the account doesn't offer are away.
    int featureButtonOffset = -180;
    Needed<GUIButton> webPageButton, homeButton, achievementsButton, leaderboardsButton;
    Ref<GUIButton> saveGamesButton;

    void SetAccount(OnlineAccount* account);
    OnlineAccount* Account() const { return m_account; }
    void OnShowing() { m_state.SetState(State::None); }

    static State StateOf(const OnlineAccount& account);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void OnStateEntered(State state);
    void PlaceFeatureButtons(State state);
    void OnToggled();

    Ref<OnlineAccount> m_account;
    SimpleStateMachine<State> m_state;
};

} // namespace vantrel
