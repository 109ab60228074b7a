#include "ui/net/GUIScreen_GameNetDisconnected.h"

#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(GUIScreen_GameNetDisconnected, titleLabel, contentLabel, diagErrorLabel, okayButton)

static constexpr const char* TimeRequest = "gui_popup";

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
    TimeScaleManager::SetTimeScale(TimeRequest, 0);
}

void GUIScreen_GameNetDisconnected::OnClosed()
{
    Super::OnClosed();
    TimeScaleManager::SetTimeScale(TimeRequest, 1);
}

} // namespace vantrel
