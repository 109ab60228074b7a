// From opening to the photo. The camera stands in PhotoCamera.cpp, films in PhotoVideo.cpp.
#include "ui/run/GUIScreen_GamePhoto.h"

#include "core/AnalyticsManager.h"
#include "core/GUIUtils.h"
#include "core/ReplayManager.h"
#include "engine/content/Fields.h"
#include "engine/gui/Label.h"
#include "engine/system/Log.h"
#include "engine/tween/Tween.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/photos/ScreenshotManager.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/HUDPieces.h"
#include "ui/run/TrickShotPieces.h"

namespace vantrel {

FIELDS(GUIScreen_GamePhoto, initialCameraEaseType, initialCameraEaseDuration, pauseCentre, viewWidget, viewTransitions,
       cropShowPosition, cropHidePosition, cropShowDuration, cropHideDuration, cropShowEaseType, cropHideEaseType,
       cancelButton, touchInteraction, touchSettingsRotate, touchSettingsPan, automaticOrbitPitchRange,
       automaticOrbitYawRange, minPan, automaticPanXRange, automaticPanYRange, defaultZ, automaticZoomRange,
       takePhotoButton, rotateButton, panButton, eyeButton, zoomButton, cameraToolSprite, cameraToolTransition,
       cameraControlsTransitions, videoDurations, defaultVideoDurationIndex, maxDeadRecordDuration, videoDurationLabel,
       videoDurationButton, videoMicButton, takeVideoButton, stopVideoButton, videoRotateXLimit,
       videoControlsTransitions, videoSplashTransition, videoRecordingTransition, flashTransition,
       automaticTransitionDuration, focusSounds, shootSounds, quietCameraSounds, loudCameraSounds, panNoiseThreshold,
       rotateNoiseThreshold, zoomNoiseThreshold, shareButton, continueButton, shareTransitions, shareWaitTransition)

// Real seconds.
static constexpr float LongestShot = 3;

static bool CanRecord()
{
    Ref<Quenlow::ReplayManager> recorder = Quenlow::ReplayManager::Instance();
    return recorder && recorder->IsAvailable();
}

void GUIScreen_GamePhoto::OnCreated()
{
    Super::OnCreated();
    m_usualTransitionDuration = minTransitionDuration;
    m_videoDurationIndex = defaultVideoDurationIndex;
    ShowVideoDuration();
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_GamePhoto::OnStateUpdated);
    ListenForLife(takePhotoButton->Clicked, &GUIScreen_GamePhoto::OnTakePhotoClick);
    for (GUIButton* tool : {rotateButton.Get(), panButton.Get(), eyeButton.Get(), zoomButton.Get()}) {
        ListenForLife(tool->Clicked, &GUIScreen_GamePhoto::OnToolClicked);
        tool->CustomNavigate = {this, &GUIScreen_GamePhoto::OnToolNavigate};
    }
    ListenForLife(cancelButton->Clicked, [](GUIButton&) { GUIScreenManager::OnBack(); });
    ListenForLife(takeVideoButton->Clicked, &GUIScreen_GamePhoto::OnTakeVideoClick);
    ListenForLife(videoDurationButton->Clicked, &GUIScreen_GamePhoto::OnVideoDurationClick);
    ListenForLife(videoMicButton->Clicked, &GUIScreen_GamePhoto::OnVideoMicClick);
    ListenForLife(stopVideoButton->Clicked, &GUIScreen_GamePhoto::OnStopVideoClick);
    ListenForLife(shareButton->Clicked, &GUIScreen_GamePhoto::OnShareButtonClicked);
    ListenForLife(continueButton->Clicked, &GUIScreen_GamePhoto::OnContinueButtonClicked);
    viewWidget->GetTransform().SetPosition(cropHidePosition);
}

// Photos that the game takes by itself last but a moment, and what stands in the ride's picture stays there.
void GUIScreen_GamePhoto::SetIsAutomaticPhoto(bool isAutomatic)
{
    m_isAutomaticPhoto = isAutomatic;
    minTransitionDuration = isAutomatic ? automaticTransitionDuration : m_usualTransitionDuration;
    const GUIScreen* ride = GUIScreen::Get<GUIScreen_Game>();
    pieces = isAutomatic && ride ? ride->pieces : std::vector<Ref<GUIPiece>>();
}

bool GUIScreen_GamePhoto::IsPassing()
{
    const auto* screen = GUIScreen::Get<GUIScreen_GamePhoto>();
    return screen && screen->m_isAutomaticPhoto && (screen->IsOpen() || screen->IsTransitioning());
}

