// Films: the ride goes on while the screen is recorded, then it stands still again and the film is shown.
#include "core/ReplayManager.h"
#include "engine/gui/Label.h"
#include "engine/language/Language.h"
#include "engine/system/Preferences.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePhoto.h"

namespace vantrel {

using Recorder = Quenlow::ReplayManager;

// Real seconds in which a recorder has to answer.
static constexpr float LongestAnswer = 5;

bool GUIScreen_GamePhoto::VideoMicEnabled() { return Preferences::GetInt(VideoMicEnabledKey) == 1; }
void GUIScreen_GamePhoto::SetVideoMicEnabled(bool enabled) { Preferences::SetInt(VideoMicEnabledKey, enabled); }

void GUIScreen_GamePhoto::ShowVideoDuration()
{
    if (size_t(m_videoDurationIndex) < videoDurations.size())
        videoDurationLabel->SetText(Language::Number(videoDurations[size_t(m_videoDurationIndex)]));
}

void GUIScreen_GamePhoto::OnVideoDurationClick(GUIButton&)
{
    if (m_stateMachine.State() != State::WaitingForUser || videoDurations.empty())
        return;
    m_videoDurationIndex = (m_videoDurationIndex + 1) % int(videoDurations.size());
    ShowVideoDuration();
}

void GUIScreen_GamePhoto::OnVideoMicClick(GUIButton& button)
{
    if (m_stateMachine.State() == State::WaitingForUser)
        SetVideoMicEnabled(button.IsSelected());
}

void GUIScreen_GamePhoto::OnTakeVideoClick(GUIButton&)
{
    if (m_stateMachine.State() != State::WaitingForUser || videoDurations.empty())
        return;
    m_stateMachine.SetState(State::PreparingRecording);
    m_currentTool = Tool::Rotate;
    touchInteraction->ApplyDragSettings(touchSettingsRotate);
    // Seen from behind the hero couldn't be steered.
    touchInteraction->ResetDrag(Clamp(m_rotateDrag.x, -videoRotateXLimit, videoRotateXLimit), m_rotateDrag.y);
    touchInteraction->GetObject().SetActive(false);
    if (!m_overridingLookAtPos)
        MainCamera::Instance()->SetEnableModelLookAt(false);
    HideControls();
    HideCrop(0);
    GUITransitionUtils::HideAll(viewTransitions);
    videoSplashTransition->Show();
}

void GUIScreen_GamePhoto::UpdateVideo(State state, float realTime)
{
    Ref<Recorder> recorder = Recorder::Instance();
    if (!recorder)
        return Cancel();
    if (state == State::PreparingRecording && realTime >= cropHideDuration) {
        m_hasStartedTwice = false;
        m_stateMachine.SetState(State::StartingRecording);
        recorder->StartRecording(VideoMicEnabled());
    } else if (state == State::StartingRecording && realTime >= LongestAnswer && !m_hasStartedTwice) {
        m_hasStartedTwice = true;
        recorder->StartRecording(VideoMicEnabled());
    } else if ((state == State::StoppingRecording || state == State::PreviewingRecording) && realTime > LongestAnswer) {
        Cancel();
    } else if (state == State::Recording) {
        UpdateRecording();
    }
}

void GUIScreen_GamePhoto::UpdateRecording()
{
    const Player* player = Player::Instance();
    if (!player || player->IsCaught())
        m_videoTimer = std::min(m_videoTimer, maxDeadRecordDuration);
    m_videoTimer -= Time::Delta();
    if (m_videoTimer <= 0)
        return StopRecording();
    if (m_overridingLookAtPos)
        LookWhereTouched();
    else
        MainCamera::Instance()->SetEnableModelLookAt(player && player->IsPerformingTrick());
    if (auto* game = GUIScreen::Get<GUIScreen_Game>())
        game->UpdatePlayerInput();
}

void GUIScreen_GamePhoto::OnGesture(GUIGestureType gesture)
{
    auto* game = GUIScreen::Get<GUIScreen_Game>();
    if (game && m_stateMachine.State() == State::Recording)
        game->OnGesture(gesture);
}

void GUIScreen_GamePhoto::StopRecording()
{
    m_timeStop.Hold();
    m_stateMachine.SetState(State::StoppingRecording);
    if (Ref<Recorder> recorder = Recorder::Instance())
        recorder->StopRecording();
}

void GUIScreen_GamePhoto::OnStopVideoClick(GUIButton&)
{
    if (m_stateMachine.State() == State::Recording)
        StopRecording();
}

void GUIScreen_GamePhoto::OnStartRecordingFinished(const std::string& error)
{
    if (m_stateMachine.State() != State::StartingRecording)
        return;
    if (!error.empty())
        return Cancel();
    m_timeStop.Release();
    videoSplashTransition->Hide();
    videoRecordingTransition->Show();
    SoundManager::DuckChannel(DuckGroup::World, AudioDuckGroupName(), 1);
    SoundManager::SetMusicLowpass(Name(), false);
    m_videoTimer = float(videoDurations[size_t(m_videoDurationIndex)]);
    m_stateMachine.SetState(State::Recording);
}

void GUIScreen_GamePhoto::OnStopRecordingFinished(const std::string& error)
{
    Ref<Recorder> recorder = Recorder::Instance();
    if (m_stateMachine.State() != State::StoppingRecording)
        return;
    if (!error.empty() || !recorder)
        return Cancel();
    videoRecordingTransition->Hide();
    videoSplashTransition->Show();
    if (SoundManager* sounds = SoundManager::Instance())
        sounds->SetMusicVolumeScale(0);
    SoundManager::DuckChannel(DuckGroup::World, AudioDuckGroupName(), 0);
    m_stateMachine.SetState(State::PreviewingRecording);
    recorder->PreviewRecording();
}

void GUIScreen_GamePhoto::OnPreviewRecordingFinished(const std::string&)
{
    if (m_stateMachine.State() == State::PreviewingRecording)
        Cancel();
}

} // namespace vantrel
