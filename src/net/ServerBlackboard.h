// The match as the host keeps it. Only here does it change; whatever changes it goes out to all devices, once a frame
// at most.
#pragma once

#include "net/Blackboard.h"
#include "net/MatchRules.h"
#include "net/NetTypes.h"

namespace vantrel {

class NetServer;
class Powerup;

class ServerBlackboard : public Blackboard {
    COMPONENT(ServerBlackboard, Blackboard)
public:
    static constexpr float LAZY_SEND_DELAY_ADDPOINTS = 0.3f;
    static constexpr float LAZY_SEND_DELAY_PINGSTATE = 1;
    // Real seconds in which somebody who has lost his line is still expected.
    static constexpr float ComebackPeriod = 30;
    // After all who change it in a frame, so that they share one snapshot.
    static constexpr int FrameOrder = 900;

    // How long hosting lasts, in game and in real seconds.
    float GetCurrentGameTime() const override { return GetElapsedGameTime(); }
    float GetElapsedGameTime() const;
    float GetElapsedRealTime() const;
    // How long the present screen lasts.
    float ScreenStateGameTime() const { return GetElapsedGameTime() - m_screenStateBeginGameTime; }
    float ScreenStateRealTime() const { return GetElapsedRealTime() - m_screenStateBeginRealTime; }
    // Those that any of the players has unlocked.
    const std::vector<std::string>& UnlockedMissions() const { return m_unlockedMissions; }
    NetServer* Server();
    // Players who aren't connected keep nobody waiting.
    bool IsLoadingComplete() const;
    bool AreAllPlayersDead() const;
    // One is left at most, and nobody else is expected back.
    bool IsDeserted() const;
    bool HasFreePlayerSlot() const;
    BlackboardPlayer::ConnectionState GetPlayerConnectionState(int playerUID) const;

    void Reset() override;
    void SetScreenState(BlackboardScreenState screenState);
    void SetCountdown(int countdown);
    void SetCountdownCancelPlayer(int playerUID);
    void SetMission(const std::string& missionName);
    void SetEnablePowerups(bool enable);
    void SetMissionUnlocked(int playerUID, const std::string& missionName);
    void PrepareForNewGame(const std::string& missionName, const MatchRules& rules);
    // Sends nothing by itself: the mission answers with another screen, and the devices hear of both at once.
    void SetIsPaused(bool isPaused, int playerUID, NetPauseReason pauseReason);

    // Players. False when the match is full. A player who was here before gets his place and his points back.
    bool AddPlayer(int playerUID);
    void RemovePlayer(int playerUID);
    void RemoveDisconnectedPlayers();
    void SetPlayerDisplayName(int playerUID, const std::string& displayName);
    void SetPlayerOnlinePlayerId(int playerUID, const std::string& onlinePlayerId);
    void SetPlayerAvatarName(int playerUID, const std::string& avatarName);
    void SetPlayerState(int playerUID, BlackboardPlayer::State state);
    void SetAllPlayerStates(BlackboardPlayer::State state);
    void SetPlayerConnectionState(int playerUID, BlackboardPlayer::ConnectionState connectionState);
    void SetPlayerDead(int playerUID);
    void VoteForMission(int playerUID, const std::string& missionName);
    void SetPingTime(int playerUID, float requestTime, float ping);
    void SetPingState(int playerUID, BlackboardPlayer::PingState pingState);

    // Points and challenges. A challenge is resolved when its time is up or all but one are done with it.
    void AddPoints(int playerUID, int points);
    void SetChallenge(const std::string& challengeName, float duration, bool challengeFailOnComplete,
                      bool challengeIsFinal);
    void SetPlayerChallengeComplete(int playerUID, const std::string& challengeName);
    bool IsChallengeResolved() const override;
    void CalculateChallengeResults();
    void AddChallengePointsAndReset();
    // Those with the most points have won, unless somebody has already. Those who have gone can't.
    void DecideByPoints();
    // Equal points share a place, and the next ones come after all of them: 1, 1, 3. Winners stand before all others,
    // and those who have gone after them.
    void CalculateGamePlacements();

    // Powerups and messages. A target of 0 is a player picked by chance, or for speech everybody.
    void GivePowerupToPlayer(int playerUID, const std::string& powerupName);
    void ApplyPlayerPowerup(int playerUID, int targetPlayerUID);
    void HandleSpeech(int fromPlayerUID, int toPlayerUID, const std::string& speechText,
                      const std::string& speechParameter);
    void SendPlayerMessage(int playerUID, const std::shared_ptr<BlackboardMessage>& message);
    void BroadcastPlayerMessage(const std::shared_ptr<BlackboardMessage>& message);
    void RemovePlayerMessage(int playerUID, int messageId);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    // Sent in that many seconds of unscaled time; sooner when something more urgent waits.
    void SetDirty(float timeUntilSend = 0);
    // Here, or expected back at any moment.
    bool IsInMatch(const BlackboardPlayer& player) const;
    // His place can be given to somebody else. A winner's can't before all have seen that he has won.
    bool IsPlaceFree(const BlackboardPlayer& player) const;
    // Null, with a warning that begins with the operation's name, for a stranger.
    BlackboardPlayer* Find(int playerUID, const char* operation) const;
    std::shared_ptr<BlackboardPlayer> CreatePlayer(int playerUID) const;
    // Whom a powerup hits, and to whom its user speaks as he uses it, 0 for all. False when it hits nobody.
    bool FindPowerupTargets(const Powerup& powerup, int playerUID, int targetPlayerUID,
                            std::vector<BlackboardPlayer*>& targets, int& speechTarget) const;

    std::vector<std::string> m_unlockedMissions;
    bool m_isDirty = false;
    float m_timeUntilSendDirty = 0;
    double m_serverStartGameTime = 0;
    double m_serverStartRealTime = 0;
    float m_screenStateBeginGameTime = 0;
    float m_screenStateBeginRealTime = 0;
    // None before the first game.
    std::optional<MatchRules> m_rules;
    Ref<NetServer> m_server;
};

} // namespace vantrel
