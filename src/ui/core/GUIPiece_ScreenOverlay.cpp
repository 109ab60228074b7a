#include "ui/core/GUIPiece_ScreenOverlay.h"

#include "core/AssetManager.h"
#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/gui/Pictures.h"
#include "engine/object/App.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"

namespace vantrel {

FIELDS(GUIPiece_ScreenOverlay, container, containerEnterScale, containerEnterRotation, containerEnterDuration,
       containerEnterEaseType, containerExitScale, containerExitRotation, containerExitDelay, containerExitDuration,
       containerExitEaseType, containerExitRotationEaseType, iconLoader, iconBackgroundLoader, iconSprite,
       iconEnterDelay, iconEnterDuration, iconEnterEaseType, iconExitDuration, iconExitEaseType, infoLabelTransition,
       infoLabel)

void GUIPiece_ScreenOverlay::OnCreated()
{
    Super::OnCreated();
    ListenForLife(App::FocusChanged, &GUIPiece_ScreenOverlay::OnFocusChanged);
    if (iconSprite)
        m_ownIconName = iconSprite->SpriteName();
}

void GUIPiece_ScreenOverlay::SetIcon(const std::string& transitionName)
{
    if (iconLoader)
        iconLoader->SetTextureName(transitionName);
    if (iconBackgroundLoader)
        iconBackgroundLoader->SetTextureName(transitionName + "_bg");
    if (iconSprite)
        iconSprite->SetSpriteName(Atlas::Main()->Find(transitionName) ? transitionName : m_ownIconName);
}

void GUIPiece_ScreenOverlay::SetupInfoLabel(const std::string& text, float minDuration)
{
    m_nextInfoLabelText = text;
    m_nextInfoLabelMinDuration = minDuration;
}

bool GUIPiece_ScreenOverlay::ReadyToHide() const
{
    return !infoLabelTransition || !infoLabelTransition->IsShowing() ||
           Time::RealSinceStart() - m_infoLabelShowTime >= m_nextInfoLabelMinDuration;
}

// A player who comes back from another window gets the whole time again to read the text.
void GUIPiece_ScreenOverlay::OnFocusChanged(bool hasFocus)
{
    if (hasFocus && infoLabelTransition && infoLabelTransition->IsShowing())
        m_infoLabelShowTime = Time::RealSinceStart();
}

void GUIPiece_ScreenOverlay::SetIconAlpha(float alpha)
{
    if (iconLoader && iconLoader->GetMaterial())
        iconLoader->GetMaterial()->SetNumber("_Alpha", alpha);
    if (iconSprite)
        iconSprite->SetAlpha(alpha);
}

void GUIPiece_ScreenOverlay::OnShowing()
{
    Super::OnShowing();
    m_hasStartedTransitionIn = false;
    Tween::KillAll(*container);
    container->SetRotation(Quat::Euler(0, 0, containerEnterRotation));
    container->SetScale(Vec3::One * containerEnterScale);
    container->GetObject().SetActive(false);
    SetIconAlpha(0);
}

void GUIPiece_ScreenOverlay::OnUpdate()
{
    Super::OnUpdate();
    if (m_hasStartedTransitionIn || (iconLoader && !iconLoader->IsLoaded()))
        return;
    m_hasStartedTransitionIn = true;
    container->GetObject().SetActive(true);
    Tween::Scale(*container, Vec3::One, containerEnterDuration).SetEase(containerEnterEaseType);
    Tween::Rotation(*container, {}, containerEnterDuration).SetEase(containerEnterEaseType);
    StartRoutine(FadeIconIn());
}

Routine GUIPiece_ScreenOverlay::FadeIcon(float from, float to, Ease ease, float duration)
{
    for (float timer = 0; timer < duration; timer += Time::UnscaledDelta()) {
        SetIconAlpha(Lerp(from, to, EaseRatio(ease, timer, duration)));
        co_await NextFrame();
    }
    SetIconAlpha(to);
}

Routine GUIPiece_ScreenOverlay::FadeIconIn()
{
    if (iconEnterDelay > 0)
        co_await WaitForSeconds(iconEnterDelay);
    co_await FadeIcon(0, 1, iconEnterEaseType, iconEnterDuration);
    if (!m_nextInfoLabelText.empty()) {
        infoLabel->SetTerm(std::exchange(m_nextInfoLabelText, {}));
        infoLabelTransition->Show();
        m_infoLabelShowTime = Time::RealSinceStart();
    }
    TimeScaleManager::SetTimeScale(Name(), 0);
}

void GUIPiece_ScreenOverlay::OnHiding()
{
    Super::OnHiding();
    Tween::KillAll(*container);
    Tween::Scale(*container, Vec3::One * containerExitScale, containerExitDuration)
        .SetDelay(containerExitDelay)
        .SetEase(containerExitEaseType);
    Tween::Rotation(*container, {0, 0, containerExitRotation}, containerExitDuration)
        .SetDelay(containerExitDelay)
        .SetEase(containerExitRotationEaseType);
    StopRoutines();
    StartRoutine(FadeIcon(1, 0, iconExitEaseType, iconExitDuration));
    if (infoLabelTransition)
        infoLabelTransition->Hide();
    TimeScaleManager::SetTimeScale(Name(), 1);
}

} // namespace vantrel
