#include "ui/hub/HubPieces.h"

#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/Panel.h"
#include "engine/gui/Pictures.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/system/Lists.h"
#include "engine/system/Log.h"
#include "engine/tween/Tween.h"
#include "missions/Mission.h"
#include "presentation/camera/MainCamera.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/hub/GUIScreen_Hub.h"

namespace vantrel {

using Background = GUIPiece_HubScreenBackground::Background;

FIELDS(Background, name, transition, screenOverlay, particles)
FIELDS(GUIPiece_HubScreenBackground, backgrounds, crossFadeBackground)
FIELDS(GUIPiece_HubScreenTitle, titleLabel, closeButtonObject)
FIELDS(GUIWorldSprite, worlds, spriteName)
FIELDS(GUIScreen_HubPlace, cameraTargetSettings, cameraEaseType, cameraEaseDuration)

// Seconds. The map's screen closes as fast.
static constexpr float CoverDuration = 0.2f;

static void DrawWorld(bool isDrawn)
{
    if (MainCamera* camera = MainCamera::Instance())
        camera->SetDrawingEnabled(isDrawn);
}

bool IsLoading(const BundleList& bundles)
{
    return std::any_of(bundles.begin(), bundles.end(), [](const Ref<Bundle>& bundle) {
        const BundleReference* reference = BundleManager::Instance()->FindBundle(bundle);
        return reference && reference->IsLoading();
    });
}

void Punch(Transform& pivot, float scale, float duration)
{
    Tween::KillAll(pivot);
    pivot.SetScale(1);
    Tween::Scale(pivot, Vec3::One * scale, duration).SetEase(Ease::Punch);
}

std::string GUIPiece_HubScreenBackground::FindFault() const
{
    return backgrounds.empty() ? "backgrounds: expected at least one" : "";
}

const Background& GUIPiece_HubScreenBackground::Find(const std::string& backgroundName) const
{
    for (const Background& background : backgrounds)
        if (background.name == backgroundName)
            return background;
    Log::Error("Could not find background: ", backgroundName);
    return backgrounds.front();
}

void GUIPiece_HubScreenBackground::ShowBackground(const std::string& backgroundName, bool snap)
{
    const Background& background = Find(backgroundName);
    // Calls it off if the world was about to be uncovered.
    m_hideDelayFrameCount = 0;
    if (&background == m_current && IsShowing())
        return;
    Show();
    LeaveCurrent(snap);
    m_current = &background;
    if (snap) {
        background.transition->SnapShow();
        DrawWorld(false);
    } else {
        background.transition->Show();
    }
    if (background.screenOverlay) {
        Tween::KillAll(*background.screenOverlay);
        background.screenOverlay->SetAlpha(1);
        background.screenOverlay->SetEnabled(true);
    }
    SetEmitting(background, true);
    BackgroundShowing.Raise(background.name);
}

void GUIPiece_HubScreenBackground::LeaveCurrent(bool snap)
{
    if (!m_current)
        return;
    const Background& background = *m_current;
    BackgroundHiding.Raise(background.name);
    if (snap) {
        background.transition->SnapHide();
    } else {
        background.transition->Hide();
        SetCrossFading(true);
        // Through a background with an overlay something else is seen, as the map: that fades, and doesn't vanish at
        // once.
        if (auto* panel = crossFadeBackground ? crossFadeBackground->GetComponent<Panel>() : nullptr) {
            Tween::KillAll(*panel);
            panel->SetAlpha(background.screenOverlay ? 0 : 1);
            Tween::Value(*panel, &Panel::Alpha, &Panel::SetAlpha, 1, CoverDuration);
        }
    }
    SetEmitting(background, false);
}

void GUIPiece_HubScreenBackground::SetEmitting(const Background& background, bool isEmitting) const
{
    for (const Ref<ParticleSystem>& particles : background.particles) {
        particles->SetEmitting(isEmitting);
        if (!isEmitting)
            particles->Clear();
    }
}

void GUIPiece_HubScreenBackground::SetCrossFading(bool isCrossFading) const
{
    if (crossFadeBackground)
        crossFadeBackground->SetActive(isCrossFading);
}

void GUIPiece_HubScreenBackground::OnUpdate()
{
    if (m_hideDelayFrameCount > 0) {
        if (--m_hideDelayFrameCount == 0)
            Hide();
    } else if (m_current && m_current->transition->IsShown()) {
        DrawWorld(false);
        SetCrossFading(false);
    }
}

void GUIPiece_HubScreenBackground::EnableWorldRenderingAndHide()
{
    DrawWorld(true);
    m_hideDelayFrameCount = HideWaitFrameCount;
}

bool GUIPiece_HubScreenBackground::IsTransitioning() const
{
    return m_hideDelayFrameCount > 0 || (m_current && m_current->transition->IsTransitioning());
}

void GUIPiece_HubScreenBackground::OnHiding()
{
    if (const Background* background = std::exchange(m_current, nullptr)) {
        SetEmitting(*background, false);
        BackgroundHiding.Raise(background->name);
    }
    SetCrossFading(false);
    DrawWorld(true);
}

void GUIPiece_HubScreenBackground::ShowCurrentScreenOverlay(float duration)
{
    if (!m_current || !m_current->screenOverlay)
        return;
    Widget& overlay = *m_current->screenOverlay;
    Tween::KillAll(overlay);
    overlay.SetEnabled(true);
    // From what is left of the overlay: the player may leave before it has faded away.
    Tween::Value(overlay, &Widget::Alpha, &Widget::SetAlpha, 1, duration).SetEase(Ease::QuintOut);
}

void GUIPiece_HubScreenBackground::HideCurrentScreenOverlay(float duration)
{
    if (!m_current || !m_current->screenOverlay)
        return;
    Widget& overlay = *m_current->screenOverlay;
    Tween::KillAll(overlay);
    Tween::Value(overlay, &Widget::Alpha, &Widget::SetAlpha, 0, duration)
        .SetEase(Ease::QuintOut)
        .OnDone(this, &GUIPiece_HubScreenBackground::SwitchOverlayOff);
}

void GUIPiece_HubScreenBackground::SwitchOverlayOff()
{
    if (m_current && m_current->screenOverlay)
        m_current->screenOverlay->SetEnabled(false);
}

void GUIPiece_HubScreenTitle::SetTitleText(const std::string& term)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_HubScreenTitle>())
        piece->titleLabel->SetTerm(term);
}

