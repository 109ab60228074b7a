// The life of a run.
#include "missions/Mission.h"

#include "core/AnalyticsManager.h"
#include "core/BundleManager.h"
#include "core/DataUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/RunView.h"
#include "platform/Device.h"
#include "player/Attachment.h"
#include "player/Modifier.h"
#include "player/PlayerManager.h"
#include "presentation/audio/MusicLayer.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGame.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/stunts/StuntManager.h"
#include "threats/Collectable.h"
#include "threats/CollectableChain.h"
#include "threats/Threat.h"
#include "ui/core/GUIScreenManager.h"
#include "world/Location.h"
#include "world/SpawnParams.h"
#include "world/StartingMount.h"

namespace vantrel {

FIELDS(DummyScore, displayName, score, iconName)
FIELDS(Mission, locationName, location, mapCameraNode, imageName, transitionName, tokensToPlay,
       maxScoreForTokenFreeRestart, badScoreThreshold, startSound, finishStings, dummyScores, medals, modifiers,
       startingMounts, musicTracks, startingBoosters, secondChanceBoosters, collectableChains,
       collectableChainsTrickShots, collectableChainsPowerups, initialCameraOffset, playerReference)

static constexpr const char* RunCountKey = "mission_run_count";

int Mission::OverallRunCount() { return SaveGameManager::IsLoaded() ? SaveGameManager::GetProperty(RunCountKey) : 0; }

void Mission::SetOverallRunCount(int count)
{
    if (SaveGameManager::IsLoaded())
        SaveGameManager::SetProperty(RunCountKey, count);
}

void Mission::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_stateMachine.StateUpdated, &Mission::OnStateUpdated);
}

void Mission::OnInstantiated()
{
    Super::OnInstantiated();
    s_instance = this;
    PlayerManager::Hero = this;
    s_now = this;
    Log::Info("########## Mission instantiated: ", Name());
    OfferCollectableChains();
    RunView::Get().Follow(*this);
    ListenForLife(ItemManager::ItemEquipped, [this](Item* item) { m_loadout.OnItemEquipped(item); });
    ListenForLife(Input::PadLost, [this] { m_run.isPlayerAway = true; });
    ListenForLife(App::Woken, [this] { m_run.isPlayerAway = true; });
    // The game may be closed before the ride ends: what was won so far is saved, too.
    ListenForLife(SaveGame::Saving, [this] {
        if (!IsRunning())
            return;
        CommitCoinsAndTokens();
        SaveGameManager::UpdateBestDistance(MissionId(), m_run.distance);
    });
    ListenForLife(App::Quitting, [this] {
        if (IsRunning() && m_scores.KeepBeatenScore())
            SaveGameManager::Save();
    });
    LoadAssets();
    for (const Ref<Modifier>& modifier : modifiers)
        TransformUtils::Instantiate(modifier.Get(), &GetTransform());
    m_loadout.Load();
    m_stateMachine.SetState(MissionState::Loading);
    ListenForLife(Location::Loaded, &Mission::OnLocationLoaded);
    Location::Load(location);
}

// Instance() may be the next mission already.
void Mission::OnDestroyed()
{
    Log::Info("########## Mission destroyed: ", Name());
    UnloadAssets();
    m_loadout.Unload();
    m_scores.UnlinkLeaderboardGroup();
    Super::OnDestroyed();
}

void Mission::LoadAssets()
{
    ReferenceScope scope(Name());
    Super::LoadAssets();
    Log::Info("loading assets for ", TransformUtils::GetPath(GetTransform()));
    if (!m_boosterBundles.empty())
        Log::Error("Assets weren't unloaded before calling load again");
    for (const Ref<Item_Booster>& booster : startingBoosters)
        ListUtils::AddRangeUnique(m_boosterBundles, booster->bundles);
    for (const Ref<Item_Booster>& booster : secondChanceBoosters)
        ListUtils::AddRangeUnique(m_boosterBundles, booster->bundles);
    if (BundleManager::Instance())
        BundleManager::Instance()->AddReference(m_boosterBundles, Name());
    m_loadout.LoadMusicTrackBundles();
}

void Mission::UnloadAssets()
{
    ReferenceScope scope(Name());
    Super::UnloadAssets();
    if (BundleManager::Instance())
        BundleManager::Instance()->RemoveReference(m_boosterBundles, Name());
    m_boosterBundles.clear();
    m_loadout.UnloadMusicTrackBundles();
}

