// The eye of the world. It never decides where to look: late in every frame it asks those who may direct it, the
// screens, the top one first, and the first that answers owns it. A new one gets the pose that is in view, to ease on
// from there.
#pragma once

#include "core/Singleton.h"
#include "engine/content/Layers.h"
#include "engine/content/Unused.h"
#include "engine/system/Range.h"
#include "engine/tween/Tween.h"
#include "presentation/camera/CameraTarget.h"

namespace engine {
class AnimationClip;
class AudioListener;
class Camera;
class ClipPlayer;
} // namespace engine

namespace vantrel {

// How the camera works on rides in one world.
class CameraSettings : public Component {
    COMPONENT(CameraSettings, Component)
public:
    Unused<float> lookAheadDistance{15};
    float lookAheadCollisionRadius = 0.5f;
    float lookAheadTime = 1;
    int lookAheadSamples = 3;
    float lookAheadHeightStartRatio = 0.5f;
    float heightAboveFloorFilter = 4;
    float terrainHeightMin = 0;
    float terrainHeightMax = 50;
    LayerMask terrainHeightLayerMask;
    FloatRange introDistanceTransition;
    float threatCloseDistance = 20;
    float threatFarDistance = 100;
    float threatDistanceFilter = 4;
    CameraTargetSettings loading, groundIntro, groundThreatClose, groundThreatFar, airIntro, airThreatClose,
        airThreatFar, threat;
};

// A rig that clips move and screens follow.
class CameraTransitionHelper : public Component {
    COMPONENT(CameraTransitionHelper, Component)
public:
    Vec3 offset{0, 0, -50};
    Vec2 centre{0.5f, 0.5f};
    Vec3 rotation;
    float fovScale = 1;

    void Play(AnimationClip& clip, float speed);
    void Stop();
    bool IsPlaying() const;
    // How much of the clip has played; 1 when none plays.
    float AnimationRatio() const;

protected:
    void OnCreated() override;

private:
    Ref<ClipPlayer> m_animation;
};

class MainCamera : public Singleton<MainCamera> {
    COMPONENT(MainCamera, Singleton<MainCamera>)
public:
    // After all that moves, before what is drawn by it.
    static constexpr int FrameOrder = 100;

    // Degrees from the lower edge to the upper one.
    float defaultFOV = 26.56f;
    float maxFOV = 50;
    // The camera never stands further back.
    float minOffsetZ = -100;
    Ref<AudioListener> audioListener;
    Vec3 audioListenerOffset{0, 0, -10};
    Ref<CameraTransitionHelper> transitionHelper;
    Ref<Camera> skyCamera;
    float flipTweenDuration = 1;
    Ease flipTweenEaseType = Ease::QuadInOut;
    float headLookAtOffset = -3;

    static inline StaticEvent<Vec3, bool> ModelLookAtUpdated;
    static inline StaticEvent<> ModelLookAtDisabled;

    // Who may direct the camera, from 0 on in the order in which they are asked; null behind the last one. The stack of
    // screens sets it.
    static inline CameraDirector* (*GetDirector)(int index) = [](int) -> CameraDirector* { return nullptr; };

    Camera& GetCamera() const;
    const CameraTarget& Target() const { return m_target; }
    bool IsDirectedBy(const CameraDirector& director) const { return m_director == &director; }
    void UpdateAll(float deltaTime);
    // Ends every easing at once.
    void Snap();
    // Weaker ones never cut a stronger one short.
    void Shake(float duration, float magnitude);

    // 1, or -1 for a mirrored picture.
    float HPerspScale() const { return m_hPerspScale; }
    void SetHPerspScale(float scale) { m_hPerspScale = scale; }
    float VPerspScale() const { return m_vPerspScale; }
    void SetVPerspScale(float scale) { m_vPerspScale = scale; }
    bool FlipHorizontal() const { return m_flipHorizontal; }
    void SetFlipHorizontal(bool flip);
    void SnapFlipHorizontal(bool state);
    bool FlipVertical() const { return m_flipVertical; }
    void SetFlipVertical(bool flip);
    bool RevertBackfacing() const { return (m_hPerspScale < 0) != (m_vPerspScale < 0); }

    bool IsDrawingEnabled() const;
    void SetDrawingEnabled(bool enabled);
    bool IsAudioListenerEnabled() const;
    void SetAudioListenerEnabled(bool enabled);

    // Heads of models turn towards the camera, or towards a fixed point.
    bool EnableModelLookAt() const { return m_enableModelLookAt; }
    void SetEnableModelLookAt(bool enable);
    // The same for the camera that there is, if any.
    static void LetModelsLook(bool enable)
    {
        if (MainCamera* camera = Instance())
            camera->SetEnableModelLookAt(enable);
    }
    void SetModelLookAtFixed(Vec3 worldPos);
    void ClearModelLookAtFixed() { m_isModelLookAtFixed = false; }
    // The place in the world under a point of the screen, a little nearer to the viewer than the head that is to look
    // there.
    Vec3 ProjectScreenLookAtPos(Vec2 screenPos, Vec3 head) const;

    // How much of the world the widest view can show at a depth.
    void GetMaximumWorldWidth(float posZ, int& leftWidth, int& rightWidth) const;
    float GetMaximumWorldHeight(float posZ) const;
    // What is seen now.
    int GetCameraLeftPosX(float posZ) const;
    int GetCameraRightPosX(float posZ) const;

    // Takes the camera elsewhere for a single picture, and back.
    void SnapToTemporaryTarget(const CameraTarget& target);
    void RevertFromTemporaryTarget();

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void UpdateTarget(float deltaTime);
    void AskDirectors(float deltaTime);
    Vec3 UpdateShakeOffset(float deltaTime);
    void SetFieldOfView(const CameraTarget& target);
    void UpdatePerspective(const CameraTarget& target);
    void UpdateModelLookAt(bool snap);
    void ClearShake();
    void Flip(bool& flag, bool flip, Tween& tween, float (MainCamera::*get)() const, void (MainCamera::*set)(float));
    float EdgeAt(float viewportX, float posZ) const;
    void OnLocationLoaded();
    void OnOriginChanged(Vec3 offset);

    Ref<Camera> m_camera;
    CameraTarget m_target;
    float m_shakeTimer = 0;
    float m_shakeDuration = 1;
    float m_shakeMagnitude = 0;
    bool m_snapNextUpdate = false;

    Ref<CameraDirector> m_director;
    float m_directorElapsedTime = 0;
    CameraTarget m_directorInitialTarget;

    Vec3 m_temporaryTargetOldPos;
    Quat m_temporaryTargetOldRotation;

    bool m_enableModelLookAt = false;
    Vec3 m_modelLookAtPos;
    bool m_isModelLookAtFixed = false;

    float m_hPerspScale = 1;
    float m_vPerspScale = 1;
    bool m_flipHorizontal = false;
    bool m_flipVertical = false;
    Tween m_horizontalFlipTween;
    Tween m_verticalFlipTween;
};

} // namespace vantrel