void GUIPiece_HubScreenTitle::OnCreated()
{
    Super::OnCreated();
    ListenForLife(GUICustomInput::BackButtonsNeeded, [this] {
        if (IsShowing())
            ShowCloseButton();
    });
}

void GUIPiece_HubScreenTitle::OnShowing() { ShowCloseButton(); }

void GUIPiece_HubScreenTitle::ShowCloseButton()
{
    if (closeButtonObject)
        closeButtonObject->SetActive(GUICustomInput::NeedsBackButtons());
}

void GUIWorldSprite::OnEnabled()
{
    auto& sprite = *GetComponent<Sprite>();
    if (m_usualSpriteName.empty())
        m_usualSpriteName = sprite.SpriteName();
    bool isThere = Mission::Instance() && Contains(worlds, Mission::Instance()->MissionId());
    sprite.SetSpriteName(isThere ? spriteName : m_usualSpriteName);
}

bool GUIScreen_HubPlace::UpdateCameraTarget(float, float elapsedTime, const CameraTarget& initialTarget,
                                            CameraTarget& currentTarget)
{
    const GUIScreen* hub = GUIScreen::Get<GUIScreen_Hub>();
    if (!hub || !GUIScreenManager::IsScreenInStack(hub) || !Mission::Instance())
        return false;
    currentTarget = initialTarget;
    currentTarget.pos = Mission::Instance()->StartPos();
    currentTarget.EaseToSettings(cameraTargetSettings, cameraEaseType, elapsedTime, std::max(0.1f, cameraEaseDuration));
    return true;
}

} // namespace vantrel