void GUIScreen_GamePhoto::OnOpening()
{
    // The ride's music goes on through photos that the game takes by itself.
    Ref<Sound> ownMusic = music;
    if (m_isAutomaticPhoto)
        music = nullptr;
    Super::OnOpening();
    ScreenEvents::IsPhotoOpen = true;
    music = ownMusic;

    m_timeStop.Hold();
    MainCamera::LetModelsLook(true);
    m_overridingLookAtPos = false;
    m_rotateDrag = m_panDrag = {};
    m_noises = {};
    touchInteraction->GetObject().SetActive(!m_isAutomaticPhoto);
    viewWidget->GetObject().SetActive(!m_isAutomaticPhoto);
    if (!m_isAutomaticPhoto)
        BeginPausePhoto();
    m_stateMachine.SetState(m_isAutomaticPhoto ? State::BeforeShot : State::WaitingForUser, true);
    using Recorder = Quenlow::ReplayManager;
    Listen(Recorder::StartRecordingFinished, &GUIScreen_GamePhoto::OnStartRecordingFinished);
    Listen(Recorder::StopRecordingFinished, &GUIScreen_GamePhoto::OnStopRecordingFinished);
    Listen(Recorder::PreviewRecordingFinished, &GUIScreen_GamePhoto::OnPreviewRecordingFinished);
    Listen(Controls::SchemeChanged, &GUIScreen_GamePhoto::OnSchemeChanged);
}

void GUIScreen_GamePhoto::BeginPausePhoto()
{
    AnalyticsManager::SendEvent("photo_open");
    m_hands.Begin();
    m_noises = {true, true, true, Time::RealSinceStart(), Time::RealSinceStart()};
    if (auto* piece = GUIPiece::Get<GUIPiece_GamePauseToggle>())
        piece->Hide();
    if (auto* piece = GUIPiece::Get<GUIPiece_Commentator>())
        piece->Hide();
    ShowCrop();
    BeginComposition();
    videoMicButton->SetSelected(VideoMicEnabled());
    ArrangeTools(Controls::Scheme());
}

// By touch one tool is always in use. By keys and pads the buttons come first, and a tool takes over when it is chosen.
void GUIScreen_GamePhoto::ArrangeTools(ControlScheme scheme)
{
    bool isTouch = scheme == ControlScheme::Touch;
    m_currentTool = isTouch ? Tool::Rotate : Tool::None;
    for (GUIButton* tool : {rotateButton.Get(), panButton.Get(), eyeButton.Get(), zoomButton.Get()}) {
        tool->toggleMode = isTouch ? GUIButton::ToggleMode::StickyToggle : GUIButton::ToggleMode::Toggle;
        tool->SetSelected(isTouch && tool == rotateButton);
    }
    touchInteraction->ApplyDragSettings(touchSettingsRotate);
    touchInteraction->ResetDrag(m_rotateDrag.x, m_rotateDrag.y);
    cameraToolTransition->Hide();
    ShowControls();
}

void GUIScreen_GamePhoto::OnSchemeChanged(ControlScheme scheme)
{
    if (IsOpen() && !m_isAutomaticPhoto && m_stateMachine.State() == State::WaitingForUser)
        ArrangeTools(scheme);
}

void GUIScreen_GamePhoto::ShowControls()
{
    GUITransitionUtils::ShowAll(cameraControlsTransitions);
    bool isTouch = Controls::Scheme() == ControlScheme::Touch;
    for (auto [button, isThere] :
         {std::pair(eyeButton.Get(), isTouch), {cancelButton.Get(), isTouch}, {zoomButton.Get(), !isTouch}})
        if (auto* transition = button->GetComponent<GUITransition>(); transition && !isThere)
            transition->SnapHide();
    if (CanRecord())
        GUITransitionUtils::ShowAll(videoControlsTransitions);
}

void GUIScreen_GamePhoto::HideControls()
{
    GUITransitionUtils::HideAll(cameraControlsTransitions);
    GUITransitionUtils::HideAll(videoControlsTransitions);
}

void GUIScreen_GamePhoto::ShowCrop()
{
    Widget& view = *viewWidget;
    int width = m_croppedWidth = GUIUtils::UIWidth(), side = std::min(width, GUIUtils::UIHeight());
    // A window that is hardly wider than the frame leaves it no room to move.
    float room = float(width - side) / 2;
    Vec3 place{Clamp(cropShowPosition.x, -room, room), cropShowPosition.y, cropShowPosition.z};
    Tween::KillAll(view);
    Tween::KillAll(view.GetTransform());
    view.GetTransform().SetPosition(cropHidePosition);
    view.SetSize(width, side);
    Tween::Value(view, &Widget::Width, &Widget::SetWidth, side, cropShowDuration).SetEase(cropShowEaseType);
    Tween::Position(view.GetTransform(), place, cropShowDuration).SetEase(cropShowEaseType);
    GUITransitionUtils::ShowAll(viewTransitions);
}

