#include "ui/net/GUIScreen_OnlineSignIn.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "platform/AccountService.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(GUIScreen_OnlineSignIn, folderLabel, signInButton, cancelButton)

void GUIScreen_OnlineSignIn::OnOpening()
{
    Super::OnOpening();
    m_isWanted = false;
    folderLabel->SetText(platform::AccountService::Folder());
    signInButton->Clicked.Set({this, &GUIScreen_OnlineSignIn::OnSignInClicked});
    cancelButton->Clicked.Set({this, &GUIScreen_OnlineSignIn::OnCancelClicked});
}

void GUIScreen_OnlineSignIn::OnSignInClicked(GUIButton&) { m_isWanted = GUIScreenManager::PopScreen(); }

bool GUIScreen_OnlineSignIn::OnBack() { return GUIScreenManager::PopScreen(); }

// Whichever way the question was closed, it is answered.
void GUIScreen_OnlineSignIn::OnClosed()
{
    Super::OnClosed();
    Answered.Raise(m_isWanted);
}

} // namespace vantrel
