// The life of a run.
#include "missions/Mission.h"

#include "core/AnalyticsManager.h"
#include "core/PhysicsManager.h"
#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "missions/Boosters.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/MissionManager.h"
#include "missions/MissionObjectives.h"
#include "missions/Products.h"
#include "missions/StartingMount.h"
#include "platform/Device.h"
#include "player/Attachment.h"
#include "player/Modifier.h"
#include "player/PlayerManager.h"
#include "presentation/audio/MusicLayer.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/challenges/Challenge.h"
#include "scoring/challenges/ChallengeManager.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/stunts/StuntManager.h"
#include "threats/Collectable.h"
#include "threats/CollectableChain.h"
#include "threats/Threat.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/run/GUIPiece_GameBooster.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIPiece_GameNotification.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/GUIScreen_GameRestart.h"
#include "ui/run/GUIScreen_Rank.h"
#include "ui/run/TrickShotManager.h"
#include "world/Location.h"
#include "world/SpawnParams.h"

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
    Log::Info("########## Mission instantiated: ", Name());
    ApplyMirrorMode();
    OfferCollectableChains();
    if (auto* screen = GUIScreen::Get<GUIScreen_GameLoad>())
        ListenForLife(screen->GameLoaded, &Mission::OnGameLoaded);
    if (auto* screen = GUIScreen::Get<GUIScreen_Game>()) {
        ListenForLife(screen->Opening, &Mission::OnGameScreenOpening);
        ListenForLife(screen->Closing, &Mission::OnGameScreenClosing);
    }
    if (auto* screen = GUIScreen::Get<GUIScreen_GamePause>()) {
        ListenForLife(screen->Opening, &Mission::OnPauseScreenOpening);
        ListenForLife(screen->Closing, &Mission::OnPauseScreenClosing);
    }
    if (auto* screen = GUIScreen::Get<GUIScreen_GamePhoto>()) {
        ListenForLife(screen->Opening, &Mission::OnTrickShotScreenOpening);
        ListenForLife(screen->Closing, &Mission::OnTrickShotScreenClosing);
    }
    ListenForLife(TrickShotManager::PhotoTaken, &Mission::OnPhotoTaken);
    if (auto* screen = GUIScreen::Get<GUIScreen_GameDead>()) {
        ListenForLife(screen->Opening, &Mission::OnGameDeadScreenOpening);
        ListenForLife(screen->SecondChanceUsed, &Mission::OnSecondChanceUsed);
        ListenForLife(screen->Finished, &Mission::OnDeadScreenFinished);
    }
    if (auto* screen = GUIScreen::Get<GUIScreen_GameRestart>())
        ListenForLife(screen->ReadyToRestart, &Mission::OnReadyToRestart);
    ListenForLife(ItemManager::ItemEquipped, &Mission::OnItemEquipped);
    LoadAssets();
    for (const Ref<Modifier>& modifier : modifiers)
        TransformUtils::Instantiate(modifier.Get(), &GetTransform());
    LoadDefaultPlayerReference();
    LoadCurrentStartingMount();
    m_stateMachine.SetState(MissionState::Loading);
    ListenForLife(Location::Loaded, &Mission::OnLocationLoaded);
    Location::Load(location);
}

