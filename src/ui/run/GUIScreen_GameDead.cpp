#include "ui/run/GUIScreen_GameDead.h"

#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "player/Player.h"

namespace vantrel {

FIELDS(GUIScreen_GameDead, timeScale, slowDownDuration, waitDuration, speedUpDuration, finishDuration)

static constexpr const char* TimeRequest = "game_dead";

void GUIScreen_GameDead::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateUpdated, &GUIScreen_GameDead::OnStateUpdated);
}

void GUIScreen_GameDead::OnOpening()
{
    Super::OnOpening();
    m_stateMachine.SetState(State::SlowingDown, true);
}

// However it was closed, time goes on.
void GUIScreen_GameDead::OnClosed()
{
    Super::OnClosed();
    TimeScaleManager::SetTimeScale(TimeRequest, 1);
}

// The run's own screen frames him as long as there is something of him.
bool GUIScreen_GameDead::UpdateCameraTarget(float, float, const CameraTarget&, CameraTarget&)
{
    return !Player::Instance();
}

void GUIScreen_GameDead::OnStateUpdated(State state, float realTime, float)
{
    auto slowTo = [](float scale) { TimeScaleManager::SetTimeScale(TimeRequest, scale); };
    if (state == State::SlowingDown) {
        slowTo(realTime < slowDownDuration ? Lerp(1, timeScale, realTime / slowDownDuration) : timeScale);
        if (realTime >= slowDownDuration)
            m_stateMachine.SetState(State::WaitingForABit);
    } else if (state == State::WaitingForABit) {
        if (realTime >= waitDuration)
            m_stateMachine.SetState(State::SpeedingUp);
    } else if (state == State::SpeedingUp) {
        slowTo(realTime < speedUpDuration ? Lerp(timeScale, 1, realTime / speedUpDuration) : 1);
        if (realTime >= speedUpDuration)
            m_stateMachine.SetState(State::Finishing);
    } else if (state == State::Finishing && realTime >= finishDuration) {
        Finished.Raise();
    }
}

} // namespace vantrel
