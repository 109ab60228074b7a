// Dares for all players at once, one after the other: the first wins a point, and a player who is last alone loses one.
// At the end the threat comes after them all.
//
//     Game -> Challenge, which says what to do -> Game -> Points, which say who has done it -> Challenge or Game
#pragma once

#include "ui/missions/Mission_Multiplayer.h"

namespace vantrel {

class Mission_MultiplayerChallengeAttack : public Mission_Multiplayer {
    COMPONENT(Mission_MultiplayerChallengeAttack, Mission_Multiplayer)
public:
    // Ends the match once its time is up, and never comes before.
    Needed<Challenge> finalChallenge;
    // The final dare sets the threat free this far from where each player is.
    float finalChallengeThreatOffset = -100;
    // Seconds of the match.
    float gameDuration = 180;
    // From the hero's appearance to the first dare.
    float initialChallengeDelay = 5;

    // Real seconds that all devices show a new dare, and its result.
    float ShowChallengeDuration() const;
    float ShowPointsDuration() const;

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override;
    void OnGameLoaded() override;
    void InvokeSpawnPlayer() override;
    void OnGameScreenOpening(GUIScreen& screen) override;
    void OnPauseScreenOpening(GUIScreen& screen) override;
    void OnPauseScreenClosing(GUIScreen& screen) override;
    void OnChallengeComplete(Challenge& challenge) override;
    void OnUpdateServer() override;
    void OnClientBlackboardUpdated(ClientBlackboard& match) override;
    bool SynchroniseScreen(ClientBlackboard& match) override;

private:
    void UpdateGame(ServerBlackboard& match);
    // False when no dare fits yet, or none is needed any more.
    bool SelectNextChallenge();
    // Brings this device to the dare that all have. False when it has to be tried again.
    bool SynchroniseChallenge(const ClientBlackboard& match);
    void SpawnThreat() const;
    // Nothing counts for or against a dare before all have been able to read it.
    void BeginChallenge(const ClientBlackboard& match);

    // For the host: the dares that can still be drawn, shuffled.
    std::vector<Ref<Challenge>> m_challengeQueue;
    float m_newChallengeTimer = 0;
    Ref<Challenge> m_activeChallenge;
    bool m_hasChallengeBegun = false;
    // Seconds that the hero has ridden on since the player has read the dare.
    float m_timeSinceChallenge = 0;
    bool m_synchroniseChallenge = false;
};

} // namespace vantrel
