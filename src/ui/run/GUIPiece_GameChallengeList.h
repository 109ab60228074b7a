// The challenges of the run: all of them for a moment at its start and as long as the game is paused, otherwise the one
// that has just moved.
#pragma once

#include "core/SimpleStateMachine.h"
#include "ui/core/GUIPiece.h"

namespace engine {
class Widget;
}

namespace vantrel {

class Challenge;
class GUIElement_GameChallenge;
class GUIElementList;

class GUIPiece_GameChallengeList : public GUIPiece {
    COMPONENT(GUIPiece_GameChallengeList, GUIPiece)
public:
    enum class State { Hidden, ShowingList, HidingList, ShowingProgress, HidingProgress };

    // Holds a GUIElement_GameChallenge for each.
    Needed<GUIElementList> list;
    // Behind the list, as high as it.
    Needed<Widget> listWindow;
    int listWindowHeightPadding = 75;
    Needed<GUITransition> listTransition;
    // Game seconds.
    float listShowDuration = 4;
    // Only in the pause.
    Needed<GUITransition> pauseTransition;
    Needed<GUIElement_GameChallenge> progress;
    Needed<GUITransition> progressTransition;
    // Game seconds after the last change.
    float progressShowDuration = 2;

    // The run's own challenges, not their templates, again whenever others take their place. Without autoShow the list
    // waits for the pause.
    void SetChallenges(const std::vector<Ref<Challenge>>& challenges, bool autoShow);
    void ShowForGame();
    void ShowForPause();
    bool IsShowingList() const { return m_stateMachine.State() == State::ShowingList; }
    bool IsShowingProgress() const { return m_stateMachine.State() == State::ShowingProgress; }

protected:
    void OnCreated() override;
    void OnHiding() override;
    void OnUpdate() override;

private:
    struct ChallengeInfo {
        Ref<Challenge> challenge;
        // The most that was reached in this ride.
        float mostCompletionRatio = 0;
        // It has moved, and nobody has seen it yet.
        bool shouldShow = false;
    };

    void UpdateProgress();
    void UpdatePopup(float time);
    bool GivesWay() const;
    void TakeNext();
    // The challenge goes to the end of the queue, so that others get their turn.
    void FinishPopup();
    void OnStateEntered(State state);
    void OnStateExited(State state, State next);
    void OnStateUpdated(State state, float realTime, float gameTime);

    SimpleStateMachine<State> m_stateMachine;
    std::vector<ChallengeInfo> m_challengeInfoList;
    // Points into m_challengeInfoList.
    ChallengeInfo* m_showingChallengeInfo = nullptr;
    bool m_autoShow = false;
    bool m_hasShownList = false;
    float m_progressHideTime = 0;
};

} // namespace vantrel
