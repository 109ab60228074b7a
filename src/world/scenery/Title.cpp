#include "world/scenery/Title.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "engine/picture/Camera.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/Ride.h"

namespace vantrel {

FIELDS(Title, pivot, showDuration, showEaseType, hideDuration, hideEaseType, width, flipNode, normalModel, coveredModel,
       revealEffects, revealDelay, minTimeBetweenReveals)

// Seconds: by then the effect hides how one model takes the place of the other.
static constexpr float CoverGoesAfter = 0.1f;
// An upright window shows more height than a wide one. The name is lifted by this share of that.
static constexpr float LiftWhenUpright = 0.25f;

void Title::Show(bool snap)
{
    if (Instance())
        Instance()->DoShow(snap);
}

void Title::Hide()
{
    if (Instance())
        Instance()->DoHide();
}

void Title::OnCreated()
{
    Super::OnCreated();
    m_initialPivotPos = pivot->WorldPosition();
    pivot->SetScale(0);
    if (coveredModel)
        ShowModels(true);
}

void Title::ShowModels(bool isCovered)
{
    if (coveredModel)
        coveredModel->SetActive(isCovered);
    if (normalModel)
        normalModel->SetActive(!isCovered);
}

void Title::DoShow(bool snap)
{
    if (m_isShowing)
        return;
    m_isShowing = true;
    CancelInvoke(&Title::HideCover);
    Tween::KillAll(*pivot);
    if (snap)
        pivot->SetScale(1);
    else
        Tween::Scale(*pivot, Vec3::One, showDuration).SetEase(showEaseType);
    Vec3 offset = Location::Instance() ? Location::Instance()->environmentSettings.titlePivotOffset : Vec3();
    pivot->SetWorldPosition(m_initialPivotPos + offset);
    if (!coveredModel)
        return;
    if (revealEffects)
        revealEffects->SetActive(false);
    bool isCovered = Time::RealSinceStart() - m_lastRevealTime > minTimeBetweenReveals;
    ShowModels(isCovered);
    m_revealTimer = isCovered ? revealDelay : 0;
}

void Title::DoHide()
{
    if (!std::exchange(m_isShowing, false))
        return;
    Tween::KillAll(*pivot);
    Tween::Scale(*pivot, {}, hideDuration).SetEase(hideEaseType);
}

void Title::OnLateFrame()
{
    if (Ride::Now() && Ride::Now()->IsRunningOrStopped()) {
        DoHide();
        return;
    }
    if (!m_isShowing)
        return;
    if (m_revealTimer > 0) {
        m_revealTimer -= Time::Delta();
        if (m_revealTimer <= 0) {
            if (revealEffects)
                revealEffects->SetActive(true);
            Invoke(&Title::HideCover, CoverGoesAfter);
            m_lastRevealTime = Time::RealSinceStart();
        }
    }
    FitView();
}

void Title::FitView()
{
    Ref<MainCamera> main = MainCamera::Instance();
    if (!main)
        return;
    float fit = 1;
    float lift = 0;
    if (width > 0) {
        const Camera& camera = main->GetCamera();
        float away = pivot->WorldPosition().z - main->GetTransform().WorldPosition().z;
        float seen = std::fabs(camera.ViewportToWorld({1, 0.5f, away}).x - camera.ViewportToWorld({0, 0.5f, away}).x);
        fit = std::min(1.0f, seen / width);
        // Upright windows show much more of the sky. The name hangs there, not between the houses.
        lift = std::max(0.0f, seen / camera.Aspect() - seen * 9 / 16) * LiftWhenUpright;
    }
    flipNode->SetPosition({0, lift, 0});
    flipNode->SetScale({main->FlipHorizontal() ? -fit : fit, fit, fit});
}

} // namespace vantrel