// The next mission may live already.
void Mission::OnDestroyed()
{
    Log::Info("########## Mission destroyed: ", Name());
    UnloadAssets();
    UnloadDefaultPlayerReference();
    UnloadCurrentStartingMount();
    UnlinkLeaderboardGroup();
    Super::OnDestroyed();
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

// Cameras ask every frame, also between two worlds.
Vec3 Mission::StartPos() const
{
    if (Location::Instance())
        m_lastStartPos = Location::Instance()->StartPos();
    return m_lastStartPos;
}

bool Mission::IsPaused() const
{
    auto* pause = GUIScreen::Get<GUIScreen_GamePause>();
    return pause && pause->IsOpen();
}

void Mission::StartMission()
{
    if (!Location::Instance()) {
        m_startAutomatically = true;
        return;
    }
    auto isOpen = [](const GUIScreen* screen) { return screen && screen->IsOpen(); };
    if (!isOpen(GUIScreen::Get<GUIScreen_TitleLoad>()) && !isOpen(GUIScreen::Get<GUIScreen_Title>()) &&
        !isOpen(GUIScreen::Get<GUIScreen_Hub>()) && !isOpen(GUIScreen::Get<GUIScreen_GameOver>())) {
        m_startAutomatically = true;
        GUIScreenManager::SetScreen<GUIScreen_TitleLoad>();
        return;
    }
    m_startAutomatically = false;
    if (IsStopped()) {
        m_startAutomatically = true;
        GUIScreenManager::SetScreen<GUIScreen_GameRestart>();
        return;
    }
    if (m_stateMachine.State() != MissionState::None) {
        Log::Error("Invalid mission state for StartMission: ", EnumName(m_stateMachine.State()));
        return;
    }
    ListenForLife(Collectable_Coin::Collected, &Mission::OnCoinCollected);
    ListenForLife(Collectable_Token::Collected, &Mission::OnTokenCollected);
    ListenForLife(Player::Mounted, &Mission::OnPlayerMounted);
    m_run = {};
    SoundManager::PlaySound(startSound, SoundGroup::UI);
    if (ItemManager::Instance() && SaveGameManager::IsLoaded())
        ItemManager::Instance()->MarkEquippedItemsUsed();
    LinkLeaderboardGroup();
    GUIScreenManager::ForceSetScreen<GUIScreen_GameLoad>();
    if (Ref<CommentManager> commentator = CommentManager::Instance()) {
        commentator->SyncComments();
        commentator->LoadComments(comments);
    }
    QueueBestDistanceSign();
    ApplyMirrorMode();
    platform::Device::AllowScreenSleep(false);
    if (SaveGameManager::IsLoaded())
        SetHasBeenUsed(true);
    ++*RunsSinceLaunch;
    m_stateMachine.SetState(MissionState::Running);
    OnStartMission();
    MissionStarted.Raise(*this);
}

void Mission::SelectStartingBooster(Item_Booster* booster)
{
    m_run.startingBooster = booster;
    if (booster)
        AnalyticsManager::SendEvent("booster_use", "name", booster->Name(), "mode", "initial");
}

static void ShowWhatRunsOut()
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameBooster>())
        piece->ShowIfNeeded();
}

void Mission::OnPlayerMounted(Player&, Player&, Actor*, bool) { ShowWhatRunsOut(); }

void Mission::InvokeSpawnPlayer() { m_spawning = StartRoutine(SpawnPlayer()); }

// Somebody may wait at the start with what the hero will ride. A mount that isn't loaded by now is done without.
Routine Mission::SpawnPlayer()
{
    Ref<StartingMount> mount = GetCurrentStartingMount();
    if (mount) {
        Ref<Object> companion = mount->npc;
        if (!companion && mount->useDefaultPlayerNPC && GetPlayerReference())
            companion = GetPlayerReference()->npcPrefab;
        float delay = mount->playerSpawnDelay;
        if (companion && delay > 0) {
            if (mount->npcSpawnDelay > 0)
                co_await WaitForSeconds(mount->npcSpawnDelay);
            Vec3 place = StartPos() + Vec3(mount->npcOffset);
            // The ground is at 0 only where the hero begins.
            place.y += PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(0);
            m_currentStartingMountNPC = Pool::Spawn(companion, place, Quat());
            delay -= mount->npcSpawnDelay;
        }
        if (delay > 0)
            co_await WaitForSeconds(delay);
        DespawnCompanion();
    }
    Ref<Player> prefab = mount ? mount->playerPrefab : Ref<Player>();
    if (!prefab) {
        co_await WaitUntil([this] { return !m_isLoadingPlayerReference; });
        prefab = GetDefaultPlayerPrefab();
    }
    Ref<Player> player = PlayerManager::SpawnPlayer(prefab, PlayerManager::PlayerType::Human_Local, StartPos(), Quat());
    if (!player) {
        Log::Error("Nobody can ride: ", Name());
        // As if it went: what follows is up to the player.
        StopMission(StopMissionResult::Destroy);
        ShowGameOverFail("GAME_OVER_NOBODY");
        co_return;
    }
    if (mount)
        for (const Ref<Attachment>& attachment : mount->playerAttachments)
            player->TryAttach(*attachment, false, false);
    if (m_run.startingBooster) {
        m_run.startingBooster->Use();
        player = Player::Instance();
    }
    ShowWhatRunsOut();
    OnPlayerSpawned();
    if (player)
        PlayerSpawned.Raise(*player);
}

