// A ride with a purpose. The current one owns the run: its world, its hero, its beginning, its end and what it brings.
// What the player sees of it, and how one screen leads to the next, stands in ui/run/RunScreens.cpp.
#pragma once

#include "core/AssetReference.h"
#include "core/SimpleStateMachine.h"
#include "engine/system/Maths.h"
#include "missions/Item.h"
#include "missions/MissionLoadout.h"
#include "missions/RunPurse.h"
#include "missions/RunScores.h"
#include "save/Leaderboard.h"
#include "world/Ride.h"

#include <memory>

namespace vantrel {

class Challenge;
class Collectable_Coin;
class Collectable_Token;
class CollectableChain;
class GUIScreen;
class Item_Booster;
class MissionMedal;
class Modifier;
class Player;
class Sound;

// A made-up rival in the mission's own board.
struct DummyScore {
    RECORD(DummyScore)
    // A term.
    std::string displayName;
    int score = 0;
    std::string iconName;
};

class Mission : public Item, public Ride {
    COMPONENT(Mission, Item)
public:
    enum class MissionState { Loading, None, Running, Stopped };
    enum class StopMissionResult { Abort, Restart, Finish, Destroy };
    using ChallengeList = std::vector<Ref<Challenge>>;

    // Null outside of missions.
    static Ref<Mission> Instance() { return *s_instance; }

    // The name of its place on the map of the world.
    std::string locationName = "location_tern_peaks";
    // Loaded when the mission begins to live, not when it is listed.
    AssetReference location;
    std::string mapCameraNode = "tern_peaks";
    std::string imageName;
    // The picture on the cover between runs.
    std::string transitionName = "gui_transition_avalanche";
    // For each run, also when the player begins once more.
    int tokensToPlay = 0;
    // With a score no better than this the player begins once more for free. 0 for never.
    int maxScoreForTokenFreeRestart = 0;
    int badScoreThreshold = 0;
    Ref<Sound> startSound;
    std::vector<Ref<Sound>> finishStings;
    std::vector<DummyScore> dummyScores;
    std::vector<Ref<MissionMedal>> medals;
    // Switched on as long as the mission lives.
    std::vector<Ref<Modifier>> modifiers;
    // What the player can choose from.
    std::vector<Ref<MissionStartingMount>> startingMounts;
    std::vector<Ref<MusicTrack>> musicTracks;
    std::vector<Ref<Item_Booster>> startingBoosters;
    std::vector<Ref<Item_Booster>> secondChanceBoosters;
    // What lies along the way. Powerups only where the mission has them.
    std::vector<Ref<CollectableChain>> collectableChains;
    std::vector<Ref<CollectableChain>> collectableChainsTrickShots;
    std::vector<Ref<CollectableChain>> collectableChainsPowerups;
    Vec2 initialCameraOffset;
    // The hero where the player's equipment names none.
    Ref<PlayerReference> playerReference;

    static inline StaticEvent<Mission&> MissionStarted;
    static inline StaticEvent<> Stopped;
    static inline StaticEvent<Mission&> Finished;
    static inline StaticEvent<int> CoinsCommitted;
    // The hero has another body, or a booster acts: the player may have to be shown how long it lasts.
    static inline StaticEvent<> HelpChanged;

    static inline PerGame<int> RunsSinceLaunch;
    // Seconds.
    static inline PerGame<float> RunDurationSinceLaunch;
    static int OverallRunCount();
    static void SetOverallRunCount(int count);

    // The life of a run.

    void OnInstantiated() override;
    void Begin() { StartMission(); }
    void Abort() { StopMission(StopMissionResult::Abort); }
    void Restart() { StopMission(StopMissionResult::Restart); }
    void Finish() { StopMission(StopMissionResult::Finish); }
    void Destroy();
    void Pause() { OnPauseMission(); }
    void Resume() { OnResumeMission(); }
    // It is used as soon as the hero is there.
    void SelectStartingBooster(Item_Booster* booster);
    void AddCoins(int coins);
    void AddTokens(int tokens) { m_purse.AddTokens(tokens); }
    void CommitCoinsAndTokens();
    RunPurse& Purse() { return m_purse; }
    RunScores& Scores() { return m_scores; }
    const RunScores& Scores() const { return m_scores; }
    void ShowGameOver(int score);
    void ShowGameOverFail(const std::string& reason);
    void PrepareToRestartMission() { m_stateMachine.SetState(MissionState::None); }

    const std::string& MissionId() const { return Name(); }
    // Where the hero begins. The last one that was known, while there is no world.
    Vec3 StartPos() const;
    bool IsLoaded() const { return m_stateMachine.State() != MissionState::Loading; }
    bool IsRunning() const { return m_stateMachine.State() == MissionState::Running; }
    bool IsRunningOrStopped() const override { return m_stateMachine.State() != MissionState::None; }
    bool IsStopped() const override { return m_stateMachine.State() == MissionState::Stopped; }
    bool IsPaused() const;
    // The next run was asked for, and begins as soon as it can.
    bool StartAutomatically() const { return m_startAutomatically; }
    // For one run only: afterwards the main mission comes back.
    bool IsTemporary() const { return m_isTemporary; }
    void SetIsTemporary(bool isTemporary) { m_isTemporary = isTemporary; }
    bool HasUsedSecondChance() const { return m_run.hasUsedSecondChance; }
    int BestDistance() const override;
    int CurrentDistance() const override { return m_run.distance; }
    // Seconds.
    float CurrentDuration() const { return m_run.time; }
    // Coins of this run that are in the save game already.
    int CoinsGained() const { return m_run.coinsGained; }
    // Photos of this run.
    const std::vector<int>& ScreenshotIds() const { return m_run.screenshotIds; }

