#include "ui/core/GUIButtonKinds.h"

#include "core/AppInfo.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "platform/Device.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/LocManager.h"

namespace vantrel {

using StateColours = GUIButton_PopAndPushScreen::StateColours;
FIELDS(GUIButton_Back)
FIELDS(GUIButton_Language, languageName)
FIELDS(GUIButton_MusicToggle, activeSprite, inactiveSprite)
FIELDS(GUIButton_SFXToggle, activeSprite, inactiveSprite)
FIELDS(GUIButton_OpenURL, url)
FIELDS(GUIButton_FacebookLink, appUrl, webUrl)
FIELDS(GUIButton_PushScreen, screen)
FIELDS(StateColours, sprite, normalColour, activeColour)
FIELDS(GUIButton_PopAndPushScreen, screen, stateColours)
FIELDS(GUIButton_Toggle, activeSprite, inactiveSprite)

static void ShowOneOf(Object* active, Object* inactive, bool isOn)
{
    if (active)
        active->SetActive(isOn);
    if (inactive)
        inactive->SetActive(!isOn);
}

void GUIButton_Back::DoClick()
{
    GUIScreen* screen = GUIScreenManager::CurrentScreen();
    if (screen && !screen->IsTransitioning())
        screen->OnBack();
}

void GUIButton_Language::DoClick()
{
    if (!LocManager::IsCurrentLanguage(languageName))
        LocManager::Instance()->SetLanguage(languageName);
}

void GUIButton_MusicToggle::OnEnabled()
{
    Super::OnEnabled();
    Refresh();
}

void GUIButton_MusicToggle::DoClick()
{
    if (SoundManager* manager = SoundManager::Instance())
        manager->SetMusicEnabled(!manager->MusicEnabled());
    Refresh();
}

void GUIButton_MusicToggle::Refresh()
{
    ShowOneOf(activeSprite, inactiveSprite, SoundManager::Instance() && SoundManager::Instance()->MusicEnabled());
}

void GUIButton_SFXToggle::OnEnabled()
{
    Super::OnEnabled();
    Refresh();
}

void GUIButton_SFXToggle::DoClick()
{
    if (SoundManager* manager = SoundManager::Instance())
        manager->SetSFXEnabled(!manager->SFXEnabled());
    Refresh();
}

void GUIButton_SFXToggle::Refresh()
{
    ShowOneOf(activeSprite, inactiveSprite, SoundManager::Instance() && SoundManager::Instance()->SFXEnabled());
}

void GUIButton_OpenURL::OnCreated()
{
    Super::OnCreated();
    if (PlatformUtils::IsAndroidTV())
        GetObject().SetActive(false);
}

void GUIButton_OpenURL::DoClick() { platform::Device::OpenWebAddress(url); }

void GUIButton_FacebookLink::DoClick() { platform::Device::OpenWebAddress(webUrl); }

void GUIButton_PushScreen::DoClick()
{
    if (!screen)
        Log::Warning("Screen not set for ", Name());
    GUIScreenManager::PushScreen(screen);
}

void GUIButton_PopAndPushScreen::DoClick()
{
    if (!screen)
        Log::Warning("Screen not set for ", Name());
    GUIScreenManager::PopAndPushScreen(screen);
}

void GUIButton_PopAndPushScreen::OnFrame()
{
    if (!stateColours.sprite || !screen)
        return;
    const GUIScreen* living = GUIScreen::Find(screen->Name());
    stateColours.sprite->SetColor(living && living->IsOpen() ? stateColours.activeColour : stateColours.normalColour);
}

void GUIButton_Toggle::OnEnabled()
{
    Super::OnEnabled();
    UpdateToggleThemeState();
}

void GUIButton_Toggle::SetToggled(bool toggled)
{
    m_isToggled = toggled;
    UpdateToggleThemeState();
}

void GUIButton_Toggle::DoClick()
{
    m_isToggled = !m_isToggled;
    UpdateToggleThemeState();
    Toggled.Raise(*this, m_isToggled);
}

// Whatever else changes its look, such as a focus, a toggle that is on has to go on looking so.
GUIButton::State GUIButton_Toggle::ShownState() const
{
    return CurrentState() == State::Normal && m_isToggled ? State::Selected : CurrentState();
}

void GUIButton_Toggle::UpdateToggleThemeState()
{
    if (Theme())
        UpdateThemeState();
    else
        ShowOneOf(activeSprite, inactiveSprite, m_isToggled);
}

} // namespace vantrel