void GUIScreen_GamePhoto::HideCrop(float initialDelay)
{
    Widget& view = *viewWidget;
    Tween::KillAll(view);
    Tween::KillAll(view.GetTransform());
    Tween::Value(view, &Widget::Width, &Widget::SetWidth, GUIUtils::UIWidth(), cropHideDuration)
        .SetEase(cropHideEaseType)
        .SetDelay(initialDelay);
    Tween::Position(view.GetTransform(), cropHidePosition, cropHideDuration)
        .SetEase(cropHideEaseType)
        .SetDelay(initialDelay);
}

void GUIScreen_GamePhoto::OnUpdate()
{
    UpdateSounds();
    if (!m_isAutomaticPhoto) {
        UpdateKeys();
    } else if (auto* game = GUIScreen::Get<GUIScreen_Game>()) {
        // The ride stands still for a moment, but the player doesn't: what he presses happens when it goes on.
        game->UpdatePlayerInput();
        if (Controls::WentDown(Actions::Pause) || Controls::WentDown(Actions::Back))
            game->PauseSoon();
    }
    m_stateMachine.UpdateState();
}

void GUIScreen_GamePhoto::UpdateKeys()
{
    // Puts the tool down: nothing else is there to be pressed, and a player with a single key has none that goes back.
    if (cameraToolTransition->IsShowing() &&
        (Controls::WentDown(Actions::JumpKey) || Controls::WentDown(Actions::Submit)))
        return HideCameraToolTransition();
    m_hands.PressByJumpKey();
    // The key that has opened this screen takes the photo, too, whatever tool is in hand.
    if (GUIScreenManager::IsBlocked() || !Controls::WentDown(Actions::Special))
        return;
    if (cameraToolTransition->IsShowing())
        HideCameraToolTransition();
    OnTakePhotoClick(*takePhotoButton);
}

void GUIScreen_GamePhoto::OnClosing()
{
    Super::OnClosing();
    ScreenEvents::IsPhotoOpen = false;
    if (MainCamera* camera = MainCamera::Instance()) {
        camera->ClearModelLookAtFixed();
        camera->SetEnableModelLookAt(false);
    }
    m_rotateDrag = m_panDrag = {};
    touchInteraction->Reset();
    HideCrop(0);
    SoundManager::DuckChannel(DuckGroup::World, AudioDuckGroupName(), 1);
    SoundManager::SetMusicLowpass(Name(), false);
    if (SoundManager* sounds = SoundManager::Instance())
        sounds->SetMusicVolumeScale(1);
    using Recorder = Quenlow::ReplayManager;
    Unlisten(Recorder::StartRecordingFinished, &GUIScreen_GamePhoto::OnStartRecordingFinished);
    Unlisten(Recorder::StopRecordingFinished, &GUIScreen_GamePhoto::OnStopRecordingFinished);
    Unlisten(Recorder::PreviewRecordingFinished, &GUIScreen_GamePhoto::OnPreviewRecordingFinished);
    if (Ref<Recorder> recorder = Recorder::Instance()) {
        if (recorder->IsRecording())
            recorder->StopRecording();
        recorder->DiscardRecording();
    }
}

void GUIScreen_GamePhoto::OnClosed()
{
    // Back in its place, as the pause looks through the same frame.
    Tween::KillAll(viewWidget->GetTransform());
    viewWidget->GetTransform().SetPosition(cropHidePosition);
    Super::OnClosed();
    m_timeStop.Release();
}

bool GUIScreen_GamePhoto::OnBack()
{
    State state = m_stateMachine.State();
    // What is taken counts, also when the player doesn't look at it any longer.
    if (state == State::WaitingForShare)
        HidePhoto();
    if (state == State::WaitingForShare || state == State::SharingPhoto || state == State::HidingPhoto)
        return true;
    if (cameraToolTransition->IsShowing())
        HideCameraToolTransition();
    else
        PhotoCancelled.Raise();
    return true;
}

void GUIScreen_GamePhoto::Cancel()
{
    // In this state nothing cancels again, however long the screen takes to close.
    m_stateMachine.SetState(State::WaitingForUser);
    PhotoCancelled.Raise();
}