void Mission::DespawnCompanion() { Pool::Despawn(std::exchange(m_currentStartingMountNPC, {})); }

void Mission::OnStateUpdated(MissionState state, float, float)
{
    if (state != MissionState::Running)
        return;
    Ref<Location> world = Location::Instance();
    if (const Player* player = Player::Instance(); player && world) {
        Vec3 position = player->GetTransform().WorldPosition();
        m_run.distance = int(std::floor(position.x - StartPos().x - world->AccumulatedOriginOffset().x));
        m_run.time += Time::Delta();
        auto* deadScreen = GUIScreen::Get<GUIScreen_GameDead>();
        if (player->CanDieByAvalanche() && !(deadScreen && deadScreen->IsOpen()) && !GUIScreenManager::IsBlocked() &&
            Threat::Instance() && Threat::Instance()->Contains(position))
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
        // Nobody is left whom the run could go on with.
        OnDeadScreenFinished();
        return;
    }
    // Getting off is a change of body already.
    Player* player = Player::Instance()->Dismount(false, false, false);
    PlayerManager::ReplacePlayer(*player, world.deadPlayerPrefab, player->GetTransform().WorldPosition(),
                                 player->GetTransform().WorldRotation(), player->GetActor().Velocity(),
                                 Player::Level::None);
    if (AllowSecondChanceItem()) {
        if (StuntManager::Instance())
            StuntManager::Instance()->BreakCombo();
        Ref<TrickShotManager> photos = TrickShotManager::Instance();
        if (!photos || !photos->TakeOverDeathScreen())
            GUIScreenManager::PushScreen<GUIScreen_GameDead>();
    } else {
        OnDeadScreenFinished();
    }
}

// The booster itself brings him back.
void Mission::OnSecondChanceUsed(Item_Booster& booster)
{
    m_run.hasUsedSecondChance = true;
    AnalyticsManager::SendEvent("booster_use", "name", booster.Name(), "mode", "second_chance");
    ShowWhatRunsOut();
}

// Caught, and nothing is on its way any more that would bring him back.
bool Mission::IsBeyondHelp(const Player& player) const
{
    auto* game = GUIScreen::Get<GUIScreen_Game>();
    Ref<Item_Booster> booster = Item_Booster::Instance();
    Ref<TrickShotManager> photos = TrickShotManager::Instance();
    return player.As<Player_Dead>() && game && game->IsOpen() && !GUIScreenManager::IsBlocked() &&
           !(booster && booster->CurrentProgress() > 0) && !(photos && photos->OwesDeathScreen());
}

