#include "ui/front/FriendRows.h"

#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"
#include "save/online/OnlineRecords.h"
#include "ui/front/GUIPlayerName.h"

namespace vantrel {

FIELDS(GUIElement_HubAccountPlayerName, accountSprite, accountSpriteDisabledOpacity, playerName, disconnectedNameText,
       button)
FIELDS(GUIElement_HubFriendsPlayerAccount, sprite)
FIELDS(GUIElement_HubFriendsPlayer, selectToggleButton, normalSelectToggleButtonTheme, localSelectToggleButtonTheme,
       removeButton, iconSprite, playerNameLabel, normalPlayerNameColour, localPlayerNameColour, statsTransition,
       rankLabel, starCountLabel, goldMedalCountLabel, silverMedalCountLabel, bronzeMedalCountLabel, selectedTransition,
       accountsObject, accountList, accountsConnectedByLabel)
FIELDS(GUIElement_AccountLinkConflictAccount, nameLabel, iconSprite, strikeoutSprite)
FIELDS(GUILinkConflictPlayer, iconSprite, nameLabel, rankLabel, starCountLabel, coinCountLabel, button, accountList)

static void ShowFace(Sprite& sprite, const std::string& avatarName)
{
    ItemSet* avatars = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("avatar") : nullptr;
    const Item* avatar = avatars ? ItemManager::Instance()->GetItem("avatar", avatarName) : nullptr;
    if (avatar || (avatars && (avatar = avatars->DefaultItem())))
        sprite.SetSpriteName(avatar->iconName);
}

static std::string ShownName(const OnlinePlayer& player)
{
    return player.name.empty() ? SaveGameManager::DefaultPlayerName : GUIPlayerName::Shown(player.name);
}

void GUIElement_HubAccountPlayerName::Setup(OnlineAccount& account)
{
    m_account = &account;
    bool isKnown = IsAccountNameValid();
    accountSprite->SetSpriteName(account.iconName);
    accountSprite->SetAlpha(isKnown ? 1 : accountSpriteDisabledOpacity);
    if (isKnown)
        playerName->SetText(GUIPlayerName::Shown(account.AccountName()));
    else
        playerName->SetTerm(disconnectedNameText);
    button->SetDisabled(!isKnown);
}

bool GUIElement_HubAccountPlayerName::IsAccountNameValid() const { return m_account && m_account->IsAuthenticated(); }

void GUIElement_HubFriendsPlayerAccount::SetAccount(OnlineAccount* account)
{
    m_account = account;
    if (account)
        sprite->SetSpriteName(account->iconName);
}

void GUIElement_HubFriendsPlayer::Setup(const OnlinePlayer& player)
{
    m_player = std::make_shared<OnlinePlayer>(player);
    SetIsLocalPlayer(false);
    selectToggleButton->toggleMode = GUIButton::ToggleMode::Toggle;
    selectToggleButton->SetSelected(false);
    ShowFace(*iconSprite, player.avatar);
    statsTransition->SnapShow();
    selectedTransition->SnapHide();
    const std::pair<Label*, int> numbers[] = {
        {rankLabel, player.rank},
        {starCountLabel, player.stars},
        {goldMedalCountLabel, player.goldMedals},
        {silverMedalCountLabel, player.silverMedals},
        {bronzeMedalCountLabel, player.bronzeMedals},
    };
    for (auto [label, number] : numbers)
        label->SetText(Concat(number));
    playerNameLabel->SetText(ShownName(player));
    ListAccounts();
}

void GUIElement_HubFriendsPlayer::ListAccounts()
{
    accountList->ClearElements();
    for (const OnlinePlayer::AccountInfo& known : m_player->accounts) {
        auto isListed = [&](GUIElement_HubFriendsPlayerAccount& row) { return row.Account() == known.account; };
        if (!accountList->FindElement<GUIElement_HubFriendsPlayerAccount>(isListed))
            accountList->AddElement<GUIElement_HubFriendsPlayerAccount>()->SetAccount(known.account);
    }
    int count = accountList->ElementCount();
    accountsObject->SetActive(count > 0);
    removeButton->GetObject().SetActive(count == 0);
    accountList->UpdateElementPositions();
    accountsConnectedByLabel->GetTransform().SetPosition(accountList->GetTransform().Position() -
                                                         Vec3{accountList->spacing * float(count), 0, 0});
}

void GUIElement_HubFriendsPlayer::SetIsLocalPlayer(bool isLocal)
{
    selectToggleButton->SetTheme(isLocal ? localSelectToggleButtonTheme : normalSelectToggleButtonTheme);
    playerNameLabel->SetColor(isLocal ? localPlayerNameColour : normalPlayerNameColour);
}

void GUIElement_HubFriendsPlayer::SetIsSelected(bool isSelected)
{
    selectToggleButton->SetSelected(isSelected);
    selectedTransition->SetVisible(isSelected);
    statsTransition->SetVisible(!isSelected);
}

int GUIElement_HubFriendsPlayer::CompareTo(const GUIElement_HubFriendsPlayer& other) const
{
    return m_player->CompareTo(*other.m_player);
}

void GUIElement_AccountLinkConflictAccount::Setup(const std::string& accountName, const std::string& accountSpriteName,
                                                  bool strikeout)
{
    nameLabel->SetText(GUIPlayerName::Shown(accountName));
    iconSprite->SetSpriteName(accountSpriteName);
    strikeoutSprite->GetObject().SetActive(strikeout);
}

void GUILinkConflictPlayer::Setup(const OnlinePlayer& player, const OnlineAccount* strikeoutAccount)
{
    ShowFace(*iconSprite, player.avatar);
    nameLabel->SetText(ShownName(player));
    rankLabel->SetText(Concat(player.rank));
    starCountLabel->SetText(Concat(player.stars));
    coinCountLabel->SetText(Format("{0:N0}", player.coins));
    accountList->ClearElements();
    for (const OnlinePlayer::AccountInfo& known : player.accounts)
        if (known.account)
            accountList->AddElement<GUIElement_AccountLinkConflictAccount>()->Setup(known.name, known.account->iconName,
                                                                                    known.account == strikeoutAccount);
    accountList->UpdateElementPositions();
}

} // namespace vantrel
