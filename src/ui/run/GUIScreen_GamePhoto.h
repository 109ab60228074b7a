// The ride stands still and the camera goes round the hero. What lies within the frame becomes a photo, or what happens
// next becomes a short film where the screen can be recorded. After a trick the game takes the photo by itself.
#pragma once

#include "core/ScreenEvents.h"
#include "core/SimpleStateMachine.h"
#include "core/TimeScaleManager.h"
#include "engine/system/Range.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUITransition.h"
#include "ui/run/HandsAtRest.h"

namespace vantrel {

class GUIScreen_GamePhoto : public GUIScreen {
    COMPONENT(GUIScreen_GamePhoto, GUIScreen)
public:
    enum class State {
        WaitingForUser,
        BeforeShot,
        WaitingForShot,
        WaitingForShare,
        SharingPhoto,
        HidingPhoto,
        PreparingRecording,
        StartingRecording,
        Recording,
        StoppingRecording,
        PreviewingRecording,
    };
    enum class Tool { None, Rotate, Pan, Eye, Zoom };

    static constexpr const char* VideoMicEnabledKey = "video_mic_enabled";

    Ease initialCameraEaseType = Ease::QuintOut;
    float initialCameraEaseDuration = 0.5f;
    // Where the hero is seen while the pause lies over the picture, in shares of it: beside its menu.
    Vec2 pauseCentre{0.5f, 0.5f};

    // The square that is taken. It narrows from the whole width of the canvas.
    Needed<Widget> viewWidget;
    GUITransitions viewTransitions;
    Vec3 cropShowPosition{-150, 0, 0};
    Vec3 cropHidePosition;
    float cropShowDuration = 1;
    float cropHideDuration = 0.8f;
    Ease cropShowEaseType = Ease::CubicInOut;
    Ease cropHideEaseType = Ease::QuintOut;

    Needed<GUIButton> cancelButton;
    Needed<GUITouchInteraction> touchInteraction;
    // As the drag settings of touchInteraction are called.
    std::string touchSettingsRotate = "rotate";
    std::string touchSettingsPan = "pan";
    // Where photos begin, and how those are framed that the game takes. Degrees, shares of what can be reached, zoom.
    FloatRange automaticOrbitPitchRange{-5, 10};
    FloatRange automaticOrbitYawRange{-30, 5};
    float minPan = 1;
    FloatRange automaticPanXRange{-0.75f, 0.75f};
    FloatRange automaticPanYRange{-0.75f, 0.75f};
    // Where the camera is, at zoom 1.
    float defaultZ = -20;
    FloatRange automaticZoomRange{0.4f, 2};

    Needed<GUIButton> takePhotoButton, rotateButton, panButton, eyeButton, zoomButton;
    // The tool that keys or a pad have in hand.
    Needed<Sprite> cameraToolSprite;
    Needed<GUITransition> cameraToolTransition;
    GUITransitions cameraControlsTransitions;

    // Seconds.
    std::vector<int> videoDurations;
    int defaultVideoDurationIndex = 0;
    // Seconds for which a film still goes on at most once the hero has been caught.
    float maxDeadRecordDuration = 2;
    Needed<Label> videoDurationLabel;
    Needed<GUIButton> videoDurationButton, videoMicButton, takeVideoButton, stopVideoButton;
    // Degrees to each side.
    float videoRotateXLimit = 20;
    GUITransitions videoControlsTransitions;
    Needed<GUITransition> videoSplashTransition, videoRecordingTransition;

    Needed<GUITransition> flashTransition;
    // Real seconds in which it closes behind a photo that the game has taken.
    float automaticTransitionDuration = 0.15f;
    std::vector<Ref<Sound>> focusSounds, shootSounds, quietCameraSounds, loudCameraSounds;
    // The least movement that is heard.
    float panNoiseThreshold = 0.03f;
    float rotateNoiseThreshold = 1;
    float zoomNoiseThreshold = 0.01f;

