#include "ui/net/GUIScreen_GameNetDisconnected.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(GUIScreen_GameNetDisconnected, titleLabel, contentLabel, diagErrorLabel, okayButton)

void GUIScreen_GameNetDisconnected::Setup(const std::string& title, const std::string& content,
                                          const std::string& diagError, GUIScreen* nextScreen)
{
    titleLabel->SetTerm(title);
    contentLabel->SetTerm(content);
    diagErrorLabel->SetTerm(diagError);
    m_nextScreen = nextScreen;
}

void GUIScreen_GameNetDisconnected::OnCreated()
{
    Super::OnCreated();
    ListenForLife(okayButton->Clicked, [this](GUIButton&) {
        if (m_nextScreen)
            GUIScreenManager::SetScreens({m_nextScreen});
        else
            GUIScreenManager::PopScreen();
    });
}

void GUIScreen_GameNetDisconnected::OnOpened()
{
    Super::OnOpened();
    m_timeStop.Hold();
    m_hands.Begin();
}

void GUIScreen_GameNetDisconnected::OnUpdate() { m_hands.PressByJumpKey(); }

void GUIScreen_GameNetDisconnected::OnClosed()
{
    Super::OnClosed();
    m_timeStop.Release();
}

} // namespace vantrel
