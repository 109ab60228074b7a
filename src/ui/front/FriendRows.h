// Other players in lists: friends with what they have won, and the two of whom only one can keep an account.
#pragma once

#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class OnlineAccount;
struct OnlinePlayer;

// An account and who is signed in with it.
class GUIElement_HubAccountPlayerName : public GUIElement_Base {
    COMPONENT(GUIElement_HubAccountPlayerName, GUIElement_Base)
public:
    Needed<Sprite> accountSprite;
    // While nobody is.
    float accountSpriteDisabledOpacity = 0.4f;
    Needed<Label> playerName;
    std::string disconnectedNameText = "NOT_CONNECTED";
    Needed<GUIButton> button;

    void Setup(OnlineAccount& account);
    OnlineAccount* Account() const { return m_account; }
    bool IsAccountNameValid() const;

private:
    Ref<OnlineAccount> m_account;
};

// An account through which a friend is known.
class GUIElement_HubFriendsPlayerAccount : public GUIElement_Base {
    COMPONENT(GUIElement_HubFriendsPlayerAccount, GUIElement_Base)
public:
    Needed<Sprite> sprite;

    void SetAccount(OnlineAccount* account);
    OnlineAccount* Account() const { return m_account; }

private:
    Ref<OnlineAccount> m_account;
};

class GUIElement_HubFriendsPlayer : public GUIElement_Base {
    COMPONENT(GUIElement_HubFriendsPlayer, GUIElement_Base)
public:
    Needed<GUIButton> selectToggleButton;
    Needed<GUIButtonTheme> normalSelectToggleButtonTheme;
    Needed<GUIButtonTheme> localSelectToggleButtonTheme;
    // Only for those who are known through no account.
    Needed<GUIButton> removeButton;
    Needed<Sprite> iconSprite;
    Needed<Label> playerNameLabel;
    Color normalPlayerNameColour;
    Color localPlayerNameColour{1, 1, 0};
    // Gives way to what can be done once he is selected.
    Needed<GUITransition> statsTransition;
    Needed<Label> rankLabel, starCountLabel, goldMedalCountLabel, silverMedalCountLabel, bronzeMedalCountLabel;
    Needed<GUITransition> selectedTransition;
    Needed<Object> accountsObject;
    Needed<GUIElementList> accountList;
    Needed<Label> accountsConnectedByLabel;

    void Setup(const OnlinePlayer& player);
    const OnlinePlayer& Player() const { return *m_player; }
    // The one who looks at the list.
    void SetIsLocalPlayer(bool isLocal);
    bool IsSelected() const { return selectedTransition->IsShowing(); }
    void SetIsSelected(bool isSelected);
    // Below 0 when this one comes first.
    int CompareTo(const GUIElement_HubFriendsPlayer& other) const;

private:
    void ListAccounts();

    std::shared_ptr<const OnlinePlayer> m_player;
};

} // namespace vantrel