    Needed<GUIButton> shareButton, continueButton;
    GUITransitions shareTransitions;
    Needed<GUITransition> shareWaitTransition;

    static constexpr auto& BeforePhotoTaken = ScreenEvents::BeforePhotoTaken;
    static constexpr auto& PhotoTaken = ScreenEvents::PhotoTaken;
    static inline StaticEvent<> PhotoCancelled;

    // Call it before the screen opens.
    void SetIsAutomaticPhoto(bool isAutomatic);
    bool IsAutomaticPhoto() const { return m_isAutomaticPhoto; }
    // Such a photo is coming, there or going. The ride is seen all along, and so are its buttons.
    static bool IsPassing();
    State CurrentState() const { return m_stateMachine.State(); }
    Tool CurrentTool() const { return m_currentTool; }
    static bool VideoMicEnabled();
    static void SetVideoMicEnabled(bool enabled);

    // The pause looks at the hero in the same way.
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool UseCameraShake() const override { return false; }
    CameraTarget GetAutomaticCameraTarget();
    bool OnBack() override;
    void OnGesture(GUIGestureType gesture) override;

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override;
    void OnClosing() override;
    void OnClosed() override;

private:
    // What has moved since the lens was heard last.
    struct Noises {
        bool pan = false;
        bool rotate = false;
        bool zoom = false;
        // When the next hum may begin, by the real clock.
        double nextQuiet = 0;
        double nextLoud = 0;
    };

    void BeginPausePhoto();
    void ArrangeTools(ControlScheme scheme);
    void ShowControls();
    void HideControls();
    void ShowCrop();
    void HideCrop(float initialDelay);
    void OnSchemeChanged(ControlScheme scheme);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void Cancel();

    void UpdateKeys();
    void OnTakePhotoClick(GUIButton& button);
    void TakePhoto();
    void OnScreenshotTaken(int screenshotId);
    void OnShareButtonClicked(GUIButton& button);
    void OnContinueButtonClicked(GUIButton& button);
    void OnShareFinished();
    void HidePhoto();

    // PhotoCamera.cpp
    const CameraTarget& UpdateCameraTarget(Vec2 centre);
    void BeginComposition();
    void OnToolClicked(GUIButton& button);
    bool OnToolNavigate(GUIButton& button, GUINavigationDir direction, bool isRepeat);
    void HideCameraToolTransition();
    void UpdateTool();
    void SteerByKeys();
    void LookWhereTouched();
    void UpdateSounds();

    // PhotoVideo.cpp
    void OnTakeVideoClick(GUIButton& button);
    void OnVideoDurationClick(GUIButton& button);
    void OnVideoMicClick(GUIButton& button);
    void OnStopVideoClick(GUIButton& button);
    void ShowVideoDuration();
    void UpdateVideo(State state, float realTime);
    void UpdateRecording();
    void StopRecording();
    void OnStartRecordingFinished(const std::string& error);
    void OnStopRecordingFinished(const std::string& error);
    void OnPreviewRecordingFinished(const std::string& error);

    SimpleStateMachine<State> m_stateMachine;
    bool m_isAutomaticPhoto = false;
    float m_usualTransitionDuration = 0;
    int m_screenshotId = 0;
    // Number of the photo that is waited for. An earlier one that comes late is ignored.
    int m_shotNumber = 0;

    Tool m_currentTool = Tool::None;
    CameraTarget m_cameraTarget;
    // The window's width when the frame was made for it.
    int m_croppedWidth = 0;
    Vec2 m_rotateDrag;
    Vec2 m_panDrag;
    float m_previousZoom = 1;
    bool m_overridingLookAtPos = false;
    Noises m_noises;

    int m_videoDurationIndex = 0;
    float m_videoTimer = 0;
    bool m_hasStartedTwice = false;
    HandsAtRest m_hands;
    TimeStop m_timeStop{"game_photo"};
};

} // namespace vantrel
