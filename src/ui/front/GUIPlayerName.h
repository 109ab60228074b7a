// Who plays on this device: a face and a name, each of which can be changed where it stands. Both are for boards and
// matches.
#pragma once

#include "core/PlayerName.h"
#include "engine/gui/TextField.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"

namespace vantrel {

class Item;

// A name that was used before, or the way to a new one.
class GUIElement_RecentPlayer : public GUIElement_Base {
    COMPONENT(GUIElement_RecentPlayer, GUIElement_Base)
public:
    Needed<Sprite> iconSprite;
    Needed<Label> nameLabel;
    Needed<GUIButton> button;
    // Beside names of which no face is known.
    std::string defaultIconName;
    std::string customIconName;
    std::string customNameTerm;

    void Setup(const std::string& iconName, const std::string& playerName);
    void SetupCustom();
};

class GUIElement_HubPlayerAvatar : public GUIElement_Base {
    COMPONENT(GUIElement_HubPlayerAvatar, GUIElement_Base)
public:
    Needed<GUIButton> button;
    Needed<Sprite> sprite;
    // For faces that are still locked.
    Color disabledSpriteColour;

    void Setup(Item& avatar);
    Item* Avatar() const;
    bool IsSelected() const { return button->IsSelected(); }
    void SetIsSelected(bool isSelected) { button->SetSelected(isSelected); }

private:
    Ref<Item> m_avatar;
};

class GUIPlayerName : public Component {
    COMPONENT(GUIPlayerName, Component)
public:
    static constexpr int MaxLength = PlayerName::MaxLength;

    // Offers the account's name instead of those that were used before.
    bool online = false;
    // Darkens everything behind, and keeps it from being pressed.
    Needed<GUITransition> overlay;
    Needed<GUIButton> overlayButton;
    Needed<Sprite> avatarSprite;
    Needed<GUIButton> avatarEditButton;
    Needed<GUITransition> avatarEditTransition;
    Needed<Grid> avatarGrid;
    Needed<GUIElement_HubPlayerAvatar> avatarPrefab;
    Needed<TextField> nameInput;
    Needed<GUIButton> nameEditButton;
    Needed<GUITransition> recentNamesTransition;
    Needed<Widget> recentNamesBackground;
    // The window's height without any rows.
    int recentNamesBaseHeight = 200;
    Needed<GUIElementList> recentNamesList;
    // Counts the row for a new name, too.
    int recentNamesMaxCount = 4;

    Event<> EditStarted;
    Event<> EditStopped;
    Event<Item&> AvatarChanged;
    Event<const std::string&> NameChanged;

    // As any player's name is shown, wherever it comes from: one line, not too long.
    static std::string Shown(const std::string& name) { return PlayerName::Shown(name); }
    static std::string GetCurrentPlayerName();
    // Null where there are no faces to choose from.
    static Item* GetCurrentPlayerAvatar();

    void SetNewPlayerName(const std::string& name);
    void SetNewAvatar(Item& avatar);

    bool IsEditing() const { return m_editing != Editing::Nothing; }
    void StopEditing();
    void StartEditingName();
    void StopEditingName();
    void StartEditingAvatar();
    void StopEditingAvatar();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { StopEditing(); }

private:
    enum class Editing { Nothing, Name, Avatar };

    void Start(Editing what);
    void Stop(GUIButton& editButton, GUITransition& window);
    void WriteNewName();
    void FillRecentNames();
    void AddRecentPlayer(const std::string& iconName, const std::string& playerName);
    GUIElement_HubPlayerAvatar& CellOf(Item& avatar);

    void OnNameEditClicked(GUIButton& button);
    void OnAvatarEditClicked(GUIButton& button);
    void OnRecentPlayerClicked(GUIButton& button);
    void OnAvatarClicked(GUIButton& button);
    void OnNameInputSelected();
    void OnNameInputDeselected();
    void OnNameInputModified(const std::string& text);

    std::vector<Ref<GUIElement_HubPlayerAvatar>> m_avatars;
    // Whether the player has typed since he began to edit.
    bool m_nameInputIsModified = false;
    Editing m_editing = Editing::Nothing;
};

} // namespace vantrel
