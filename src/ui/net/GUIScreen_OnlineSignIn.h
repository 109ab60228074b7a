// Asks the player before the account's folder is used.
#pragma once

#include "ui/core/GUIButton.h"

namespace vantrel {

class GUIScreen_OnlineSignIn : public GUIScreen {
    COMPONENT(GUIScreen_OnlineSignIn, GUIScreen)
public:
    Ref<Label> folderLabel;
    Ref<GUIButton> signInButton;
    Ref<GUIButton> cancelButton;

    // Once for each time that it opens; going back is a no.
    Event<bool> Answered;

    bool OnBack() override;

protected:
    void OnOpening() override;
    void OnClosed() override;

private:
    void OnSignInClicked(GUIButton&);
    void OnCancelClicked(GUIButton&) { OnBack(); }

    bool m_isWanted = false;
};

} // namespace vantrel
