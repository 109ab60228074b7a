// Lies over the run when the threat has caught the hero: time nearly stops, and goes on to the end.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class Item_Booster;

class GUIScreen_GameDead : public GUIScreen {
    COMPONENT(GUIScreen_GameDead, GUIScreen)
public:
    enum class State {
        SlowingDown,
        WaitingForSecondChance,
        WaitingToBuySecondChance,
        WatchingVideoForSecondChance,
        WaitingForABit,
        SpeedingUp,
        Finishing,
    };

    float timeScale = 0.15f;
    // Real seconds.
    float slowDownDuration = 1;
    float waitDuration = 1;
    float speedUpDuration = 1;
    float finishDuration = 1;

    // Again every frame until the screen closes.
    Event<> Finished;
    // By what brought him back: the run goes on, and Finished doesn't follow.
    Event<Item_Booster&> SecondChanceUsed;

    bool AllowFlipCommentatorHorizontal() const override { return true; }
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    // There is no way back from here.
    bool OnBack() override { return false; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnUpdate() override { m_stateMachine.UpdateState(); }
    void OnClosed() override;

private:
    void OnStateUpdated(State state, float realTime, float gameTime);

    SimpleStateMachine<State> m_stateMachine;
};

} // namespace vantrel
