#include "ui/run/TrickShotPieces.h"

#include "core/GUIUtils.h"
#include "core/UnscaledTimeInvoker.h"
#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "engine/tween/Tween.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/Hover.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/run/TrickShotManager.h"

namespace vantrel {

FIELDS(GUIPiece_GameTrickShotTimer, timerFillSprite, followPlayerPivot, alphaWidget, scaleNode, startScale,
       scaleEaseType, effectWidget, uiPickupEffect, showSounds, showSoundDelay)
FIELDS(GUIPiece_GameTrickShotPhoto, photoPivot, photoHover, photo, photoShowNodeSmall, photoShowNodeLarge,
       photoHideNode, photoShowTransitionDuration, photoShowHoldDurationSmall, photoHideTransitionDuration,
       photoShowScaleSmall, photoShowScaleLarge, photoHideScale, photoSpinSpeed, photoHideSound)

void GUIPiece_GameTrickShotTimer::OnShowing()
{
    Super::OnShowing();
    scaleNode->SetScale(startScale);
    alphaWidget->SetAlpha(0);
    if (uiPickupEffect)
        GUIUtils::Instantiate(uiPickupEffect, effectWidget);
    UnscaledTimeInvoker::Invoke({this, &GUIPiece_GameTrickShotTimer::PlayShowSound}, showSoundDelay);
}

void GUIPiece_GameTrickShotTimer::PlayShowSound() { SoundManager::PlayRandomSound(showSounds, SoundGroup::UI); }

void GUIPiece_GameTrickShotTimer::OnHiding()
{
    Super::OnHiding();
    UnscaledTimeInvoker::Cancel({this, &GUIPiece_GameTrickShotTimer::PlayShowSound});
}

void GUIPiece_GameTrickShotTimer::OnUpdate()
{
    Super::OnUpdate();
    Ref<TrickShotManager> manager = TrickShotManager::Instance();
    float passed = manager ? InverseLerp(0, manager->offeringDuration, manager->OfferingTimer()) : 1;
    float eased = EaseRatio(scaleEaseType, passed);
    timerFillSprite->SetFillAmount(1 - passed);
    scaleNode->SetScale(Lerp(startScale, 1, eased));
    alphaWidget->SetAlpha(eased);
}

void GUIPiece_GameTrickShotTimer::OnLateFrame()
{
    if (const Player* player = Player::Instance())
        followPlayerPivot->SetPosition(GUIUtils::WorldToLocalPosition(player->LookAtPos(), GetTransform()));
}

// In mirrored rides the way ahead lies on the other side.
static Vec3 Beside(const Transform& node)
{
    const MainCamera* camera = MainCamera::Instance();
    Vec3 place = node.Position();
    return {camera && camera->FlipHorizontal() ? -place.x : place.x, place.y, place.z};
}

void GUIPiece_GameTrickShotPhoto::ShowPhoto(int screenshotId, bool isLargePhoto)
{
    ReleasePhoto();
    UnscaledTimeInvoker::Cancel({this, &GUIPiece_GameTrickShotPhoto::HidePhoto});
    Show();
    m_isHidingPhoto = false;
    m_screenshotId = screenshotId;
    m_isLargePhoto = isLargePhoto;
    if (Ref<ScreenshotManager> photos = ScreenshotManager::Instance())
        photos->LoadImage(*photo, screenshotId);
    photoHover->SetEnabled(false);
    for (Transform* node : {&photoHover->GetTransform(), photoPivot.Get()}) {
        node->SetPosition({});
        node->SetRotation({});
        node->SetScale(1);
    }
    Tween::KillAll(*photoPivot);
    const Transform& place = isLargePhoto ? *photoShowNodeLarge : *photoShowNodeSmall;
    float scale = isLargePhoto ? photoShowScaleLarge : photoShowScaleSmall;
    Tween::Position(*photoPivot, Beside(place), photoShowTransitionDuration).SetEase(Ease::QuadOut);
    Tween::Scale(*photoPivot, Vec3::One * scale, photoShowTransitionDuration)
        .SetEase(Ease::QuadOut)
        .OnDone(this, &GUIPiece_GameTrickShotPhoto::OnPhotoArrived);
}

void GUIPiece_GameTrickShotPhoto::OnPhotoArrived()
{
    photoHover->SetEnabled(true);
    if (!m_isLargePhoto)
        UnscaledTimeInvoker::Invoke({this, &GUIPiece_GameTrickShotPhoto::HidePhoto}, photoShowHoldDurationSmall);
}

void GUIPiece_GameTrickShotPhoto::HidePhoto()
{
    if (m_isHidingPhoto || !IsShowing())
        return;
    m_isHidingPhoto = true;
    m_spinStartTime = Time::RealSinceStart();
    m_spinSpeed = photoSpinSpeed.GetRandomValue() * (Random::Range(0, 2) == 0 ? -1.0f : 1.0f);
    SoundManager::PlaySound(photoHideSound, SoundGroup::UI);
    Tween::KillAll(*photoPivot);
    Tween::Position(*photoPivot, Beside(*photoHideNode), photoHideTransitionDuration).SetEase(Ease::QuadIn);
    Tween::Scale(*photoPivot, Vec3::One * photoHideScale, photoHideTransitionDuration)
        .SetEase(Ease::QuadIn)
        .OnDone(this, &GUIPiece_GameTrickShotPhoto::OnPhotoGone);
}

void GUIPiece_GameTrickShotPhoto::OnPhotoGone() { Hide(); }

void GUIPiece_GameTrickShotPhoto::OnUpdate()
{
    Super::OnUpdate();
    if (m_isHidingPhoto)
        photoPivot->SetRotation(Quat::Euler(0, 0, m_spinSpeed * float(Time::RealSinceStart() - m_spinStartTime)));
}

void GUIPiece_GameTrickShotPhoto::OnHiding()
{
    Super::OnHiding();
    ReleasePhoto();
}

void GUIPiece_GameTrickShotPhoto::ReleasePhoto()
{
    Ref<ScreenshotManager> photos = ScreenshotManager::Instance();
    if (photos && m_screenshotId != -1)
        photos->UnloadImage(*photo, m_screenshotId);
    m_screenshotId = -1;
}

} // namespace vantrel
