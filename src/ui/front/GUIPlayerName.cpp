#include "ui/front/GUIPlayerName.h"

#include "core/DataUtils.h"
#include "core/GUIUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineAccount.h"

namespace vantrel {

FIELDS(GUIElement_RecentPlayer, iconSprite, nameLabel, button, defaultIconName, customIconName, customNameTerm)
FIELDS(GUIElement_HubPlayerAvatar, button, sprite, disabledSpriteColour)
FIELDS(GUIPlayerName, online, overlay, overlayButton, avatarSprite, avatarEditButton, avatarEditTransition, avatarGrid,
       avatarPrefab, nameInput, nameEditButton, recentNamesTransition, recentNamesBackground, recentNamesBaseHeight,
       recentNamesList, recentNamesMaxCount)

void GUIElement_RecentPlayer::Setup(const std::string& iconName, const std::string& playerName)
{
    iconSprite->SetSpriteName(iconName.empty() ? defaultIconName : iconName);
    nameLabel->SetText(playerName);
}

void GUIElement_RecentPlayer::SetupCustom()
{
    iconSprite->SetSpriteName(customIconName);
    nameLabel->SetTerm(customNameTerm);
}

void GUIElement_HubPlayerAvatar::Setup(Item& avatar)
{
    m_avatar = &avatar;
    sprite->SetSpriteName(avatar.iconName);
    sprite->SetColor(avatar.Unlocked() ? Color() : disabledSpriteColour);
    button->SetDisabled(!avatar.Unlocked());
}

Item* GUIElement_HubPlayerAvatar::Avatar() const { return m_avatar; }

std::string GUIPlayerName::GetCurrentPlayerName() { return Shown(SaveGameManager::LocalPlayerName()); }
Item* GUIPlayerName::GetCurrentPlayerAvatar() { return ItemManager::LocalPlayerAvatar(); }

void GUIPlayerName::OnCreated()
{
    ListenForLife(overlayButton->Clicked, [this](GUIButton&) { StopEditing(); });
    ListenForLife(avatarEditButton->Clicked, &GUIPlayerName::OnAvatarEditClicked);
    ListenForLife(nameEditButton->Clicked, &GUIPlayerName::OnNameEditClicked);
    ListenForLife(nameInput->Focused, &GUIPlayerName::OnNameInputSelected);
    ListenForLife(nameInput->Blurred, &GUIPlayerName::OnNameInputDeselected);
    ListenForLife(nameInput->Changed, &GUIPlayerName::OnNameInputModified);
}

void GUIPlayerName::OnEnabled()
{
    if (SaveGameManager::IsLoaded())
        nameInput->SetText(GetCurrentPlayerName());
    if (const Item* avatar = SaveGameManager::IsLoaded() ? GetCurrentPlayerAvatar() : nullptr)
        avatarSprite->SetSpriteName(avatar->iconName);
    overlay->SnapHide();
}

void GUIPlayerName::Start(Editing what)
{
    m_editing = what;
    overlay->Show();
    EditStarted.Raise();
}

void GUIPlayerName::Stop(GUIButton& editButton, GUITransition& window)
{
    window.Hide();
    editButton.SetSelected(false);
    overlay->Hide();
    // A player who has pressed something else meanwhile has chosen that.
    Object* selected = Interface::Selected();
    if (!selected || selected->GetComponentInParents<GUITransition>(true) == &window)
        Interface::Select(&editButton.GetObject());
    EditStopped.Raise();
}

void GUIPlayerName::StopEditing()
{
    StopEditingName();
    StopEditingAvatar();
}

void GUIPlayerName::StartEditingName()
{
    if (m_editing == Editing::Name)
        return;
    StopEditingAvatar();
    bool isByButton = nameEditButton->IsSelected();
    nameEditButton->SetSelected(true);
    m_nameInputIsModified = false;
    Start(Editing::Name);
    if (isByButton)
        FillRecentNames();
    if (recentNamesList->ElementCount() <= 1)
        return WriteNewName();
    recentNamesList->UpdateElementPositions();
    recentNamesBackground->SetHeight(recentNamesBaseHeight +
                                     int(std::fabs(recentNamesList->AccumulatedSizeOffset().y)));
    recentNamesTransition->Show();
    Interface::Select(&recentNamesList->GetElementAt<GUIElement_RecentPlayer>(0)->button->GetObject());
}

void GUIPlayerName::FillRecentNames()
{
    recentNamesList->ClearElements();
    auto* first = recentNamesList->AddElement<GUIElement_RecentPlayer>();
    first->SetupCustom();
    first->button->Clicked.Set({this, &GUIPlayerName::OnRecentPlayerClicked});
    if (!online) {
        for (const std::string& name : SaveGameManager::RecentPlayerNames())
            if (Shown(name) != GetCurrentPlayerName())
                AddRecentPlayer("", Shown(name));
    } else if (Ref<OnlineAccount> account = OnlineAccount::Instance(); account && account->IsAuthenticated()) {
        AddRecentPlayer(account->iconName, Shown(account->AccountName()));
    }
}

void GUIPlayerName::AddRecentPlayer(const std::string& iconName, const std::string& playerName)
{
    if (recentNamesList->ElementCount() >= recentNamesMaxCount)
        return;
    auto* row = recentNamesList->AddElement<GUIElement_RecentPlayer>();
    row->Setup(iconName, playerName);
    row->button->Clicked.Set({this, &GUIPlayerName::OnRecentPlayerClicked});
}

void GUIPlayerName::WriteNewName()
{
    recentNamesTransition->Hide();
    nameInput->SetText("");
    nameInput->Focus();
}

void GUIPlayerName::StopEditingName()
{
    if (m_editing != Editing::Name)
        return;
    // Before the field loses its cursor, which leads here again.
    m_editing = Editing::Nothing;
    nameInput->Blur();
    if (m_nameInputIsModified)
        SetNewPlayerName(nameInput->GetText());
    else
        nameInput->SetText(GetCurrentPlayerName());
    Stop(*nameEditButton, *recentNamesTransition);
}

void GUIPlayerName::SetNewPlayerName(const std::string& name)
{
    std::string newName = name;
    if (newName.find_first_not_of(' ') == newName.npos) {
        newName = GetCurrentPlayerName();
    } else {
        SaveGameManager::AddRecentPlayerName(newName);
        SaveGameManager::SetLocalPlayerName(newName);
    }
    nameInput->SetText(newName);
    NameChanged.Raise(newName);
}

void GUIPlayerName::StartEditingAvatar()
{
    if (m_editing == Editing::Avatar)
        return;
    StopEditingName();
    avatarEditButton->SetSelected(true);
    Start(Editing::Avatar);
    ItemSet* avatars = ItemManager::Instance() ? ItemManager::Instance()->GetItemSet("avatar") : nullptr;
    if (!avatars)
        return;
    for (const Ref<Item>& avatar : avatars->items)
        if (avatar->IsAvailable() || avatar->Unlocked()) {
            GUIElement_HubPlayerAvatar& cell = CellOf(*avatar);
            cell.Setup(*avatar);
            cell.SetIsSelected(avatar == GetCurrentPlayerAvatar());
        }
    avatarGrid->Reposition();
    avatarEditTransition->Show();
    auto chosen = ListUtils::Find(m_avatars, [](const auto& cell) { return cell->IsSelected(); });
    if (!chosen && !m_avatars.empty())
        chosen = m_avatars.front();
    Interface::Select(chosen ? &chosen->button->GetObject() : nullptr);
}

GUIElement_HubPlayerAvatar& GUIPlayerName::CellOf(Item& avatar)
{
    for (const auto& cell : m_avatars)
        if (cell->Avatar() == &avatar)
            return *cell;
    auto* cell = Instantiate(avatarPrefab.Get(), &avatarGrid->GetObject());
    cell->button->Clicked.Add(this, &GUIPlayerName::OnAvatarClicked);
    m_avatars.push_back(cell);
    return *cell;
}

void GUIPlayerName::StopEditingAvatar()
{
    if (m_editing != Editing::Avatar)
        return;
    m_editing = Editing::Nothing;
    Stop(*avatarEditButton, *avatarEditTransition);
}

void GUIPlayerName::SetNewAvatar(Item& avatar)
{
    SaveGameManager::SetLocalPlayerAvatar(avatar);
    avatarSprite->SetSpriteName(avatar.iconName);
    AvatarChanged.Raise(avatar);
}

void GUIPlayerName::OnNameEditClicked(GUIButton& button)
{
    button.IsSelected() ? StartEditingName() : StopEditingName();
}

void GUIPlayerName::OnAvatarEditClicked(GUIButton& button)
{
    button.IsSelected() ? StartEditingAvatar() : StopEditingAvatar();
}

void GUIPlayerName::OnRecentPlayerClicked(GUIButton& button)
{
    if (!recentNamesTransition->IsShowing())
        return;
    m_nameInputIsModified = false;
    int row = recentNamesList->FindElementIndex<GUIElement_RecentPlayer>(
        [&](GUIElement_RecentPlayer& one) { return one.button == &button; });
    if (row == 0)
        return WriteNewName();
    SetNewPlayerName(recentNamesList->GetElementAt<GUIElement_RecentPlayer>(row)->nameLabel->GetText());
    StopEditingName();
}

void GUIPlayerName::OnAvatarClicked(GUIButton& button)
{
    for (const auto& cell : m_avatars)
        if (cell->button == &button) {
            // Also the face that the player already had: pressing it has switched it off.
            cell->SetIsSelected(true);
            SetNewAvatar(*cell->Avatar());
        }
    StopEditingAvatar();
}

void GUIPlayerName::OnNameInputSelected()
{
    // A player who writes a name needs none of those on offer.
    if (m_editing == Editing::Name)
        recentNamesTransition->Hide();
    else
        StartEditingName();
}

void GUIPlayerName::OnNameInputDeselected()
{
    // The cursor also leaves the field when the names on offer are selected. Then editing goes on.
    if (!recentNamesTransition->IsShowing())
        StopEditingName();
}

void GUIPlayerName::OnNameInputModified(const std::string& text)
{
    m_nameInputIsModified = true;
    std::string stripped = StringUtils::StripUnicodeSurrogates(text);
    if (stripped != text)
        nameInput->SetText(stripped);
}

} // namespace vantrel
