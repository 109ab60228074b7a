// A ride with a purpose. The current one owns the run: its world, its hero, its beginning, its end and what it brings.
//
//     Begin -> GUIScreen_GameLoad -> the hero appears -> GUIScreen_Game -> caught -> GUIScreen_GameDead ->
//     Finish -> GUIScreen_GameOver -> GUIScreen_GameRestart -> GUIScreen_TitleLoad, which begins again or opens the
//     title
#pragma once

#include "core/AssetReference.h"
#include "core/SimpleStateMachine.h"
#include "engine/system/Maths.h"
#include "missions/Item.h"
#include "save/Leaderboard.h"

namespace vantrel {

class Attachment;
class Collectable_Coin;
class Collectable_Token;
class CollectableChain;
class GUIScreen;
class Modifier;
class Player;
class PlayerReference;
class Sound;

class Mission : public Item {
    COMPONENT(Mission, Item)
public:
    enum class MissionState { Loading, None, Running, Stopped };
    enum class StopMissionResult { Abort, Restart, Finish, Destroy };

    // Null outside of missions.
    static Ref<Mission> Instance() { return *s_instance; }

    // Loaded when the mission begins to live, not when it is listed.
    AssetReference location;
    // Who rides.
    Ref<PlayerReference> playerReference;
    // The picture on the cover between runs.
    std::string transitionName = "gui_transition_avalanche";
    Ref<Sound> startSound;
    std::vector<Ref<Sound>> finishStings;
    // As long as the mission lives.
    std::vector<Ref<Modifier>> modifiers;
    // What lies along the way. Powerups only where the mission has them.
    std::vector<Ref<CollectableChain>> collectableChains;
    std::vector<Ref<CollectableChain>> collectableChainsTrickShots;
    std::vector<Ref<CollectableChain>> collectableChainsPowerups;
    Vec2 initialCameraOffset;

    static inline StaticEvent<Mission&> MissionStarted;
    static inline StaticEvent<Player&> PlayerSpawned;
    static inline StaticEvent<> PlayerKilled;
    static inline StaticEvent<> Stopped;
    static inline StaticEvent<Mission&> Finished;
    static inline StaticEvent<int> CoinsCommitted;

    static inline PerGame<int> RunsSinceLaunch;
    // Seconds.
    static inline PerGame<float> RunDurationSinceLaunch;
    static int OverallRunCount();

    void OnInstantiated() override;
    void Begin() { StartMission(); }
    void Abort() { StopMission(StopMissionResult::Abort); }
    void Restart() { StopMission(StopMissionResult::Restart); }
    void Finish() { StopMission(StopMissionResult::Finish); }
    void Destroy();
    void Pause() { OnPauseMission(); }
    void Resume() { OnResumeMission(); }

    void AddCoins(int coins);
    void AddTokens(int tokens);
    // Into the save game.
    void CommitCoinsAndTokens();
    void ShowGameOver(int score);

    const std::string& MissionId() const { return Name(); }
    // Where the hero begins.
    Vec3 StartPos() const;
    bool IsLoaded() const { return m_stateMachine.State() != MissionState::Loading; }
    bool IsRunning() const { return m_stateMachine.State() == MissionState::Running; }
    // Also while it loads.
    bool IsRunningOrStopped() const { return m_stateMachine.State() != MissionState::None; }
    bool IsStopped() const { return m_stateMachine.State() == MissionState::Stopped; }
    bool IsPaused() const;
    // The next run begins as soon as it can.
    bool StartAutomatically() const { return m_startAutomatically; }
    bool HasUsedSecondChance() const { return m_hasUsedSecondChance; }
    // Whole metres since the start.
    int CurrentDistance() const { return m_currentDistance; }
    int PendingCoins() const { return m_pendingCoinCount; }
    int RecentCoinsGained() const { return m_recentCoinsGained; }

    virtual bool IsMultiplayer() const = 0;
    virtual bool EnablePowerups() const = 0;
    virtual bool ShowDistanceSigns() const = 0;
    virtual bool ShowBestDistanceSign() const = 0;
    virtual int Score() const { return 0; }
    virtual LeaderboardUnits Units() const { return LeaderboardUnits::Point; }
    virtual LeaderboardSorting Sorting() const { return LeaderboardSorting::Descending; }
    virtual bool AllowRestart() const { return true; }
    virtual bool AllowPhotos() const { return true; }
    virtual bool AllowSecondChanceItem() const { return false; }
    virtual bool AllowItemChallenges() const { return false; }

    Player* GetDefaultPlayerPrefab() const;
    // The hero as he sits on what he rides.
    Attachment* GetPlayerAttachment() const;

protected:
    virtual void OnStartMission() = 0;
    // Overrides call this one last.
    virtual void OnStopMission(StopMissionResult result);
    // Every frame of a run.
    virtual void OnUpdateMission() = 0;
    virtual void OnPauseMission() = 0;
    virtual void OnResumeMission() = 0;
    virtual void OnGameLoaded() = 0;
    virtual void OnPlayerSpawned() = 0;
    virtual void OnPlayerKilled() = 0;
    virtual void InvokeSpawnPlayer() { SpawnPlayer(); }
    virtual void OnReadyToRestart();
    virtual void OnGameScreenOpening(GUIScreen&) {}
    virtual void OnGameDeadScreenOpening(GUIScreen&) {}
    virtual void OnPauseScreenOpening(GUIScreen&) {}
    // What was collected, before anything multiplies it.
    virtual void OnIncrementCoinCount(int) {}

    void OnCreated() override;
    void OnFrame() override { m_stateMachine.UpdateState(); }

private:
    void StartMission();
    void StopMission(StopMissionResult result);
    void OnLocationLoaded();
    void OnStateUpdated(MissionState state, float realTime, float gameTime);
    void OnDeadScreenFinished();
    void SpawnPlayer();
    void KillPlayer();
    void OfferCollectableChains() const;
    void OnCoinCollected(Collectable_Coin& coin);
    void OnTokenCollected(Collectable_Token& token);
    void ShowCoinCount() const;
    // Of all runs that the save game knows; 0 for none.
    int BestScore() const;
    void AddToLeaderboard(int score) const;
    void QueueBestDistanceSign() const;

    static inline PerGame<Ref<Mission>> s_instance;
    SimpleStateMachine<MissionState> m_stateMachine;
    bool m_startAutomatically = false;
    float m_currentTime = 0;
    int m_currentDistance = 0;
    int m_pendingCoinCount = 0;
    int m_recentCoinsGained = 0;
    int m_pendingTokenCount = 0;
    int m_recentTokensGained = 0;
    bool m_hasUsedSecondChance = false;
};

} // namespace vantrel