void Mission::OfferCollectableChains() const
{
    CollectableManager* manager = CollectableManager::Instance();
    if (!manager)
        return;
    manager->Clear();
    manager->AddChainPrefabs(collectableChains);
    manager->AddChainPrefabs(collectableChainsTrickShots);
    if (EnablePowerups())
        manager->AddChainPrefabs(collectableChainsPowerups);
}

void Mission::OnLocationLoaded()
{
    Unlisten(Location::Loaded, &Mission::OnLocationLoaded);
    m_stateMachine.SetState(MissionState::None);
}

// Cameras ask for it in every frame, also between two worlds.
Vec3 Mission::StartPos() const
{
    if (Location::Instance())
        m_lastStartPos = Location::Instance()->StartPos();
    return m_lastStartPos;
}

bool Mission::IsPaused() const { return RunView::Get().IsPaused(); }

// A ride doesn't go on without its player; a match has to.
void Mission::PauseWithoutPlayer()
{
    if ((App::HasFocus() && !m_run.isPlayerAway) || !IsRunning() || IsMultiplayer() || GUIScreenManager::IsBlocked())
        return;
    if (!IsPaused())
        Pause();
    // There is no pause before the hero is on his way, so it is remembered that the player is away.
    m_run.isPlayerAway = m_run.isPlayerAway && !IsPaused();
}

void Mission::StartMission()
{
    // A run that can't begin yet does so by itself as soon as it can.
    m_startAutomatically = true;
    if (!Location::Instance() || !RunView::Get().AllowsBegin())
        return;
    if (IsStopped())
        return RestartWorld();
    m_startAutomatically = false;
    if (m_stateMachine.State() != MissionState::None) {
        Log::Error("Invalid mission state for StartMission: ", EnumName(m_stateMachine.State()));
        return;
    }
    ListenForLife(Collectable_Coin::Collected, &Mission::OnCoinCollected);
    ListenForLife(Collectable_Token::Collected, &Mission::OnTokenCollected);
    ListenForLife(PlayerManager::PlayerAdded, &Mission::OnBodyChanged);
    m_run = {};
    SoundManager::PlaySound(startSound, SoundGroup::UI);
    if (ItemManager::Instance() && SaveGameManager::IsLoaded())
        ItemManager::Instance()->MarkEquippedItemsUsed();
    m_scores.LinkLeaderboardGroup();
    bool isShown = RunView::Get().Load();
    if (Ref<CommentManager> commentator = CommentManager::Instance()) {
        commentator->SyncComments();
        commentator->LoadComments(comments);
    }
    QueueBestDistanceSign();
    m_loadout.ApplyMirrorMode();
    platform::Device::AllowScreenSleep(false);
    if (SaveGameManager::IsLoaded())
        SetHasBeenUsed(true);
    ++*RunsSinceLaunch;
    m_stateMachine.SetState(MissionState::Running);
    OnStartMission();
    Started.Raise();
    MissionStarted.Raise(*this);
    if (!isShown)
        OnGameLoaded();
}

void Mission::SelectStartingBooster(Item_Booster* booster)
{
    m_run.startingBooster = booster;
    if (booster)
        AnalyticsManager::SendEvent("booster_use", "name", booster->Name(), "mode", "initial");
}

// Bodies such as a snowball last only for a while, and the player is shown how long.
void Mission::OnBodyChanged(Player&, Player*) { HelpChanged.Raise(); }

void Mission::InvokeSpawnPlayer() { m_spawning = StartRoutine(SpawnPlayer()); }

// Somebody may wait at the start with what the hero will ride. A mount that isn't loaded by now is done without.
Routine Mission::SpawnPlayer()
{
    Ref<StartingMount> mount = GetCurrentStartingMount();
    if (mount) {
        float delay = mount->playerSpawnDelay;
        if (m_loadout.GetCompanionPrefab() && delay > 0) {
            if (mount->npcSpawnDelay > 0)
                co_await WaitForSeconds(mount->npcSpawnDelay);
            m_loadout.SpawnCompanion(StartPos() + Vec3(mount->npcOffset));
            delay -= mount->npcSpawnDelay;
        }
        if (delay > 0)
            co_await WaitForSeconds(delay);
        m_loadout.DespawnCompanion();
    }
    Ref<Player> prefab = mount ? mount->playerPrefab : Ref<Player>();
    if (!prefab) {
        co_await WaitUntil([this] { return !m_loadout.IsLoadingPlayerReference(); });
        prefab = GetDefaultPlayerPrefab();
    }
    Ref<Player> player = PlayerManager::SpawnPlayer(prefab, PlayerManager::PlayerType::Human_Local, StartPos(), Quat());
    if (!player) {
        Log::Error("Nobody can ride: ", Name());
        // Destroy is the result that opens no screen: the failure has one of its own.
        StopMission(StopMissionResult::Destroy);
        ShowGameOverFail("GAME_OVER_NOBODY");
        co_return;
    }
    if (mount)
        for (const Ref<Attachment>& attachment : mount->playerAttachments)
            player->TryAttach(*attachment, Player::Arrival::WaitsThere);
    if (m_run.startingBooster) {
        m_run.startingBooster->Use();
        player = Player::Instance();
    }
    m_purse.PayFare();
    HelpChanged.Raise();
    OnPlayerSpawned();
    if (player)
        PlayerSpawned.Raise(*player);
}

