#include "ui/front/GUIElement_TitleAccount.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/system/Preferences.h"
#include "save/online/OnlineAccount.h"
#include "scoring/RankManager.h"

namespace vantrel {

FIELDS(GUIElement_TitleAccount, expandButton, connectedExpandButtonTheme, disconnectedExpandButtonTheme, minRankToNag,
       alert, errorTransition, errorLabel, hideErrorButton, authFailedString, expandTransition, account)

void GUIElement_TitleAccount::OnCreated()
{
    ListenForLife(m_state.StateEntered, &GUIElement_TitleAccount::OnStateEntered);
    ListenForLife(hideErrorButton->Clicked, [this](GUIButton&) {
        if (m_account && !errorTransition->IsTransitioning())
            m_account->ClearError();
    });
}

void GUIElement_TitleAccount::OnEnabled()
{
    expandButton->SetSelected(false);
    m_wasExpanded = false;
    if (m_account)
        m_state.SetState(State::None, true);
}

void GUIElement_TitleAccount::SetAccount(OnlineAccount* newAccount)
{
    m_account = newAccount;
    account->SetAccount(newAccount);
    m_state.SetState(State::None, true);
}

std::string GUIElement_TitleAccount::ClickedKey() const { return "has_clicked_" + m_account->Name(); }

void GUIElement_TitleAccount::OnFrame()
{
    if (!m_account)
        return;
    CheckExpansion(false);
    m_state.SetState(GUIElement_HubSettingsAccount::StateOf(*m_account));
}

void GUIElement_TitleAccount::OnStateEntered(State state)
{
    expandButton->SetTheme(state == State::Authenticated ? connectedExpandButtonTheme : disconnectedExpandButtonTheme);
    if (!m_account)
        return;
    if (m_account->HasError())
        GUIUtils::SetTerm(*errorLabel, authFailedString, m_account->LastError());
    CheckExpansion(true);
}

void GUIElement_TitleAccount::CheckExpansion(bool force)
{
    bool isExpanded = expandButton->IsSelected(), isError = m_state.State() == State::Error;
    if (isExpanded == m_wasExpanded && !force)
        return;
    expandTransition->SetVisible(isExpanded && !isError);
    errorTransition->SetVisible(isExpanded && isError);
    bool wasExpanded = std::exchange(m_wasExpanded, isExpanded);
    if (isExpanded) {
        Preferences::SetInt(ClickedKey(), 1);
        SetAlert(false);
        return;
    }
    // A player who folds it up has read what went wrong.
    if (wasExpanded)
        m_account->ClearError();
    SetAlert(isError || (RankManager::Rank() >= minRankToNag && !m_account->IsAuthenticated() &&
                         Preferences::GetInt(ClickedKey()) == 0));
}

void GUIElement_TitleAccount::SetAlert(bool isOn)
{
    if (isOn == alert->IsPlaying())
        return;
    alert->Play();
    alert->Sample();
    if (!isOn)
        alert->Stop();
}

} // namespace vantrel
