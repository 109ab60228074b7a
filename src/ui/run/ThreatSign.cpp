// The sign of the threat: how near it is.
#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Threat.h"
#include "ui/run/GUIPiece_GameNotification.h"

namespace vantrel {

FIELDS(GUIThreatWidget, glow)

void GUIPiece_GameNotification::UpdateThreat()
{
    const Threat* threat = Threat::Instance();
    const MainCamera* camera = MainCamera::Instance();
    // In mirrored rides the sign would be on the wrong side of the pause's menu.
    if (!threat || (m_displayMode == DisplayMode::Pause && camera && camera->FlipHorizontal())) {
        threatVisibleTransition->Hide();
        return;
    }
    if (!m_hasInitialisedThreat)
        InitialiseThreat(*threat);
    float distance = DistanceTo(*threat);
    if (distance < threatShowDistance)
        ShowThreat(distance);
    else if (distance > threatHideDistance)
        HideThreat();
}

void GUIPiece_GameNotification::InitialiseThreat(const Threat& threat)
{
    m_hasInitialisedThreat = true;
    m_threatState = ThreatState::None;
    m_currentThreatWidget = nullptr;
    for (const Ref<GUIThreatWidget>& widget : threatWidgets) {
        bool isCurrent = widget->Name() == threat.category;
        widget->GetObject().SetActive(isCurrent);
        if (isCurrent)
            m_currentThreatWidget = widget;
    }
    if (m_currentThreatWidget)
        m_currentThreatWidget->glow->SetAlpha(0);
}

float GUIPiece_GameNotification::DistanceTo(const Threat& threat)
{
    float x = threat.GetTransform().WorldPosition().x;
    if (const Player* player = Player::Instance())
        return std::max(0.0f, player->GetTransform().WorldPosition().x - x);
    // The hero hasn't arrived at the start yet, or is gone for good.
    bool hasBegun = Mission::Instance() && Mission::Instance()->CurrentDistance() != 0;
    return hasBegun ? Infinity : std::max(0.0f, -x);
}

void GUIPiece_GameNotification::SetThreatState(ThreatState state)
{
    ThreatState before = std::exchange(m_threatState, state);
    if (!m_currentThreatWidget || (before == ThreatState::Alarm) == (state == ThreatState::Alarm))
        return;
    Sprite& glow = *m_currentThreatWidget->glow;
    auto fadeTo = [&](float alpha, float duration, Ease ease) {
        return Tween::Value(glow, &Sprite::Alpha, &Sprite::SetAlpha, alpha, duration).SetEase(ease);
    };
    Tween::KillAll(glow);
    if (state == ThreatState::Alarm)
        Tween::Chain(glow, {fadeTo(threatGlowAlpha.max, threatGlowShowPeriod, threatGlowEaseInType),
                            fadeTo(threatGlowAlpha.min, threatGlowShowPeriod, threatGlowEaseOutType)})
            .SetLoops(Tween::Endless);
    else
        fadeTo(0, threatGlowHideDuration, threatGlowEaseOutType);
}

void GUIPiece_GameNotification::ShowThreat(float distance)
{
    threatVisibleTransition->Show();
    bool isAlarm = distance < threatAlarmDistance && Time::Delta() > 0;
    SetThreatState(isAlarm ? ThreatState::Alarm : ThreatState::Far);
    auto shaken = [&](float range) { return isAlarm ? Random::Range(-range, range) : 0; };
    threatAlarmPivot->SetRotation(Quat::Euler(0, 0, shaken(threatShakeAngle)));
    threatAlarmPivot->SetPosition({shaken(threatShakeOffset), shaken(threatShakeOffset), 0});
    float scale = threatAlarmScale;
    if (!isAlarm) {
        scale = threatFarScale.GetValue(InverseLerp(threatShowDistance, threatAlarmDistance, distance));
        if (m_currentThreatWidget) {
            Sprite& glow = *m_currentThreatWidget->glow;
            glow.SetAlpha(Lerp(glow.Alpha(), 0, threatGlowDimFilter * Time::UnscaledDelta()));
        }
    }
    threatScalePivot->SetScale(
        Lerp(threatScalePivot->Scale(), Vec3::One * scale, threatScaleFilter * Time::UnscaledDelta()));
}

void GUIPiece_GameNotification::HideThreat()
{
    SetThreatState(ThreatState::None);
    threatVisibleTransition->Hide();
    if (threatVisibleTransition->IsHidden())
        threatScalePivot->SetScale(Vec3::One);
}

} // namespace vantrel
