// Runs against the clock.
#pragma once

#include "core/SimpleStateMachine.h"
#include "engine/system/Range.h"
#include "ui/missions/Mission_Singleplayer.h"

namespace vantrel {

// Ends when its time is up.
class Mission_Countdown : public Mission_Singleplayer {
    COMPONENT(Mission_Countdown, Mission_Singleplayer)
protected:
    // Seconds.
    virtual float Duration() const = 0;
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override;
    void OnGameScreenOpening(GUIScreen& screen) override;
    void SetTaskVisible(bool isVisible) override;

private:
    float m_timeLeft = 0;
};

// As far as the player gets in the time.
class Mission_TimeTrial : public Mission_Countdown {
    COMPONENT(Mission_TimeTrial, Mission_Countdown)
public:
    // Seconds.
    float gameBaseDuration = 60;

    bool ShowDistanceSigns() const override { return false; }
    bool ShowBestDistanceSign() const override { return true; }
    LeaderboardUnits Units() const override { return LeaderboardUnits::Metre; }

protected:
    float Duration() const override { return gameBaseDuration; }
    void OnStartMission() override;
    void OnUpdateMission() override;

private:
    int m_lastDistance = 0;
};

// Stunts alone count.
class Mission_StuntAttack : public Mission_Countdown {
    COMPONENT(Mission_StuntAttack, Mission_Countdown)
public:
    // Seconds.
    float gameDuration = 60;
    // The highest combo of this run, in place of the player's own.
    int maxCombo = 12;

    bool ShowDistanceSigns() const override { return false; }
    bool ShowBestDistanceSign() const override { return false; }
    bool AllowStuntPoints() const override { return true; }

protected:
    float Duration() const override { return gameDuration; }
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
};

// The mission's challenges, one after the other, each in its own time.
class Mission_ChallengeAttack : public Mission_Singleplayer {
    COMPONENT(Mission_ChallengeAttack, Mission_Singleplayer)
public:
    enum class State { Starting, ChallengeActive, ChallengeFinished, ChallengeHiding };

    // Seconds.
    float startDelay = 3;
    float challengeFinishDuration = 3;
    float challengeHideDuration = 0.5f;
    int scorePerChallenge = 100;
    // This much of its time must be left when a challenge is complete. The more there is, the higher the bonus.
    float minTimeForBonus = 5;
    FloatRange timeBonusScoreRange{100, 1000};

    bool ShowDistanceSigns() const override { return true; }
    bool ShowBestDistanceSign() const override { return false; }
    // For a challenge that was complete with this much of its time left.
    int ScoreFor(float timeLeft, float duration) const;

protected:
    void OnCreated() override;
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override { m_attack.UpdateState(); }
    void OnPauseMission() override;
    void SetTaskVisible(bool isVisible) override;

private:
    void OnStateEntered(State state);
    void OnStateUpdated(State state, float realTime, float gameTime);
    void UpdateChallenge(float time);
    void TakeNextChallenge();

    SimpleStateMachine<State> m_attack;
    size_t m_challengeIndex = 0;
    Ref<Challenge> m_challenge;
};

} // namespace vantrel
