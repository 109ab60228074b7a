#include "ui/hub/GUIScreen_Hub.h"

#include "engine/content/Fields.h"
#include "engine/figures/AnimationClip.h"
#include "engine/input/Controls.h"
#include "engine/picture/Camera.h"
#include "engine/system/Preferences.h"
#include "missions/Mission.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/camera/WindowShape.h"
#include "save/SaveGameManager.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/ScreenTransitionManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIWorldHub.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/HUDPieces.h"
#include "world/Location.h"
#include "world/scenery/Title.h"

namespace vantrel {

FIELDS(GUIScreen_Hub, cameraTransitionAnim, cameraTransitionAnimSpeed, cameraTransitionBlendDuration,
       cameraTransitionFinishedRatio, cameraTransitionSounds, cameraTargetSettings, cameraEaseType, cameraEaseDuration,
       leastWidth, uprightWidth, cameraIdlePeriod, cameraIdleOffset, cameraIdleRotation, goButtonTransitionDelay,
       touchInteraction, backButtonTransition)
FIELDS(GUIScreen_HubLoad)

static CameraTransitionHelper* Flight()
{
    return MainCamera::Instance() ? MainCamera::Instance()->transitionHelper.Get() : nullptr;
}

GUIScreen_Hub* GUIScreen_Hub::Find()
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    return title && title->enableWorldHub && GUIWorldHubAnchor::Instance() ? GUIScreen::Get<GUIScreen_Hub>() : nullptr;
}

bool GUIScreen_Hub::IsTransitioningFromTitleToScreen()
{
    auto* hub = GUIScreen::Get<GUIScreen_Hub>();
    return hub && hub->IsOpen() && hub->m_subScreenToShow;
}

bool GUIScreen_Hub::TransitionFromTitle(GUIScreen* subScreen, const std::string& backgroundName)
{
    GUIScreen_Hub* hub = Find();
    if (!hub || GUIScreenManager::IsBlocked())
        return false;
    hub->m_subScreenToShow = subScreen;
    hub->m_subScreenBackgroundName = backgroundName;
    hub->m_isTransitioningFromTitle = true;
    hub->m_sway = {};
    hub->m_lastSelected = nullptr;
    if (CameraTransitionHelper* flight = Flight())
        flight->Play(*hub->cameraTransitionAnim, hub->cameraTransitionAnimSpeed);
    SoundManager::PlayRandomSound(hub->cameraTransitionSounds, SoundGroup::UI);
    return GUIScreenManager::SetScreens({hub, GUIScreen::Get<GUIScreen_Title>()});
}

void GUIScreen_Hub::OnOpening()
{
    Super::OnOpening();
    if (!m_hasUpdatedCameraSinceClosing)
        touchInteraction->Reset();
    Preferences::SetInt(HasEnteredHubKey, 1);
    // Whatever he wanted on the title, from here the player first sees who is there.
    if (auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>())
        lobby->SetInitialMode(GUIScreen_HubVersus::DiscoverMode::Choose);
    if (auto* go = GUIPiece::Get<GUIPiece_CommonGoButton>())
        Listen(go->button->Clicked, &GUIScreen_Hub::OnGoClicked);
    if (!m_subScreenToShow)
        Invoke(&GUIScreen_Hub::ShowButtons, m_isTransitioningFromTitle ? goButtonTransitionDelay : 0);
}

void GUIScreen_Hub::OnOpened()
{
    Super::OnOpened();
    SaveGameManager::Synchronise();
}

void GUIScreen_Hub::ShowButtons()
{
    GUIPiece::Show<GUIPiece_CommonGoButton>();
    backButtonTransition->Show();
    if (m_lastSelected && Controls::Scheme() == ControlScheme::Controller)
        Interface::Select(m_lastSelected);
}

bool GUIScreen_Hub::AutoSelectButtons() const
{
    auto* go = GUIPiece::Get<GUIPiece_CommonGoButton>();
    return go && go->IsShowing();
}

void GUIScreen_Hub::OnGoClicked(GUIButton&)
{
    if (Mission::Instance())
        Mission::Instance()->Begin();
}

void GUIScreen_Hub::OnClosing()
{
    m_lastSelected = Interface::Selected();
    Super::OnClosing();
    m_subScreenToShow = nullptr;
    CancelInvoke(&GUIScreen_Hub::ShowButtons);
    if (auto* go = GUIPiece::Get<GUIPiece_CommonGoButton>()) {
        Unlisten(go->button->Clicked, &GUIScreen_Hub::OnGoClicked);
        go->Hide();
    }
    m_hasUpdatedCameraSinceClosing = false;
    m_isTransitioningFromTitle = false;
}

bool GUIScreen_Hub::OnBack()
{
    if (m_subScreenToShow)
        return false;
    Title::Show(false);
    return GUIScreenManager::PopScreen();
}

