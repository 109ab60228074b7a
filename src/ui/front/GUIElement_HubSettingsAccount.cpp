#include "ui/front/GUIElement_HubSettingsAccount.h"

#include "engine/content/Fields.h"
#include "save/online/OnlineAccount.h"
#include "ui/front/GUIPlayerName.h"

namespace vantrel {

FIELDS(GUIElement_HubSettingsAccount, iconSprite, toggleButton, statusLabel, connectedButtonTheme,
       disconnectedButtonTheme, connectedText, disconnectedText, playerNameLabel, pendingObject, featureButtonOffset,
       webPageButton, homeButton, achievementsButton, leaderboardsButton, saveGamesButton)

GUIElement_HubSettingsAccount::State GUIElement_HubSettingsAccount::StateOf(const OnlineAccount& account)
{
    return account.IsAuthenticated() ? State::Authenticated
           : account.IsProcessing()  ? State::Processing
           : account.HasError()      ? State::Error
                                     : State::Disconnected;
}

void GUIElement_HubSettingsAccount::OnCreated()
{
    ListenForLife(m_state.StateEntered, &GUIElement_HubSettingsAccount::OnStateEntered);
    // No button answers while the account signs in or out.
    auto lead = [this](GUIButton& button, void (OnlineAccount::*show)()) {
        ListenForLife(button.Clicked, [this, show](GUIButton&) {
            if (m_account && !m_account->IsProcessing())
                (m_account.Get()->*show)();
        });
    };
    lead(*webPageButton, &OnlineAccount::ShowWebPage);
    lead(*homeButton, &OnlineAccount::ShowAccountHome);
    lead(*achievementsButton, &OnlineAccount::ShowAchievements);
    lead(*leaderboardsButton, &OnlineAccount::ShowLeaderboards);
    if (saveGamesButton)
        lead(*saveGamesButton, &OnlineAccount::ShowSaveGames);
    ListenForLife(toggleButton->Clicked, [this](GUIButton&) { OnToggled(); });
    m_state.SetState(State::None, true);
}

void GUIElement_HubSettingsAccount::SetAccount(OnlineAccount* account)
{
    m_account = account;
    if (account)
        iconSprite->SetSpriteName(account->iconName);
}

void GUIElement_HubSettingsAccount::OnFrame()
{
    if (m_account)
        m_state.SetState(StateOf(*m_account));
}

void GUIElement_HubSettingsAccount::OnToggled()
{
    if (!m_account || m_account->IsProcessing())
        return;
    if (m_account->IsAuthenticated())
        m_account->Deauthenticate();
    else
        m_account->Authenticate();
    m_state.SetState(State::None);
}

void GUIElement_HubSettingsAccount::OnStateEntered(State state)
{
    bool isProcessing = state == State::Processing, isAuthenticated = state == State::Authenticated;
    if (state == State::None)
        statusLabel->SetText("");
    else
        statusLabel->SetTerm(isAuthenticated ? connectedText : disconnectedText);
    statusLabel->GetObject().SetActive(!isProcessing);
    toggleButton->SetTheme(isProcessing || isAuthenticated ? connectedButtonTheme : disconnectedButtonTheme);
    toggleButton->SetSelected(isProcessing);
    pendingObject->SetActive(isProcessing);
    playerNameLabel->GetObject().SetActive(isAuthenticated);
    if (isAuthenticated)
        playerNameLabel->SetText(GUIPlayerName::Shown(m_account->AccountName()));
    PlaceFeatureButtons(state);
}

void GUIElement_HubSettingsAccount::PlaceFeatureButtons(State state)
{
    const OnlineAccount* account = m_account;
    const std::pair<GUIButton*, bool> buttons[] = {
        {webPageButton, account && account->CanShowWebPage()},
        {homeButton, account && account->CanShowAccountHome()},
        {achievementsButton, account && account->CanShowAchievements()},
        {leaderboardsButton, account && account->CanShowLeaderboards()},
        {saveGamesButton, account && account->CanShowSaveGames()},
    };
    int x = 0;
    for (auto [button, isOffered] : buttons) {
        if (!button)
            continue;
        button->GetObject().SetActive(isOffered);
        if (!isOffered)
            continue;
        button->GetTransform().SetPosition({float(x), 0, 0});
        button->SetDisabled(button != webPageButton && state != State::Authenticated);
        x += featureButtonOffset;
    }
}

} // namespace vantrel
