#include "ui/missions/TimedMissions.h"

#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/stunts/StuntManager.h"
#include "ui/run/GUIPiece_GameChallengeAttack.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/HUDPieces.h"

namespace vantrel {

FIELDS(Mission_Countdown)
FIELDS(Mission_TimeTrial, gameBaseDuration)
FIELDS(Mission_StuntAttack, gameDuration, maxCombo)
FIELDS(Mission_ChallengeAttack, startDelay, challengeFinishDuration, challengeHideDuration, scorePerChallenge,
       minTimeForBonus, timeBonusScoreRange)

void Mission_Countdown::OnStartMission()
{
    Super::OnStartMission();
    m_timeLeft = Duration();
}

void Mission_Countdown::OnGameScreenOpening(GUIScreen& screen)
{
    Super::OnGameScreenOpening(screen);
    SetTaskVisible(true);
}

void Mission_Countdown::SetTaskVisible(bool isVisible)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameTimer>())
        isVisible ? piece->Show() : piece->Hide();
}

void Mission_Countdown::OnUpdateMission()
{
    m_timeLeft -= Time::Delta();
    if (m_timeLeft <= 0)
        Finish();
    else if (auto* piece = GUIPiece::Get<GUIPiece_GameTimer>())
        piece->SetTime(m_timeLeft, true);
}

void Mission_Countdown::OnStopMission(StopMissionResult result)
{
    SetTaskVisible(false);
    Super::OnStopMission(result);
}

void Mission_TimeTrial::OnStartMission()
{
    Super::OnStartMission();
    m_lastDistance = 0;
}

void Mission_TimeTrial::OnUpdateMission()
{
    AddScoreFloat(float(CurrentDistance() - std::exchange(m_lastDistance, CurrentDistance())));
    Super::OnUpdateMission();
}

void Mission_StuntAttack::OnStartMission()
{
    Super::OnStartMission();
    if (StuntManager::Instance())
        StuntManager::Instance()->SetTemporaryMaxCombo(maxCombo);
}

void Mission_StuntAttack::OnStopMission(StopMissionResult result)
{
    if (StuntManager::Instance())
        StuntManager::Instance()->ClearTemporaryMaxCombo();
    Super::OnStopMission(result);
}

// Does nothing where there is no such piece.
template <class Action>
static void WithAttackPiece(Action action)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameChallengeAttack>())
        action(*piece);
}

void Mission_ChallengeAttack::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_attack.StateEntered, &Mission_ChallengeAttack::OnStateEntered);
    ListenForLife(m_attack.StateUpdated, &Mission_ChallengeAttack::OnStateUpdated);
}

void Mission_ChallengeAttack::OnStartMission()
{
    Super::OnStartMission();
    Log::Info("[MISSION] Starting singleplayer challenge attack mission");
    if (auto* piece = GUIPiece::Get<GUIPiece_GameCoinCount>())
        piece->BlockAutoShow = true;
    m_challengeIndex = 0;
    m_challenge = nullptr;
    m_attack.SetState(State::Starting, true);
    SetTaskVisible(true);
}

void Mission_ChallengeAttack::OnStopMission(StopMissionResult result)
{
    DestroyChallenge(m_challenge);
    SetTaskVisible(false);
    if (auto* piece = GUIPiece::Get<GUIPiece_GameCoinCount>())
        piece->BlockAutoShow = false;
    Super::OnStopMission(result);
}

void Mission_ChallengeAttack::OnPauseMission()
{
    Super::OnPauseMission();
    WithAttackPiece([](auto& piece) { piece.HideAttention(); });
}

void Mission_ChallengeAttack::SetTaskVisible(bool isVisible)
{
    WithAttackPiece([&](auto& piece) {
        isVisible ? piece.Show() : piece.Hide();
        // Only a challenge that is still open comes back: a complete one would be heard to be done once more.
        if (isVisible && m_attack.State() == State::ChallengeActive)
            piece.challengeTransition->Show();
    });
}

void Mission_ChallengeAttack::TakeNextChallenge()
{
    m_challenge =
        m_challengeIndex < challenges.size() ? InstantiateChallenge(*challenges[m_challengeIndex++], false) : nullptr;
    // Nothing counts for it before it is shown.
    if (m_challenge)
        m_challenge->GetObject().SetActive(false);
}

int Mission_ChallengeAttack::ScoreFor(float timeLeft, float duration) const
{
    if (timeLeft < minTimeForBonus || duration <= minTimeForBonus)
        return scorePerChallenge;
    float bonus = timeBonusScoreRange.GetValue((timeLeft - minTimeForBonus) / (duration - minTimeForBonus));
    return scorePerChallenge + 10 * int(std::ceil(bonus / 10));
}

void Mission_ChallengeAttack::OnStateEntered(State state)
{
    if (state == State::ChallengeActive) {
        m_challenge->GetObject().SetActive(true);
        WithAttackPiece([&](auto& piece) { piece.SetChallenge(*m_challenge); });
    } else if (state == State::ChallengeFinished) {
        DestroyChallenge(m_challenge);
        TakeNextChallenge();
    } else if (state == State::ChallengeHiding) {
        WithAttackPiece([](auto& piece) { piece.HideChallenge(); });
    }
}

void Mission_ChallengeAttack::OnStateUpdated(State state, float, float time)
{
    if (state == State::Starting) {
        if (time < startDelay)
            return;
        TakeNextChallenge();
        m_challenge ? m_attack.SetState(State::ChallengeActive) : Finish();
    } else if (state == State::ChallengeActive) {
        UpdateChallenge(time);
    } else if (state == State::ChallengeFinished) {
        if (time >= challengeFinishDuration)
            m_attack.SetState(State::ChallengeHiding);
    } else if (time >= challengeHideDuration) {
        m_challenge ? m_attack.SetState(State::ChallengeActive) : Finish();
    }
}

void Mission_ChallengeAttack::UpdateChallenge(float time)
{
    float duration = m_challenge->multiplayerRequirements.activeDuration;
    if (time < duration && m_challenge->CompletionRatio() < 1) {
        WithAttackPiece([&](auto& piece) { piece.UpdateTimer(1 - time / duration); });
        return;
    }
    if (time < duration) {
        int points = ScoreFor(duration - time, duration);
        WithAttackPiece([&](auto& piece) { piece.ShowChallengePoints(points); });
        AddScore(points, true);
    } else {
        WithAttackPiece([](auto& piece) { piece.UpdateTimer(0); });
    }
    m_attack.SetState(State::ChallengeFinished);
}

} // namespace vantrel