// On the way in, keys would choose what stands behind the wall.
void GUIScreen_Hub::OnGesture(GUIGestureType gesture)
{
    if (GUIWorldHub::Instance() && GUIWorldHub::Instance()->IsInside())
        Super::OnGesture(gesture);
}

void GUIScreen_Hub::OnUpdate()
{
    CameraTransitionHelper* flight = Flight();
    // After a long frame the flight may be over while this screen still opens: until it has, the next one would be
    // refused.
    if (m_isTransitioningFromTitle && !GUIScreenManager::IsBlocked() &&
        (!flight || flight->AnimationRatio() >= cameraTransitionFinishedRatio)) {
        m_isTransitioningFromTitle = false;
        if (Ref<GUIScreen> next = std::exchange(m_subScreenToShow, nullptr)) {
            if (m_subScreenBackgroundName.empty())
                GUIScreenManager::PushScreen(next);
            else
                GUIScreen_HubScreenTransition::TransitionTo(next, m_subScreenBackgroundName);
            return;
        }
    }
    KeepLabels();
    if (GUIScreenManager::IsBlocked())
        return;
    GUICustomInput::PressSelected(Actions::JumpKey);
    GUIScreen_Title::OpenWhatWaits();
}

void GUIScreen_Hub::KeepLabels()
{
    if (GUIWorldHub::Instance())
        GUIWorldHub::Instance()->KeepLabelsVisible();
}

bool GUIScreen_Hub::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                       CameraTarget& currentTarget)
{
    if (!Mission::Instance())
        return false;
    m_hasUpdatedCameraSinceClosing = true;
    currentTarget = initialTarget;
    currentTarget.pos = Mission::Instance()->StartPos();
    CameraTransitionHelper* flight = Flight();
    if (flight && flight->IsPlaying()) {
        float ratio = EaseRatio(cameraEaseType, elapsedTime, cameraTransitionBlendDuration);
        currentTarget.offset = Lerp(currentTarget.offset, flight->offset, ratio);
        currentTarget.rotation = Lerp(currentTarget.rotation, flight->rotation, ratio);
        currentTarget.fovScale = Lerp(currentTarget.fovScale, flight->fovScale, ratio);
        currentTarget.fovScale *= Lerp(1, WidthScale(), flight->AnimationRatio());
        return true;
    }
    CameraTargetSettings settings = cameraTargetSettings;
    settings.fovScale *= WidthScale();
    currentTarget.EaseToSettings(settings, cameraEaseType, elapsedTime, std::max(0.1f, cameraEaseDuration));
    m_sway.Update(deltaTime, cameraIdlePeriod, cameraIdleOffset, cameraIdleRotation);
    bool isMirrored = MainCamera::Instance() && MainCamera::Instance()->FlipHorizontal();
    currentTarget.offset += m_sway.Offset();
    currentTarget.rotation += m_sway.Rotation();
    currentTarget.rotation += {touchInteraction->DragY(), touchInteraction->DragX() * (isMirrored ? -1 : 1), 0};
    return true;
}

float GUIScreen_Hub::ClosingDuration(const GUIScreen* next) const
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    bool isRiding = next && next == GUIScreen::Get<GUIScreen_GameLoad>();
    return title && isRiding ? title->rideDuration : Super::ClosingDuration(next);
}

// Narrow windows open the view until the room fits in.
float GUIScreen_Hub::WidthScale() const
{
    Ref<MainCamera> camera = MainCamera::Instance();
    if (!camera)
        return 1;
    float aspect = camera->GetCamera().Aspect();
    float width = aspect < 1 ? uprightWidth : leastWidth;
    // In windows narrower than NarrowestAspect the camera opens the view by itself.
    float height = 2 * std::atan(std::tan(width / 2 * DegToRad) / std::max(aspect, NarrowestAspect)) * RadToDeg;
    return std::max(1.0f, height / (camera->defaultFOV * cameraTargetSettings.fovScale));
}

void GUIScreen_HubLoad::OnUpdate()
{
    GUIScreen_Hub* hub = GUIScreen_Hub::Find();
    if (IsTransitioning() || !Location::Instance() || !hub)
        return;
    GUIScreenManager::SetScreens({hub, GUIScreen::Get<GUIScreen_Title>()});
    ScreenTransitionManager::FadeIn();
}

bool GUIScreen_HubLoad::UpdateCameraTarget(float, float, const CameraTarget&, CameraTarget& currentTarget)
{
    auto* hub = GUIScreen::Get<GUIScreen_Hub>();
    if (!Mission::Instance() || !hub)
        return false;
    currentTarget.pos = Mission::Instance()->StartPos();
    currentTarget.ApplySettings(hub->cameraTargetSettings);
    return true;
}

} // namespace vantrel
