// A match: what everybody sees, and who plays. The host's copy counts; every device has a mirror of it, which a
// snapshot of the whole replaces after each change.
#pragma once

#include "core/Common.h"
#include "net/BlackboardPlayer.h"

namespace vantrel {

// The screen that all devices show.
enum class BlackboardScreenState : uint8_t { Lobby, Countdown, Loading, Game, Pause, Challenge, Points, Podium };

class Blackboard : public Component {
    COMPONENT(Blackboard, Component)
public:
    static constexpr int MAX_PLAYERS = 4;
    using PlayerList = std::vector<std::shared_ptr<BlackboardPlayer>>;

    const std::string& ServerName() const { return m_serverName; }
    BlackboardScreenState ScreenState() const { return m_screenState; }
    // Whole seconds until the game starts, while the screen is Countdown.
    int Countdown() const { return m_countdown; }
    // Who has last called off such a countdown; 0 where it ended because the others had gone.
    int CountdownCancelPlayerUID() const { return m_countdownCancelPlayerUID; }
    const std::string& MissionName() const { return m_missionName; }
    const std::string& ChallengeName() const { return m_challengeName; }
    // In the host's game time, as all times here.
    float ChallengeEndTime() const { return m_challengeEndTime; }
    // Completing the challenge is failing it.
    bool ChallengeFailOnComplete() const { return m_challengeFailOnComplete; }
    bool ChallengeIsFinal() const { return m_challengeIsFinal; }
    bool EnablePowerups() const { return m_enablePowerups; }
    const PlayerList& Players() const { return m_players; }

    bool IsInGame() const;
    bool HasChallenge() const { return !m_challengeName.empty(); }
    int PausePlayerUID() const { return m_pausePlayerUID; }
    bool IsPaused() const { return m_pausePlayerUID != BlackboardPlayer::INVALID_UID; }
    // Null for a stranger.
    BlackboardPlayer* FindPlayerByUID(int playerUID) const;
    // Any player who is connected, but not the excluded one; 0 where there is none.
    int GetRandomPlayerUID(int excludeUID) const;
    // The same among those with the most points. Of several it's the preferred one, if he is among them.
    int GetLeaderUID(int excludeUID, int preferredUID = BlackboardPlayer::INVALID_UID) const;
    bool IsAnyPlayerWinner() const;
    float MissionStartTime() const { return m_missionStartTime; }
    float GetElapsedMissionTime() const { return GetCurrentGameTime() - m_missionStartTime; }

    // The host's game clock. Devices guess it between snapshots.
    virtual float GetCurrentGameTime() const = 0;
    virtual bool IsChallengeResolved() const = 0;
    virtual void Reset();

    void Serialise(ByteWriter& writer) const;

protected:
    std::string m_serverName;
    float m_lastUpdateTime = 0;
    BlackboardScreenState m_screenState = BlackboardScreenState::Lobby;
    int m_countdown = 0;
    int m_countdownCancelPlayerUID = BlackboardPlayer::INVALID_UID;
    std::string m_missionName;
    float m_missionStartTime = 0;
    std::string m_challengeName;
    float m_challengeEndTime = 0;
    bool m_challengeFailOnComplete = false;
    bool m_challengeIsFinal = false;
    bool m_challengeIsResolved = false;
    bool m_enablePowerups = false;
    PlayerList m_players;
    int m_pausePlayerUID = BlackboardPlayer::INVALID_UID;
};

} // namespace vantrel
