// What stops the ride of a match for a moment: a new dare, and what the last one has brought. Both are seen on the
// pieces: the dare's banner and the players' rows.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIScreen.h"

namespace vantrel {

class GUIScreen_GameNetChallengeIntro : public GUIScreen {
    COMPONENT(GUIScreen_GameNetChallengeIntro, GUIScreen)
public:
    // Seconds until the game stands still.
    float timeTransitionDuration = 0.5f;
    float flashChallengeDelay = 0.2f;
    // How much faster a dare flashes at the end of the match than at its start.
    float flashSpeedScaleMax = 1.6f;
    // One of them is heard when the ride goes on.
    std::vector<Ref<Sound>> beginSounds;

    // Real seconds that the host leaves it on all devices.
    float TotalShowDuration() const;
    float FlashSpeedScale() const;
    bool OnBack() override { return false; }

protected:
    void OnOpening() override;
    void OnClosing() override;
    void OnUpdate() override;

private:
    float m_initialTimeScale = 1;
    bool m_hasFlashedChallenge = false;
};

class GUIScreen_GameNetChallengeResult : public GUIScreen {
    COMPONENT(GUIScreen_GameNetChallengeResult, GUIScreen)
public:
    enum class State { SlowTime, ShowPoints };

    float showPointsDelay = 0.4f;
    // Seconds in which the players' points appear, one after the other.
    float showPointsDuration = 1;
    float finalWaitDuration = 2;
    float timeTransitionDuration = 0.5f;

    float TotalShowDuration() const { return showPointsDelay + showPointsDuration + finalWaitDuration; }
    bool OnBack() override { return false; }

protected:
    void OnCreated() override;
    void OnOpening() override;
    void OnClosing() override;
    void OnClosed() override;
    void OnUpdate() override;

private:
    void OnStateUpdated(State state, float realTime, float gameTime);

    SimpleStateMachine<State> m_state;
    float m_initialTimeScale = 1;
};

} // namespace vantrel
