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
    // While nobody is signed in.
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
    // Only for friends who are known through no account.
    Needed<GUIButton> removeButton;
    Needed<Sprite> iconSprite;
    Needed<Label> playerNameLabel;
    Color normalPlayerNameColour;
    Color localPlayerNameColour{1, 1, 0};
    // Gives way to selectedTransition, with what can be done, while the row is selected.
    Needed<GUITransition> statsTransition;
    Needed<Label> rankLabel, starCountLabel, goldMedalCountLabel, silverMedalCountLabel, bronzeMedalCountLabel;
    Needed<GUITransition> selectedTransition;
    Needed<Object> accountsObject;
    Needed<GUIElementList> accountList;
    Needed<Label> accountsConnectedByLabel;

    void Setup(const OnlinePlayer& player);
    const OnlinePlayer& Player() const { return *m_player; }
    // Marks the row of the player who looks at the list.
    void SetIsLocalPlayer(bool isLocal);
    bool IsSelected() const { return selectedTransition->IsShowing(); }
    void SetIsSelected(bool isSelected);
    // Below 0 when this one comes first.
    int CompareTo(const GUIElement_HubFriendsPlayer& other) const;

private:
    void ListAccounts();

    std::shared_ptr<const OnlinePlayer> m_player;
};

// An account on the card of a player, struck out when he would lose it.
class GUIElement_AccountLinkConflictAccount : public GUIElement_Base {
    COMPONENT(GUIElement_AccountLinkConflictAccount, GUIElement_Base)
public:
    Needed<Label> nameLabel;
    Needed<Sprite> iconSprite;
    Needed<Sprite> strikeoutSprite;

    void Setup(const std::string& accountName, const std::string& accountSpriteName, bool strikeout);
};

// One of two players of whom only one can keep an account.
class GUILinkConflictPlayer : public Component {
    COMPONENT(GUILinkConflictPlayer, Component)
public:
    Needed<Sprite> iconSprite;
    Needed<Label> nameLabel, rankLabel, starCountLabel, coinCountLabel;
    Needed<GUIButton> button;
    Needed<GUIElementList> accountList;

    void Setup(const OnlinePlayer& player, const OnlineAccount* strikeoutAccount);
};

} // namespace vantrel
