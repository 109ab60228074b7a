// A match: every device rides its own run, and the host says what all of them see.
#pragma once

#include "engine/content/Unused.h"
#include "missions/Mission.h"
#include "net/MatchRules.h"
#include "net/NetTypes.h"

namespace vantrel {

class ClientBlackboard;
class Powerup;
class ServerBlackboard;
class SpeechBag;

class Mission_Multiplayer : public Mission, public MatchRules {
    COMPONENT(Mission_Multiplayer, Mission)
public:
    // Seconds of the match. Then it begins without those who still load.
    static constexpr float MAX_LOADING_WAIT_TIME = 10;

    Unused<std::string> typeDisplayName{"Challenge attack"};
    Ref<SpeechBag> speechOnPause;
    // Seconds from the decision to the podium.
    float showWinnerDuration = 3.5f;

    bool HasLeaderboard() const override { return false; }
    bool IsMultiplayer() const override { return true; }
    bool EnablePowerups() const override;
    bool ShowDistanceSigns() const override { return true; }
    bool ShowBestDistanceSign() const override { return false; }
    bool AllowRestart() const override { return false; }
    bool AllowPhotos() const override { return false; }

protected:
    void OnStartMission() override;
    void OnStopMission(StopMissionResult result) override;
    void OnUpdateMission() override;
    void OnPauseMission() override;
    void OnResumeMission() override;
    void OnGameLoaded() override;
    // The host says which screen is seen; that the hero is there changes nothing.
    void OnPlayerSpawned() override {}
    void OnPlayerKilled() override;
    void OnReadyToRestart() override;
    void OnGameScreenOpening(GUIScreen& screen) override;
    void OnPauseScreenOpening(GUIScreen& screen) override;
    void OnPauseScreenClosing(GUIScreen& screen) override;
    void OnTrickShotScreenOpening(GUIScreen& screen) override;
    void OnTrickShotScreenClosing(GUIScreen& screen) override;

    // Every frame on the host's device: where the match goes next.
    virtual void OnUpdateServer() = 0;
    virtual void OnClientBlackboardUpdated(ClientBlackboard&) { m_synchroniseScreen = true; }
    // Brings this device to the screen that all see. False when it has to be tried again.
    virtual bool SynchroniseScreen(ClientBlackboard& match);
    virtual void OnClientPowerupUsed(int targetPlayerUID, Powerup& powerup);
    // For the host, in every frame. False until the match is decided, by a winner or because nobody is left to ride
    // against. From then on true: everybody sees the winner for a while, then the podium.
    bool UpdateTimeUntilPodium(ServerBlackboard& match);
    // All have loaded, or have waited long enough; and this device is ready too.
    bool HasGameBegun() const;
    static void ShowOverGame(GUIScreen* screen, bool force = false);

private:
    void HideScore();
    void ShowEnd();
    void OnClientDisconnected(NetDisconnectReason reason);

    float m_timeUntilPodium = 0;
    bool m_synchroniseScreen = false;
    bool m_isLocalLoadComplete = false;
    bool m_hasInvokedSpawnPlayer = false;
    bool m_isDisconnected = false;
    NetDisconnectReason m_disconnectReason = NetDisconnectReason::UserInitiated;
};

} // namespace vantrel
