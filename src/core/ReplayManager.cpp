#include "core/ReplayManager.h"

#include "engine/content/Fields.h"
#include "engine/system/EnumNames.h"

namespace Quenlow {

using namespace engine;

FIELDS(ReplayManager)
FIELDS(ReplayManager_None)
FIELDS(ReplayManager_Test, testEnabled, startRecordingDelay, startRecordingError, stopRecordingDelay,
       stopRecordingError, previewRecordingDelay, previewRecordingError)

void ReplayManager_Test::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateUpdated, &ReplayManager_Test::OnStateUpdated);
    m_stateMachine.SetState(State::None);
}

std::string ReplayManager_Test::InvalidState() const
{
    return Concat("Invalid test state: ", EnumName(m_stateMachine.State()));
}

void ReplayManager_Test::StartRecording(bool)
{
    if (m_stateMachine.State() == State::None)
        m_stateMachine.SetState(State::StartingRecording);
    else
        HandleStartRecordingFinished(InvalidState());
}

void ReplayManager_Test::StopRecording()
{
    if (!IsRecording())
        return HandleStopRecordingFinished(InvalidState());
    m_hasTestRecording = true;
    m_stateMachine.SetState(State::StoppingRecording);
}

void ReplayManager_Test::PreviewRecording()
{
    if (m_stateMachine.State() != State::None)
        HandlePreviewRecordingFinished(InvalidState());
    else if (!m_hasTestRecording)
        HandlePreviewRecordingFinished("No test recording to preview");
    else
        m_stateMachine.SetState(State::PreviewingRecording);
}

void ReplayManager_Test::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::StartingRecording && realTime >= startRecordingDelay) {
        m_stateMachine.SetState(startRecordingError.empty() ? State::Recording : State::None);
        HandleStartRecordingFinished(startRecordingError);
    } else if (state == State::StoppingRecording && realTime >= stopRecordingDelay) {
        m_stateMachine.SetState(State::None);
        HandleStopRecordingFinished(stopRecordingError);
    } else if (state == State::PreviewingRecording && realTime >= previewRecordingDelay) {
        m_stateMachine.SetState(State::None);
        HandlePreviewRecordingFinished(previewRecordingError);
    }
}

} // namespace Quenlow