void Mission::OnFrame()
{
    m_stateMachine.UpdateState();
    PauseWithoutPlayer();
    m_loadout.Update();
}

void Mission::OnStateUpdated(MissionState state, float, float)
{
    if (state != MissionState::Running)
        return;
    Ref<Location> world = Location::Instance();
    if (const Player* player = Player::Instance(); player && world) {
        Vec3 position = player->GetTransform().WorldPosition();
        m_run.distance = int(std::floor(position.x - StartPos().x - world->AccumulatedOriginOffset().x));
        m_run.time += Time::Delta();
        if (player->CanDieByAvalanche() && RunView::Get().AllowsDeath() && Threat::Instance() &&
            Threat::Instance()->Contains(position))
            KillPlayer();
        else if (IsBeyondHelp(*player))
            OnDeadScreenFinished();
    }
    if (IsRunning())
        OnUpdateMission();
}

void Mission::KillPlayer()
{
    const Location& world = *Location::Instance();
    if (!world.deadPlayerPrefab) {
        Log::Error("Location doesn't have a dead player: ", world.Name());
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
        // No hero is left with whom the run could go on.
        OnDeadScreenFinished();
        return;
    }
    // A hero who rides something gets off first, which gives him another body.
    Player* player = Player::Instance()->Dismount({});
    PlayerManager::ReplacePlayer(*player, world.deadPlayerPrefab, player->GetTransform().WorldPosition(),
                                 player->GetTransform().WorldRotation(), player->GetActor().Velocity(),
                                 Player::Level::None);
    if (AllowSecondChanceItem() && StuntManager::Instance())
        StuntManager::Instance()->BreakCombo();
    if (!AllowSecondChanceItem() || !RunView::Get().OfferSecondChance())
        OnDeadScreenFinished();
}

// Only takes note: the booster itself brings the hero back.
void Mission::OnSecondChanceUsed(Item_Booster& booster)
{
    m_run.hasUsedSecondChance = true;
    AnalyticsManager::SendEvent("booster_use", "name", booster.Name(), "mode", "second_chance");
    HelpChanged.Raise();
}

// Whether the hero is caught, and nothing is on its way that would bring him back.
bool Mission::IsBeyondHelp(const Player& player) const
{
    Ref<Item_Booster> booster = Item_Booster::Instance();
    return player.IsCaught() && !(booster && booster->CurrentProgress() > 0) && !RunView::Get().MayOfferSecondChance();
}

void Mission::OnDeadScreenFinished()
{
    // Told once, though a match goes on without the hero, and finds him lost in every frame.
    if (!IsRunning() || std::exchange(m_run.isLost, true))
        return;
    PlayerKilled.Raise();
    OnPlayerKilled();
}