void GUIScreen_GamePhoto::OnStateUpdated(State state, float realTime, float)
{
    switch (state) {
    case State::WaitingForUser:
        UpdateTool();
        // The player may have resized the window, or turned the device in his hands.
        if (!m_isAutomaticPhoto && m_croppedWidth != GUIUtils::UIWidth())
            ShowCrop();
        break;
    case State::BeforeShot:
        if (GUITransitionUtils::AreAllHidden(cameraControlsTransitions))
            TakePhoto();
        break;
    case State::WaitingForShot:
        if (realTime > LongestShot) {
            Log::Warning("Screenshot timed out");
            Cancel();
        }
        break;
    case State::HidingPhoto: {
        auto* photo = GUIPiece::Get<GUIPiece_GameTrickShotPhoto>();
        bool isSeen = !m_isAutomaticPhoto && photo && (photo->IsShowing() || photo->IsHiding());
        if (GUIScreenManager::IsBlocked() || isSeen)
            break;
        m_stateMachine.SetState(State::WaitingForUser);
        PhotoTaken.Raise(m_screenshotId);
        break;
    }
    case State::WaitingForShare:
    case State::SharingPhoto: break;
    default: UpdateVideo(state, realTime);
    }
}

void GUIScreen_GamePhoto::OnTakePhotoClick(GUIButton&)
{
    if (m_stateMachine.State() != State::WaitingForUser)
        return;
    AnalyticsManager::SendEvent("photo_take");
    SoundManager::PlayRandomSound(focusSounds, SoundGroup::UI);
    touchInteraction->GetObject().SetActive(false);
    HideControls();
    m_stateMachine.SetState(State::BeforeShot);
}

void GUIScreen_GamePhoto::TakePhoto()
{
    m_stateMachine.SetState(State::WaitingForShot);
    Ref<ScreenshotManager> photos = ScreenshotManager::Instance();
    if (!photos)
        return;
    float offset = m_isAutomaticPhoto ? 0 : viewWidget->GetTransform().Position().x / float(GUIUtils::UIWidth());
    ScreenshotManager::CameraTargetCallback target;
    if (m_isAutomaticPhoto && Player::Instance())
        target = {this, &GUIScreen_GamePhoto::GetAutomaticCameraTarget};
    BeforePhotoTaken.Raise();
    int number = ++m_shotNumber;
    photos->TakeScreenshot({this,
                            [this, number](int screenshotId) {
                                if (number == m_shotNumber)
                                    OnScreenshotTaken(screenshotId);
                            }},
                           offset, target);
}

void GUIScreen_GamePhoto::OnScreenshotTaken(int screenshotId)
{
    if (!IsOpen() || m_stateMachine.State() != State::WaitingForShot)
        return;
    // The photo couldn't be kept, and there is nothing to wait for.
    if (screenshotId == 0)
        return Cancel();
    m_screenshotId = screenshotId;
    flashTransition->SnapShow();
    flashTransition->Hide();
    HideCrop(0.1f);
    SoundManager::PlayRandomSound(shootSounds, SoundGroup::UI);
    bool canShare = !m_isAutomaticPhoto && ScreenshotManager::IsSharingAvailable();
    if (canShare) {
        GUITransitionUtils::HideAll(viewTransitions);
        GUITransitionUtils::ShowAll(shareTransitions);
    }
    if (auto* photo = GUIPiece::Get<GUIPiece_GameTrickShotPhoto>())
        photo->ShowPhoto(screenshotId, canShare);
    m_stateMachine.SetState(canShare ? State::WaitingForShare : State::HidingPhoto);
}

void GUIScreen_GamePhoto::HidePhoto()
{
    GUITransitionUtils::HideAll(shareTransitions);
    if (auto* photo = GUIPiece::Get<GUIPiece_GameTrickShotPhoto>())
        photo->HidePhoto();
    m_stateMachine.SetState(State::HidingPhoto);
}

void GUIScreen_GamePhoto::OnShareButtonClicked(GUIButton&)
{
    Ref<ScreenshotManager> photos = ScreenshotManager::Instance();
    if (m_stateMachine.State() != State::WaitingForShare || !photos)
        return;
    GUITransitionUtils::HideAll(shareTransitions);
    shareWaitTransition->Show();
    m_stateMachine.SetState(State::SharingPhoto);
    photos->ShareScreenshot(m_screenshotId, {this, &GUIScreen_GamePhoto::OnShareFinished});
}

void GUIScreen_GamePhoto::OnShareFinished()
{
    shareWaitTransition->Hide();
    if (m_stateMachine.State() == State::SharingPhoto)
        HidePhoto();
}

void GUIScreen_GamePhoto::OnContinueButtonClicked(GUIButton&)
{
    if (m_stateMachine.State() == State::WaitingForShare)
        HidePhoto();
}

} // namespace vantrel
