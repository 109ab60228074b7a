// What the player should know: which score he will soon beat, and how near the threat is.
#pragma once

#include "engine/gui/Pictures.h"
#include "engine/system/Range.h"
#include "engine/tween/Ease.h"
#include "missions/TargetScore.h"
#include "ui/core/GUIPiece.h"

#include <deque>

namespace vantrel {

class GUIElement_GameTargetScore;
class Threat;

// The sign of one kind of threat. Its object is called like the threat's category.
class GUIThreatWidget : public Component {
    COMPONENT(GUIThreatWidget, Component)
public:
    Needed<Sprite> glow;
};

class GUIPiece_GameNotification : public GUIPiece {
    COMPONENT(GUIPiece_GameNotification, GUIPiece)
public:
    enum class State { Idle, ShowingTargetScore, ShowingTargetScoreComplete, HidingTargetScore };

    // Makes room for the name of an event.
    Needed<GUITransition> eventTransition;
    Needed<GUIElement_GameTargetScore> targetScoreElement;
    Needed<GUITransition> targetScoreTransition;
    // Seconds. A target is announced once when the player should reach it within the first time, and always within the
    // second.
    float targetScorePreviewAdvanceTime = 40;
    float targetScoreCloseAdvanceTime = 10;
    float targetScoreMinShowDuration = 2;
    float targetScoreCompleteShowDuration = 2;
    float targetScoreInitialDelay = 3;
    // The player's pace is taken from this many samples of the last seconds.
    float scoreHistoryWindowLength = 10;
    int scoreHistorySampleCount = 5;

    // Moves the sign aside for the score.
    Needed<GUITransition> threatAdjustmentTransition;
    Needed<GUITransition> threatVisibleTransition;
    Needed<Transform> threatScalePivot, threatAlarmPivot;
    std::vector<Ref<GUIThreatWidget>> threatWidgets;
    // Metres from the hero. Between the first and the last one the sign stays as it is.
    float threatShowDistance = 70;
    float threatAlarmDistance = 50;
    float threatHideDistance = 90;
    // Degrees, and units each way.
    float threatShakeAngle = 7;
    float threatShakeOffset = 5;
    FloatRange threatFarScale{0.8f, 1};
    float threatAlarmScale = 1.4f;
    float threatScaleFilter = 4;
    FloatRange threatGlowAlpha{0.5f, 1};
    float threatGlowShowPeriod = 1;
    float threatGlowHideDuration = 0.25f;
    Ease threatGlowEaseInType = Ease::QuintOut;
    Ease threatGlowEaseOutType = Ease::QuintIn;
    float threatGlowDimFilter = 4;

    void ShowForGame();
    void ShowForPause();
    void SetTargetScores(const std::vector<TargetScore>& targetScores);
    void ClearTargetScores() { SetTargetScores({}); }
    void SetScore(int score);
    void HideNotification();
    bool IsShowingTargetScore() const;

protected:
    void OnCreated() override;
    void OnShowing() override;
    void OnHiding() override;
    void OnUpdate() override;

private:
    enum class DisplayMode { InGame, Pause };
    enum class ThreatState { None, Alarm, Far };

    float StateTime() const;
    void SetState(State state);
    void UpdateState();
    void SampleScore();
    // Null as long as the score doesn't rise.
    std::optional<float> EstimatedTime() const;
    bool IsExpectedWithin(float seconds) const;
    void TakeNextTarget();
    void ShowTargetScore(bool force);

    void UpdateThreat();
    void InitialiseThreat(const Threat& threat);
    static float DistanceTo(const Threat& threat);
    void ShowThreat(float distance);
    void HideThreat();
    void SetThreatState(ThreatState state);

    State m_state = State::Idle;
    // Real time.
    double m_stateStartTime = 0;
    DisplayMode m_displayMode = DisplayMode::InGame;

    // In the order in which they are to be beaten.
    std::vector<TargetScore> m_targetScoreList;
    TargetScore* m_targetScore = nullptr;
    bool m_allScoresBeaten = false;
    bool m_hasShownTargetScore = false;
    float m_initialDelay = 0;
    int m_currentScore = 0;
    std::deque<int> m_scoreHistory;
    // When the next sample is due, in game time.
    double m_scoreHistorySampleTime = 0;

    ThreatState m_threatState = ThreatState::None;
    Ref<GUIThreatWidget> m_currentThreatWidget;
    bool m_hasInitialisedThreat = false;
};

} // namespace vantrel
