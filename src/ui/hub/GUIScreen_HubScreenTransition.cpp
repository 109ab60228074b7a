#include "ui/hub/GUIScreen_HubScreenTransition.h"

#include "engine/content/Fields.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

FIELDS(GUIScreen_HubScreenTransition)
FIELDS(GUIButton_PushHubScreen, screen, backgroundName, preserveScreenStack)

GUIScreen_HubScreenTransition* GUIScreen_HubScreenTransition::FindWayTo(const GUIScreen* screen)
{
    const GUIScreen* top = GUIScreenManager::CurrentScreen();
    if (!screen || GUIScreenManager::IsBlocked() || (top && top->Name() == screen->Name()))
        return nullptr;
    return GUIScreen::Get<GUIScreen_HubScreenTransition>();
}

static void ShowBackground(const std::string& name, bool snap = false)
{
    if (auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>())
        backdrop->ShowBackground(name, snap);
}

bool GUIScreen_HubScreenTransition::TransitionTo(GUIScreen* screen, const std::string& backgroundName, HubReturn back)
{
    auto* way = FindWayTo(screen);
    if (way)
        way->Begin(*screen, backgroundName, back);
    return way;
}

bool GUIScreen_HubScreenTransition::SnapTo(GUIScreen* screen, const std::string& backgroundName)
{
    auto* way = FindWayTo(screen);
    if (!way)
        return false;
    way->m_backgroundName = backgroundName;
    way->m_poppedScreen = nullptr;
    way->m_nextScreen = nullptr;
    way->m_lastScreen = screen;
    GUIScreenManager::SetScreens(way->StackBelow(screen));
    ShowBackground(backgroundName, true);
    return true;
}

void GUIScreen_HubScreenTransition::Begin(GUIScreen& screen, const std::string& backgroundName, HubReturn back)
{
    m_poppedBackgroundName = std::exchange(m_backgroundName, backgroundName);
    m_poppedScreen = nullptr;
    m_nextScreen = &screen;
    GUIScreen* top = GUIScreenManager::CurrentScreen();
    if (GUIScreenManager::IsScreenInStack(this)) {
        // Without a place above this screen the player was on his way back already: then there is none to return to.
        m_poppedScreen = top == this ? nullptr : top;
        GUIScreenManager::PopToScreen(this);
    } else if (back == HubReturn::ToHere) {
        GUIScreenManager::PushScreen(this);
    } else {
        GUIScreenManager::SetScreens(StackBelow(nullptr));
    }
    ShowBackground(backgroundName);
}

// From the top down. The hut itself is among them only where there is one.
std::vector<GUIScreen*> GUIScreen_HubScreenTransition::StackBelow(GUIScreen* top) const
{
    std::vector<GUIScreen*> screens{top, const_cast<GUIScreen_HubScreenTransition*>(this), GUIScreen_Hub::Find(),
                                    GUIScreen::Get<GUIScreen_Title>()};
    std::erase(screens, nullptr);
    return screens;
}

void GUIScreen_HubScreenTransition::OnUpdate()
{
    auto* backdrop = GUIPiece::Get<GUIPiece_HubScreenBackground>();
    if (IsTransitioning() || (backdrop && backdrop->IsTransitioning()))
        return;
    if (!m_nextScreen && m_poppedScreen) {
        m_nextScreen = std::exchange(m_poppedScreen, nullptr);
        m_backgroundName = m_poppedBackgroundName;
        ShowBackground(m_backgroundName);
    }
    if (m_nextScreen) {
        m_lastScreen = std::exchange(m_nextScreen, nullptr);
        GUIScreenManager::PushScreen(m_lastScreen);
    } else if (GUIScreenManager::PopScreen() && backdrop) {
        backdrop->EnableWorldRenderingAndHide();
    }
}

bool GUIScreen_HubScreenTransition::UpdateCameraTarget(float deltaTime, float elapsedTime,
                                                       const CameraTarget& initialTarget, CameraTarget& currentTarget)
{
    GUIScreen* screen = m_nextScreen ? m_nextScreen : m_lastScreen;
    return screen && screen->UpdateCameraTarget(deltaTime, elapsedTime, initialTarget, currentTarget);
}

void GUIButton_PushHubScreen::DoClick()
{
    // The field holds the screen's template. The screen that can open is found by its name.
    if (!GUIScreen_Hub::IsTransitioningFromTitleToScreen())
        GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Find(screen->Name()), backgroundName,
                                                    preserveScreenStack ? HubReturn::ToHere : HubReturn::ToTitle);
}

} // namespace vantrel