void Mission::OnDeadScreenFinished()
{
    // Matches go on without him.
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
    Unlisten(Player::Mounted, &Mission::OnPlayerMounted);
    if (IsStopped()) {
        if (result == StopMissionResult::Restart) {
            m_startAutomatically = true;
            GUIScreenManager::SetScreen<GUIScreen_GameRestart>();
        } else {
            Log::Error("Attempted to stop mission that is already stopped, result: ", EnumName(result));
        }
        return;
    }
    if (!IsRunning()) {
        Log::Warning("Invalid mission state for StopMission: ", EnumName(m_stateMachine.State()));
        return;
    }
    UnlinkLeaderboardGroup();
    if (result != StopMissionResult::Destroy && SoundManager::Instance())
        SoundManager::Instance()->PlaySting(Random::Pick(finishStings), false);
    SoundManager::StopAllSFX();
    CommitCoinsAndTokens();
    if (Ref<CommentManager> commentator = CommentManager::Instance())
        commentator->UnloadComments(comments);
    if (SaveGameManager::IsLoaded())
        SaveGameManager::UpdateBestDistance(MissionId(), m_run.distance);
    StopRoutine(m_spawning);
    DespawnCompanion();
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNotification>())
        piece->ClearTargetScores();
    platform::Device::AllowScreenSleep(true);
    m_stateMachine.SetState(MissionState::Stopped);
    Stopped.Raise();
    OnStopMission(result);
}

void Mission::OnStopMission(StopMissionResult result)
{
    AnalyticsManager::SendEvent("mission_stopped", "id", MissionId(), "result", result, "difficulty",
                                RankManager::CurrentDifficulty(), "mirror", MirrorMode() ? "True" : "False");
    AnalyticsManager::SendEvent("mission_stopped_extra", "coins",
                                AnalyticsManager::GetBucketValue(float(m_run.coinsGained), 50), "duration",
                                AnalyticsManager::GetBucketValue(m_run.time, 30));
    if (result == StopMissionResult::Finish) {
        Finished.Raise(*this);
        ShowGameOver(Score());
        return;
    }
    // What he has reached waits for the next menu.
    if (result == StopMissionResult::Destroy)
        return;
    if (!GUIScreen_Rank::CanSkipScreen()) {
        // What he has paid for still comes after it.
        m_startAutomatically = result == StopMissionResult::Restart && TokensToRestart() > 0;
        return GUIScreen_Rank::Show();
    }
    if (result == StopMissionResult::Restart)
        m_startAutomatically = true;
    GUIScreenManager::ForceSetScreen<GUIScreen_GameRestart>();
}

void Mission::Destroy()
{
    StopMission(StopMissionResult::Destroy);
    DestroyNow(&GetObject());
}

void Mission::QueueBestDistanceSign() const
{
    SpawnManager* spawner = SpawnManager::GetInstance(SpawnLayer::Game);
    const Ref<SpawnParams>& sign = Location::Instance()->spawnSettings.bestDistanceSign;
    int best = SaveGameManager::IsLoaded() ? SaveGameManager::GetBestDistance(MissionId()) : 0;
    if (ShowBestDistanceSign() && spawner && sign && best > 0)
        spawner->QueueSpawn(*sign, SpawnManager::SpawnFlags::None, best);
}

void Mission::LinkLeaderboardGroup()
{
    UnlinkLeaderboardGroup();
    Ref<LeaderboardManager> manager = LeaderboardManager::Instance();
    m_leaderboardGroup = manager ? manager->GetLeaderboardGroup(MissionId()) : nullptr;
    m_personalBestScore = m_leaderboardGroup ? m_leaderboardGroup->PersonalBestScore() : 0;
    if (!m_leaderboardGroup)
        return;
    ListenForLife(m_leaderboardGroup->FriendsLeaderboardLoaded, &Mission::OnFriendsLeaderboardLoaded);
    m_leaderboardGroup->LoadLeaderboard(LeaderboardScope::Friends);
}

void Mission::UnlinkLeaderboardGroup()
{
    if (auto group = std::exchange(m_leaderboardGroup, nullptr))
        Unlisten(group->FriendsLeaderboardLoaded, &Mission::OnFriendsLeaderboardLoaded);
}

void Mission::OnFriendsLeaderboardLoaded(const LoadedLeaderboard& loaded)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameNotification>())
        piece->SetTargetScores(GenerateTargetScores(&loaded.board, loaded.personalBest.get()));
}

