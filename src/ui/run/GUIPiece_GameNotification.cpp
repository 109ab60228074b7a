// The score to beat. The threat's sign stands in ThreatSign.cpp.
#include "ui/run/GUIPiece_GameNotification.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "ui/run/GUIElement_GameTargetScore.h"
#include "ui/run/HUDPieces.h"

namespace vantrel {

FIELDS(GUIPiece_GameNotification, eventTransition, targetScoreElement, targetScoreTransition,
       targetScorePreviewAdvanceTime, targetScoreCloseAdvanceTime, targetScoreMinShowDuration,
       targetScoreCompleteShowDuration, targetScoreInitialDelay, scoreHistoryWindowLength, scoreHistorySampleCount,
       threatAdjustmentTransition, threatVisibleTransition, threatScalePivot, threatAlarmPivot, threatWidgets,
       threatShowDistance, threatAlarmDistance, threatHideDistance, threatShakeAngle, threatShakeOffset, threatFarScale,
       threatAlarmScale, threatScaleFilter, threatGlowAlpha, threatGlowShowPeriod, threatGlowHideDuration,
       threatGlowEaseInType, threatGlowEaseOutType, threatGlowDimFilter)

void GUIPiece_GameNotification::OnCreated()
{
    Super::OnCreated();
    ListenForLife(RunScores::TargetScoresLoaded, &GUIPiece_GameNotification::SetTargetScores);
    ListenForLife(Mission::Stopped, &GUIPiece_GameNotification::ClearTargetScores);
}

void GUIPiece_GameNotification::ShowForGame()
{
    m_displayMode = DisplayMode::InGame;
    Show();
}

void GUIPiece_GameNotification::ShowForPause()
{
    m_displayMode = DisplayMode::Pause;
    Show();
    ShowTargetScore(true);
    m_initialDelay = 0.1f;
}

void GUIPiece_GameNotification::SetTargetScores(const std::vector<TargetScore>& targetScores)
{
    m_targetScoreList = targetScores;
    m_targetScore = nullptr;
    m_allScoresBeaten = false;
}

void GUIPiece_GameNotification::SetScore(int score)
{
    m_currentScore = score;
    targetScoreElement->PlayerScore = score;
}

void GUIPiece_GameNotification::HideNotification()
{
    if (m_state == State::ShowingTargetScore || m_state == State::ShowingTargetScoreComplete)
        SetState(State::HidingTargetScore);
}

bool GUIPiece_GameNotification::IsShowingTargetScore() const
{
    return IsShowing() && (m_state == State::ShowingTargetScore || m_state == State::ShowingTargetScoreComplete);
}

void GUIPiece_GameNotification::OnShowing()
{
    Super::OnShowing();
    targetScoreTransition->SnapHide();
    threatAdjustmentTransition->SnapHide();
    threatScalePivot->SetScale(Vec3::One);
    m_hasInitialisedThreat = false;
    m_state = State::Idle;
    m_stateStartTime = 0;
    m_allScoresBeaten = false;
    m_targetScore = nullptr;
    m_hasShownTargetScore = false;
    m_initialDelay = targetScoreInitialDelay;
    // From 0 the score would seem to rise fast when this comes back in the middle of a run.
    SetScore(Mission::Instance() ? Mission::Instance()->Score() : 0);
    m_scoreHistorySampleTime = Time::Now();
    m_scoreHistory.clear();
}

void GUIPiece_GameNotification::OnHiding()
{
    Super::OnHiding();
    SetThreatState(ThreatState::None);
}

void GUIPiece_GameNotification::OnUpdate()
{
    Super::OnUpdate();
    auto* event = GUIPiece::Get<GUIPiece_GameEvent>();
    eventTransition->SetVisible(event && event->IsShowing());
    SampleScore();
    UpdateState();
    UpdateThreat();
}

void GUIPiece_GameNotification::SampleScore()
{
    if (Time::Now() < m_scoreHistorySampleTime)
        return;
    m_scoreHistory.push_back(m_currentScore);
    if (int(m_scoreHistory.size()) > scoreHistorySampleCount)
        m_scoreHistory.pop_front();
    m_scoreHistorySampleTime += scoreHistoryWindowLength / float(scoreHistorySampleCount);
}

std::optional<float> GUIPiece_GameNotification::EstimatedTime() const
{
    if (!m_targetScore || m_scoreHistory.size() < 2)
        return {};
    float window = float(m_scoreHistory.size() - 1) * scoreHistoryWindowLength / float(scoreHistorySampleCount);
    float rate = float(m_scoreHistory.back() - m_scoreHistory.front()) / window;
    if (rate <= 0)
        return {};
    return float(m_targetScore->Score - m_currentScore) / rate;
}

bool GUIPiece_GameNotification::IsExpectedWithin(float seconds) const
{
    return EstimatedTime().value_or(Infinity) <= seconds;
}

void GUIPiece_GameNotification::TakeNextTarget()
{
    auto next = std::find_if(m_targetScoreList.begin(), m_targetScoreList.end(),
                             [](const TargetScore& one) { return !one.IsBeaten; });
    m_allScoresBeaten = next == m_targetScoreList.end();
    if (m_allScoresBeaten)
        return;
    m_targetScore = &*next;
    m_hasShownTargetScore = false;
    targetScoreElement->SetupScore(*next);
}

void GUIPiece_GameNotification::ShowTargetScore(bool force)
{
    if (!m_targetScore && !m_allScoresBeaten)
        TakeNextTarget();
    if (!m_targetScore)
        return;
    bool isAnnounced = !m_hasShownTargetScore && IsExpectedWithin(targetScorePreviewAdvanceTime);
    if (!force && !isAnnounced && !IsExpectedWithin(targetScoreCloseAdvanceTime))
        return;
    m_hasShownTargetScore = true;
    SetState(State::ShowingTargetScore);
}

float GUIPiece_GameNotification::StateTime() const { return float(Time::RealSinceStart() - m_stateStartTime); }

void GUIPiece_GameNotification::SetState(State state)
{
    m_state = state;
    m_stateStartTime = Time::RealSinceStart();
    if (state != State::Idle)
        targetScoreTransition->SetVisible(state != State::HidingTargetScore);
    threatAdjustmentTransition->SetVisible(state != State::Idle);
}

void GUIPiece_GameNotification::UpdateState()
{
    bool isInGame = m_displayMode == DisplayMode::InGame;
    float shownFor = StateTime() - targetScoreTransition->showDuration;
    if (m_state == State::Idle) {
        if (!isInGame)
            return;
        m_initialDelay = std::max(0.0f, m_initialDelay - Time::Delta());
        if (m_initialDelay == 0)
            ShowTargetScore(false);
    } else if (m_state == State::ShowingTargetScore) {
        if (m_targetScore && m_currentScore >= m_targetScore->Score) {
            std::exchange(m_targetScore, nullptr)->IsBeaten = true;
            SetState(State::ShowingTargetScoreComplete);
        } else if (isInGame && shownFor > targetScoreMinShowDuration &&
                   !IsExpectedWithin(targetScoreCloseAdvanceTime)) {
            SetState(State::HidingTargetScore);
        }
    } else if (m_state == State::ShowingTargetScoreComplete) {
        if (shownFor > targetScoreCompleteShowDuration)
            SetState(State::HidingTargetScore);
    } else if (StateTime() > targetScoreTransition->hideDuration) {
        SetState(State::Idle);
    }
}

} // namespace vantrel