    // What kinds of missions differ in.

    int MaxStars() const override;
    int CurrentStars() const override;
    int PendingStars() const override;
    void GetAllUnfinalisedObjectives(std::vector<IObjective*>& objectives) const override;
    virtual bool HasLeaderboard() const { return true; }
    virtual int TokensToRestart() const;
    bool IsMultiplayer() const override = 0;
    virtual bool EnablePowerups() const = 0;
    bool ShowDistanceSigns() const override = 0;
    virtual bool ShowBestDistanceSign() const = 0;
    virtual int Score() const { return 0; }
    virtual LeaderboardUnits Units() const { return LeaderboardUnits::Point; }
    virtual LeaderboardSorting Sorting() const { return LeaderboardSorting::Descending; }
    virtual bool AllowRestart() const { return true; }
    virtual bool AllowPhotos() const { return true; }
    virtual bool AllowSecondChanceItem() const { return false; }
    virtual bool AllowItemChallenges() const { return false; }
    // Templates of the goals that the next run sets.
    virtual ChallengeList GenerateChallengeList() const { return {}; }

    // What the screens answer, in the order of a run.

    virtual void OnGameLoaded() = 0;
    virtual void OnGameScreenOpening(GUIScreen&) {}
    virtual void OnGameScreenClosing(GUIScreen&) {}
    virtual void OnPauseScreenOpening(GUIScreen&) {}
    virtual void OnPauseScreenClosing(GUIScreen&) {}
    virtual void OnTrickShotScreenOpening(GUIScreen&) {}
    virtual void OnTrickShotScreenClosing(GUIScreen&) {}
    virtual void OnPhotoTaken(int screenshotId, bool) { m_run.screenshotIds.push_back(screenshotId); }
    virtual void OnGameDeadScreenOpening(GUIScreen&) {}
    void OnSecondChanceUsed(Item_Booster& booster);
    void OnDeadScreenFinished();
    virtual void OnReadyToRestart();

    // A living copy below the mission, which hears of its progress. Without the saved state it begins at nothing.
    Challenge* InstantiateChallenge(Challenge& challenge, bool useSaveGameState);
    void DestroyChallenge(Challenge* instance);

    // What the hero takes along, and in which direction he rides.
    MissionLoadout& Loadout() { return m_loadout; }
    const MissionLoadout& Loadout() const { return m_loadout; }
    StartingMount* GetCurrentStartingMount() const override { return m_loadout.GetCurrentStartingMount(); }
    Ref<Object> CurrentStartingMountNPC() const override { return m_loadout.CurrentStartingMountNPC(); }
    Player* GetDefaultPlayerPrefab() const override { return m_loadout.GetDefaultPlayerPrefab(); }
    Attachment* GetPlayerAttachment() const override { return m_loadout.GetPlayerAttachment(); }

    void LoadAssets() override;
    void UnloadAssets() override;

protected:
    virtual void OnStartMission() = 0;
    // Overrides call this one last.
    virtual void OnStopMission(StopMissionResult result);
    // Every frame of a run.
    virtual void OnUpdateMission() = 0;
    virtual void OnPauseMission() = 0;
    virtual void OnResumeMission() = 0;
    virtual void OnPlayerSpawned() = 0;
    virtual void OnPlayerKilled() = 0;
    virtual void InvokeSpawnPlayer();
    virtual void OnChallengeComplete(Challenge&) {}
    virtual void OnChallengeIncrement(Challenge&) {}
    // Coins as they lay there, before the doubler.
    virtual void OnIncrementCoinCount(int) {}

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    // What begins anew with each run.
    struct Run {
        Ref<Item_Booster> startingBooster;
        // Seconds.
        float time = 0;
        int distance = 0;
        // In the save game already.
        int coinsGained = 0;
        std::vector<int> screenshotIds;
        bool hasUsedSecondChance = false;
        // Nothing can bring the hero back into this run.
        bool isLost = false;
        // The player has lost his pad, or the computer has slept.
        bool isPlayerAway = false;
    };

    void PauseWithoutPlayer();
    void StartMission();
    void StopMission(StopMissionResult result);
    void OnLocationLoaded();
    void OnStateUpdated(MissionState state, float realTime, float gameTime);
    void OnBodyChanged(Player&, Player*);
    bool IsBeyondHelp(const Player& player) const;
    Routine SpawnPlayer();
    void RestartWorld();
    void KillPlayer();
    void OfferCollectableChains() const;
    void OnCoinCollected(Collectable_Coin& coin);
    void OnTokenCollected(Collectable_Token& token);
    void QueueBestDistanceSign() const;

    static inline PerGame<Ref<Mission>> s_instance;
    SimpleStateMachine<MissionState> m_stateMachine;
    bool m_startAutomatically = false;
    bool m_isTemporary = false;
    Run m_run;
    RunPurse m_purse;
    RunScores m_scores{*this};
    MissionLoadout m_loadout{*this, startingMounts, musicTracks, playerReference};
    mutable Vec3 m_lastStartPos;
    std::vector<Ref<Bundle>> m_boosterBundles;
    RoutineHandle m_spawning;
};

} // namespace vantrel