void Mission::StopMission(StopMissionResult result)
{
    SetOverallRunCount(OverallRunCount() + 1);
    *RunDurationSinceLaunch += m_run.time;
    Unlisten(Collectable_Coin::Collected, &Mission::OnCoinCollected);
    Unlisten(Collectable_Token::Collected, &Mission::OnTokenCollected);
    Unlisten(PlayerManager::PlayerAdded, &Mission::OnBodyChanged);
    if (IsStopped()) {
        if (result == StopMissionResult::Restart) {
            m_startAutomatically = true;
            RestartWorld();
        } else {
            Log::Error("Attempted to stop mission that is already stopped, result: ", EnumName(result));
        }
        return;
    }
    if (!IsRunning()) {
        Log::Warning("Invalid mission state for StopMission: ", EnumName(m_stateMachine.State()));
        return;
    }
    m_scores.UnlinkLeaderboardGroup();
    if (result != StopMissionResult::Destroy && SoundManager::Instance())
        SoundManager::Instance()->PlaySting(Random::Pick(finishStings), false);
    SoundManager::StopAllSFX();
    CommitCoinsAndTokens();
    if (Ref<CommentManager> commentator = CommentManager::Instance())
        commentator->UnloadComments(comments);
    // The score of a finished run is entered on the result screen.
    if (result != StopMissionResult::Finish)
        m_scores.KeepBeatenScore();
    // Saved here, as the player may look at the result for minutes, and between two matches no title comes that would
    // save.
    if (SaveGameManager::IsLoaded()) {
        SaveGameManager::UpdateBestDistance(MissionId(), m_run.distance);
        SaveGameManager::Save();
    }
    StopRoutine(m_spawning);
    m_loadout.DespawnCompanion();
    platform::Device::AllowScreenSleep(true);
    m_stateMachine.SetState(MissionState::Stopped);
    Stopped.Raise();
    OnStopMission(result);
}

void Mission::OnStopMission(StopMissionResult result)
{
    AnalyticsManager::SendEvent("mission_stopped", "id", MissionId(), "result", result, "difficulty",
                                RankManager::CurrentDifficulty(), "mirror", m_loadout.MirrorMode() ? "True" : "False");
    AnalyticsManager::SendEvent("mission_stopped_extra", "coins",
                                AnalyticsManager::GetBucketValue(float(m_run.coinsGained), 50), "duration",
                                AnalyticsManager::GetBucketValue(m_run.time, 30));
    if (result == StopMissionResult::Finish) {
        Finished.Raise(*this);
        ShowGameOver(Score());
        return;
    }
    // Nothing is shown now. The player sees what he has reached at the next menu.
    if (result == StopMissionResult::Destroy)
        return;
    // After the rank screen only a run for which the player has paid begins by itself.
    m_startAutomatically =
        result == StopMissionResult::Restart && (TokensToRestart() > 0 || !RunView::Get().HasRankToShow());
    RunView::Get().Leave(result == StopMissionResult::Abort);
}

void Mission::Destroy()
{
    StopMission(StopMissionResult::Destroy);
    DestroyNow(&GetObject());
}

int Mission::BestDistance() const
{
    return SaveGameManager::IsLoaded() ? SaveGameManager::GetBestDistance(MissionId()) : 0;
}

void Mission::QueueBestDistanceSign() const
{
    SpawnManager* spawner = SpawnManager::GetInstance(SpawnLayer::Game);
    const Ref<SpawnParams>& sign = Location::Instance()->spawnSettings.bestDistanceSign;
    if (ShowBestDistanceSign() && spawner && sign && BestDistance() > 0)
        spawner->QueueSpawn(*sign, SpawnManager::SpawnFlags::None, BestDistance());
}

void Mission::ShowGameOver(int score) { RunView::Get().ShowResult(*this, score, m_scores.TakeResult(score)); }

void Mission::ShowGameOverFail(const std::string& reason) { RunView::Get().ShowFailure(reason); }

void Mission::OnCoinCollected(Collectable_Coin& coin)
{
    AddCoins(coin.coinCount);
    if (coin.coinCount > 1)
        RunPurse::CoinsAdded.Raise(coin.GetTransform().WorldPosition(), RunPurse::Worth(coin.coinCount));
}

void Mission::OnTokenCollected(Collectable_Token& token) { AddTokens(token.tokenCount); }

void Mission::AddCoins(int coins)
{
    m_purse.AddCoins(coins);
    OnIncrementCoinCount(coins);
}

void Mission::CommitCoinsAndTokens()
{
    int coins = m_purse.Commit();
    m_run.coinsGained += coins;
    if (coins > 0)
        CoinsCommitted.Raise(coins);
}

void Mission::RestartWorld()
{
    if (!RunView::Get().Restart())
        OnReadyToRestart();
}

void Mission::OnReadyToRestart()
{
    if (!IsStopped()) {
        Log::Error("Mission in invalid state in OnReadyToRestart: ", EnumName(m_stateMachine.State()));
        return;
    }
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    // The sky turns with the metres, and on the title it is the hour in which the next run begins.
    m_run = {};
    if (m_isTemporary && !m_startAutomatically)
        MissionManager::Load();
    else
        Location::Instance()->Reload();
    RunView::Get().OpenTitle();
    m_stateMachine.SetState(MissionState::None);
}

} // namespace vantrel
