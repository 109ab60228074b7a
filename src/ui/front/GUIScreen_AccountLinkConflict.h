// Two players know the same account: which of them goes on with it? No account asks that yet, so nothing leads here.
#pragma once

#include "ui/core/GUIButton.h"

namespace vantrel {

class GUILinkConflictPlayer;

class GUIScreen_AccountLinkConflict : public GUIScreen {
    COMPONENT(GUIScreen_AccountLinkConflict, GUIScreen)
public:
    Needed<GUITransition> mainTransition, mainTransition2;
    Needed<Sprite> accountIconSprite;
    Needed<Label> accountPlayerNameLabel;
    Needed<GUIButton> dontLinkButton;
    Needed<GUILinkConflictPlayer> player, otherPlayer;
    Needed<GUITransition> confirmLinkAccountTransition, confirmSwitchProfileTransition;
    Needed<GUIButton> confirmLinkAccountButton, cancelLinkAccountButton;
    Needed<GUIButton> confirmSwitchProfileButton, cancelSwitchProfileButton;
    Needed<GUITransition> loadingTransition;

    static bool ShouldShow() { return false; }
};

} // namespace vantrel
