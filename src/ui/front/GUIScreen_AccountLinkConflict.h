// Two players know the same account: which of them goes on with it? No account asks that yet, so nothing leads here.
#pragma once

#include "engine/content/Unused.h"
#include "ui/core/GUIButton.h"

namespace vantrel {

class GUILinkConflictPlayer;

class GUIScreen_AccountLinkConflict : public GUIScreen {
    COMPONENT(GUIScreen_AccountLinkConflict, GUIScreen)
public:
    Unused<Ref<GUITransition>> mainTransition, mainTransition2;
    Unused<Ref<Sprite>> accountIconSprite;
    Unused<Ref<Label>> accountPlayerNameLabel;
    Unused<Ref<GUIButton>> dontLinkButton;
    Unused<Ref<GUILinkConflictPlayer>> player, otherPlayer;
    Unused<Ref<GUITransition>> confirmLinkAccountTransition, confirmSwitchProfileTransition;
    Unused<Ref<GUIButton>> confirmLinkAccountButton, cancelLinkAccountButton;
    Unused<Ref<GUIButton>> confirmSwitchProfileButton, cancelSwitchProfileButton;
    Unused<Ref<GUITransition>> loadingTransition;

    static bool ShouldShow() { return false; }
};

} // namespace vantrel