std::shared_ptr<SaveGameLeaderboardEntry> Mission::MakeLeaderboardEntry(int score) const
{
    Difficulty difficulty = RankManager::CurrentDifficulty();
    int maxCombo = StuntManager::Instance() ? StuntManager::Instance()->MaxCombo() : 0;
    std::string extraData = SaveGameManager::GenerateScoreExtraData(
        score, m_run.distance, m_run.time, m_run.coinsGained, int(m_run.screenshotIds.size()),
        m_run.hasUsedSecondChance, m_currentStartingMountIndex, maxCombo, difficulty);
    const Item* avatar = SaveGameManager::LocalPlayerAvatar();
    return SaveGameManager::GenerateLeaderboardEntry(avatar ? avatar->iconName : "", SaveGameManager::LocalPlayerName(),
                                                     score, difficulty, extraData);
}

void Mission::ShowGameOver(int score)
{
    if (LeaderboardUtils::IsScoreBetter(Sorting(), score, m_personalBestScore))
        m_personalBestScore = score;
    GUIScreenManager::ForceSetScreen<GUIScreen_GameOver>();
    if (auto* screen = GUIScreen::Get<GUIScreen_GameOver>())
        screen->Setup(score, MissionId(), MakeLeaderboardEntry(score), badScoreThreshold);
}

void Mission::ShowGameOverFail(const std::string& reason)
{
    GUIScreenManager::ForceSetScreen<GUIScreen_GameOver>();
    if (auto* screen = GUIScreen::Get<GUIScreen_GameOver>())
        screen->SetupFail(reason);
}

void Mission::OnCoinCollected(Collectable_Coin& coin)
{
    AddCoins(coin.coinCount);
    auto* piece = GUIPiece::Get<GUIPiece_GameCoinCount>();
    if (piece && coin.coinCount > 1)
        piece->ShowAddedCoinCount(coin.GetTransform().WorldPosition(),
                                  coin.coinCount * Item_CoinDoubler::CoinMultiplier());
}

void Mission::OnTokenCollected(Collectable_Token& token) { AddTokens(token.tokenCount); }

void Mission::AddCoins(int coins)
{
    m_pendingCoinCount += coins * Item_CoinDoubler::CoinMultiplier();
    OnIncrementCoinCount(coins);
    ShowCoinCount();
}

void Mission::AddTokens(int tokens)
{
    m_pendingTokenCount += tokens * Item_CoinDoubler::CoinMultiplier();
    ShowCoinCount();
}

void Mission::CommitCoinsAndTokens()
{
    if (!SaveGameManager::IsLoaded())
        return;
    if (int coins = std::exchange(m_pendingCoinCount, 0); coins > 0) {
        m_run.coinsGained += coins;
        SaveGameManager::AddCoinsToCurrentDevice(coins);
        CoinsCommitted.Raise(coins);
    }
    if (int tokens = std::exchange(m_pendingTokenCount, 0); tokens > 0) {
        m_run.tokensGained += tokens;
        SaveGameManager::AddTokensToCurrentDevice(tokens);
    }
    ShowCoinCount();
}

void Mission::ShowCoinCount() const
{
    auto* piece = GUIPiece::Get<GUIPiece_GameCoinCount>();
    if (!piece || !SaveGameManager::IsLoaded())
        return;
    piece->SetCoinCount(SaveGameManager::Coins() + m_pendingCoinCount);
    piece->SetTokenCount(SaveGameManager::Tokens() + m_pendingTokenCount);
}

void Mission::OnReadyToRestart()
{
    if (!IsStopped()) {
        Log::Error("Mission in invalid state in OnReadyToRestart: ", EnumName(m_stateMachine.State()));
        return;
    }
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    if (m_isTemporary && !m_startAutomatically)
        MissionManager::Load();
    else
        Location::Instance()->Reload();
    GUIScreenManager::SetScreen<GUIScreen_TitleLoad>();
    m_stateMachine.SetState(MissionState::None);
}

} // namespace vantrel
