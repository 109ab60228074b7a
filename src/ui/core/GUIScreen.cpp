#include "ui/core/GUIScreen.h"

#include "engine/content/Fields.h"
#include "engine/gui/Interface.h"
#include "engine/input/Controls.h"
#include "engine/system/Time.h"
#include "presentation/audio/SoundManager.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"

namespace vantrel {

FIELDS(GUIScreen, bundles, pieces, minTransitionDuration, openSounds, music, sfxDuckTarget, autoLowpassMusic,
       commentatorPosition, hideCommentatorOnClose)

static PerGame<std::vector<GUIScreen*>> s_screens;

GUIScreen* GUIScreen::Find(const Type& type)
{
    for (GUIScreen* screen : *s_screens)
        if (&screen->GetType() == &type)
            return screen;
    return nullptr;
}

GUIScreen* GUIScreen::Find(std::string_view screenName)
{
    for (GUIScreen* screen : *s_screens)
        if (screen->Name() == screenName)
            return screen;
    return nullptr;
}

float GUIScreen::TimeSinceOpen() const { return float(Time::RealSinceStart() - m_openTime); }

bool GUIScreen::UpdateCameraTarget(float, float, const CameraTarget&, CameraTarget&) { return false; }

bool GUIScreen::GetCameraRotation(Quat& targetRotation)
{
    targetRotation = {};
    return true;
}

bool GUIScreen::OnBack() { return GUIScreenManager::ScreenCount() > 1 && GUIScreenManager::PopScreen(); }

void GUIScreen::OnGesture(GUIGestureType) { GUIButton::SelectDefault(); }

void GUIScreen::OnUpdate() { GUICustomInput::PressSelected(Actions::JumpKey); }

void GUIScreen::OnCreated()
{
    m_localTransitions = GUITransitionUtils::Collect(GetObject());
    s_screens->push_back(this);
}

void GUIScreen::OnDestroyed() { std::erase(*s_screens, this); }

void GUIScreen::OnStarted()
{
    OnStart();
    if (!m_isOpen)
        GetObject().SetActive(false);
}

void GUIScreen::OnFrame()
{
    if (m_isOpen) {
        bool isController = Controls::Scheme() == ControlScheme::Controller;
        Object* selected = Interface::Selected();
        if (isController && AutoSelectButtons()) {
            if (!selected || !selected->IsActiveInHierarchy())
                GUIButton::SelectDefault();
        } else if (GUIScreenManager* manager = GUIScreenManager::Instance()) {
            Interface::SetFallThrough(&manager->GetObject());
        }
        OnUpdate();
    } else if (m_isTransitioning) {
        OnClosingUpdate();
    }
}

void GUIScreen::OnOpening()
{
    GetObject().SetActive(true);
    SoundManager::PlayRandomSound(openSounds, SoundGroup::UI);
    SoundManager::PlayMusic(music, false);
    if (sfxDuckTarget < 1)
        SoundManager::DuckChannel(DuckGroup::World, AudioDuckGroupName(), sfxDuckTarget);
    if (autoLowpassMusic)
        SoundManager::SetMusicLowpass(Name(), true);
    m_isOpen = true;
    m_openTime = Time::RealSinceStart();
    m_isTransitioning = true;
    AnyOpening.Raise(*this);
    Opening.Raise(*this);
}

void GUIScreen::OnOpened()
{
    m_isTransitioning = false;
    Opened.Raise(*this);
}

void GUIScreen::OnClosing()
{
    Interface::Select(nullptr);
    m_isOpen = false;
    m_isTransitioning = true;
    AnyClosing.Raise(*this);
    if (sfxDuckTarget < 1)
        SoundManager::DuckChannel(DuckGroup::World, AudioDuckGroupName(), 1);
    if (autoLowpassMusic)
        SoundManager::SetMusicLowpass(Name(), false);
    Closing.Raise(*this);
}

void GUIScreen::OnClosed()
{
    m_isTransitioning = false;
    GetObject().SetActive(false);
}

} // namespace vantrel
