// What photos of the ride show over it: the offer round the hero, and the photo on paper.
#pragma once

#include "engine/gui/Pictures.h"
#include "engine/system/Range.h"
#include "engine/tween/Ease.h"
#include "presentation/audio/SoundKinds.h"
#include "ui/core/GUIPiece.h"

namespace vantrel {

class HoverRotate;

// The ring of the offer: runs empty, closes in on the hero and grows clear.
class GUIPiece_GameTrickShotTimer : public GUIPiece {
    COMPONENT(GUIPiece_GameTrickShotTimer, GUIPiece)
public:
    Needed<Sprite> timerFillSprite;
    Needed<Transform> followPlayerPivot;
    Needed<Panel> alphaWidget;
    Needed<Transform> scaleNode;
    float startScale = 2;
    Ease scaleEaseType = Ease::QuadOut;
    Needed<Widget> effectWidget;
    Ref<Object> uiPickupEffect;
    std::vector<Ref<Sound>> showSounds;
    // Real seconds.
    float showSoundDelay = 0.5f;

    // After the camera, which decides where the hero is seen.
    static constexpr int FrameOrder = 150;

protected:
    void OnShowing() override;
    void OnUpdate() override;
    void OnLateFrame() override;
    void OnHiding() override;

private:
    void PlayShowSound();
};

// The photo on paper: flies in, rests, and spins away. Small ones spin away by themselves.
class GUIPiece_GameTrickShotPhoto : public GUIPiece {
    COMPONENT(GUIPiece_GameTrickShotPhoto, GUIPiece)
public:
    Needed<Transform> photoPivot;
    // While it rests.
    Needed<HoverRotate> photoHover;
    Needed<TextureWidget> photo;
    Needed<Transform> photoShowNodeSmall, photoShowNodeLarge, photoHideNode;
    float photoShowTransitionDuration = 0.5f;
    float photoShowHoldDurationSmall = 1;
    float photoHideTransitionDuration = 0.5f;
    float photoShowScaleSmall = 0.35f;
    float photoShowScaleLarge = 0.8f;
    float photoHideScale = 0.1f;
    // Degrees a second, either way.
    FloatRange photoSpinSpeed;
    Ref<Sound> photoHideSound;

    void ShowPhoto(int screenshotId, bool isLargePhoto);
    void HidePhoto();

protected:
    void OnUpdate() override;
    void OnHiding() override;

private:
    void OnPhotoArrived();
    void OnPhotoGone();
    void ReleasePhoto();

    // -1 for none.
    int m_screenshotId = -1;
    bool m_isLargePhoto = false;
    bool m_isHidingPhoto = false;
    double m_spinStartTime = 0;
    float m_spinSpeed = 0;
};

} // namespace vantrel
