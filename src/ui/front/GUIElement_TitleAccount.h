// An account as a badge that unfolds. It beats when something went wrong, and for a player who has never opened it.
#pragma once

#include "ui/front/GUIElement_HubSettingsAccount.h"

namespace engine {
class ClipPlayer;
}

namespace vantrel {

class GUIElement_TitleAccount : public GUIElement_Base {
    COMPONENT(GUIElement_TitleAccount, GUIElement_Base)
public:
    using State = GUIElement_HubSettingsAccount::State;

    // A toggle.
    Needed<GUIButton> expandButton;
    Needed<GUIButtonTheme> connectedExpandButtonTheme;
    Needed<GUIButtonTheme> disconnectedExpandButtonTheme;
    int minRankToNag = 3;
    Needed<ClipPlayer> alert;
    Needed<GUITransition> errorTransition;
    Needed<Label> errorLabel;
    Needed<GUIButton> hideErrorButton;
    // A term with a place for the reason.
    std::string authFailedString = "ACCOUNT_AUTH_FAILED_REASON";
    Needed<GUITransition> expandTransition;
    // What it shows when it is unfolded.
    Needed<GUIElement_HubSettingsAccount> account;

    void SetAccount(OnlineAccount* newAccount);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    std::string ClickedKey() const;
    void OnStateEntered(State state);
    void CheckExpansion(bool force);
    void SetAlert(bool isOn);

    Ref<OnlineAccount> m_account;
    SimpleStateMachine<State> m_state;
    bool m_wasExpanded = false;
};

} // namespace vantrel
