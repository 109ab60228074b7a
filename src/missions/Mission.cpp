#include "missions/Mission.h"

#include "core/AnalyticsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "player/Modifier.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "scoring/stunts/StuntManager.h"
#include "threats/Collectable.h"
#include "threats/CollectableChain.h"
#include "threats/Threat.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/front/GUIScreen_TitleLoad.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameLoad.h"
#include "ui/run/GUIScreen_GameOver.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "ui/run/GUIScreen_GameRestart.h"
#include "world/Location.h"
#include "world/SpawnParams.h"

namespace vantrel {

FIELDS(Mission, location, playerReference, transitionName, startSound, finishStings, modifiers, collectableChains,
       collectableChainsTrickShots, collectableChainsPowerups, initialCameraOffset)

static constexpr const char* RunCountKey = "mission_run_count";

int Mission::OverallRunCount() { return SaveGameManager::IsLoaded() ? SaveGameManager::GetProperty(RunCountKey) : 0; }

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
    OfferCollectableChains();
    if (auto* screen = GUIScreen::Get<GUIScreen_GameLoad>())
        ListenForLife(screen->GameLoaded, &Mission::OnGameLoaded);
    if (auto* screen = GUIScreen::Get<GUIScreen_Game>())
        ListenForLife(screen->Opening, &Mission::OnGameScreenOpening);
    if (auto* screen = GUIScreen::Get<GUIScreen_GamePause>())
        ListenForLife(screen->Opening, &Mission::OnPauseScreenOpening);
    if (auto* screen = GUIScreen::Get<GUIScreen_GameDead>()) {
        ListenForLife(screen->Opening, &Mission::OnGameDeadScreenOpening);
        ListenForLife(screen->Finished, &Mission::OnDeadScreenFinished);
    }
    if (auto* screen = GUIScreen::Get<GUIScreen_GameRestart>())
        ListenForLife(screen->ReadyToRestart, &Mission::OnReadyToRestart);
    for (const Ref<Modifier>& modifier : modifiers)
        TransformUtils::Instantiate(modifier.Get(), &GetTransform());
    m_stateMachine.SetState(MissionState::Loading);
    ListenForLife(Location::Loaded, &Mission::OnLocationLoaded);
    Location::Load(location);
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

Vec3 Mission::StartPos() const { return Location::Instance() ? Location::Instance()->StartPos() : Vec3(); }

Player* Mission::GetDefaultPlayerPrefab() const
{
    return playerReference ? playerReference->playerPrefab.Get() : nullptr;
}

Attachment* Mission::GetPlayerAttachment() const
{
    return GetDefaultPlayerPrefab() ? playerReference->playerAttachment.Get() : nullptr;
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
        !isOpen(GUIScreen::Get<GUIScreen_GameOver>())) {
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
    SoundManager::PlaySound(startSound, SoundGroup::UI);
    m_currentTime = 0;
    m_currentDistance = 0;
    m_recentCoinsGained = 0;
    m_recentTokensGained = 0;
    GUIScreenManager::ForceSetScreen<GUIScreen_GameLoad>();
    QueueBestDistanceSign();
    m_hasUsedSecondChance = false;
    ++*RunsSinceLaunch;
    m_stateMachine.SetState(MissionState::Running);
    OnStartMission();
    MissionStarted.Raise(*this);
}

void Mission::SpawnPlayer()
{
    Player* player = PlayerManager::SpawnPlayer(GetDefaultPlayerPrefab(), PlayerManager::PlayerType::Human_Local,
                                                StartPos(), Quat());
    OnPlayerSpawned();
    if (player)
        PlayerSpawned.Raise(*player);
}

void Mission::OnStateUpdated(MissionState state, float, float)
{
    if (state != MissionState::Running)
        return;
    if (const Player* player = Player::Instance()) {
        Vec3 position = player->GetTransform().WorldPosition();
        m_currentDistance =
            int(std::floor(position.x - StartPos().x - Location::Instance()->AccumulatedOriginOffset().x));
        m_currentTime += Time::Delta();
        auto* deadScreen = GUIScreen::Get<GUIScreen_GameDead>();
        if (player->CanDieByAvalanche() && !(deadScreen && deadScreen->IsOpen()) && !GUIScreenManager::IsBlocked() &&
            Threat::Instance() && Threat::Instance()->Contains(position))
            KillPlayer();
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
        return;
    }
    // Getting off is a change of body already.
    Player* player = Player::Instance()->Dismount(false, false, false);
    PlayerManager::ReplacePlayer(*player, world.deadPlayerPrefab, player->GetTransform().WorldPosition(),
                                 player->GetTransform().WorldRotation(), player->GetActor().Velocity(),
                                 Player::Level::None);
    if (AllowSecondChanceItem())
        GUIScreenManager::PushScreen<GUIScreen_GameDead>();
    else
        OnDeadScreenFinished();
}

void Mission::OnDeadScreenFinished()
{
    if (!IsRunning())
        return;
    PlayerKilled.Raise();
    OnPlayerKilled();
}

void Mission::StopMission(StopMissionResult result)
{
    Unlisten(Collectable_Coin::Collected, &Mission::OnCoinCollected);
    Unlisten(Collectable_Token::Collected, &Mission::OnTokenCollected);
    if (SaveGameManager::IsLoaded())
        SaveGameManager::SetProperty(RunCountKey, OverallRunCount() + 1);
    *RunDurationSinceLaunch += m_currentTime;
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
    if (result != StopMissionResult::Destroy && !finishStings.empty() && SoundManager::Instance())
        SoundManager::Instance()->PlaySting(finishStings[size_t(Random::Range(0, int(finishStings.size())))], false);
    SoundManager::StopAllSFX();
    CommitCoinsAndTokens();
    if (SaveGameManager::IsLoaded())
        SaveGameManager::UpdateBestDistance(MissionId(), m_currentDistance);
    m_stateMachine.SetState(MissionState::Stopped);
    Stopped.Raise();
    OnStopMission(result);
}

void Mission::OnStopMission(StopMissionResult result)
{
    AnalyticsManager::SendEvent("mission_stopped", "id", MissionId(), "result", result);
    AnalyticsManager::SendEvent("mission_stopped_extra", "coins",
                                AnalyticsManager::GetBucketValue(float(m_recentCoinsGained), 50), "duration",
                                AnalyticsManager::GetBucketValue(m_currentTime, 30));
    if (result == StopMissionResult::Finish) {
        Finished.Raise(*this);
        ShowGameOver(Score());
        return;
    }
    if (result == StopMissionResult::Destroy)
        return;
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

int Mission::BestScore() const
{
    auto board = SaveGameManager::IsLoaded() ? SaveGameManager::GetLeaderboard(MissionId()) : nullptr;
    return board && board->BestEntry() ? board->BestEntry()->Score() : 0;
}

void Mission::AddToLeaderboard(int score) const
{
    if (!SaveGameManager::IsLoaded())
        return;
    Difficulty difficulty = RankManager::CurrentDifficulty();
    int maxCombo = StuntManager::Instance() ? StuntManager::Instance()->MaxCombo() : 0;
    std::string extraData =
        SaveGameManager::GenerateScoreExtraData(score, m_currentDistance, m_currentTime, m_recentCoinsGained, 0,
                                                m_hasUsedSecondChance, -1, maxCombo, difficulty);
    SaveGameManager::AddLeaderboardEntry(
        MissionId(),
        SaveGameManager::GenerateLeaderboardEntry(SaveGameManager::LocalPlayerAvatarName(),
                                                  SaveGameManager::LocalPlayerName(), score, difficulty, extraData));
}

void Mission::ShowGameOver(int score)
{
    int best = BestScore();
    AddToLeaderboard(score);
    GUIScreenManager::ForceSetScreen<GUIScreen_GameOver>();
    if (auto* screen = GUIScreen::Get<GUIScreen_GameOver>())
        screen->Setup(score, best);
}

void Mission::OnCoinCollected(Collectable_Coin& coin)
{
    AddCoins(coin.coinCount);
    auto* piece = GUIPiece::Get<GUIPiece_GameCoinCount>();
    if (piece && coin.coinCount > 1)
        piece->ShowAddedCoinCount(coin.GetTransform().WorldPosition(), coin.coinCount);
}

void Mission::OnTokenCollected(Collectable_Token& token) { AddTokens(token.tokenCount); }

void Mission::AddCoins(int coins)
{
    m_pendingCoinCount += coins;
    OnIncrementCoinCount(coins);
    ShowCoinCount();
}

void Mission::AddTokens(int tokens)
{
    m_pendingTokenCount += tokens;
    ShowCoinCount();
}

void Mission::CommitCoinsAndTokens()
{
    if (!SaveGameManager::IsLoaded())
        return;
    if (int coins = std::exchange(m_pendingCoinCount, 0); coins > 0) {
        m_recentCoinsGained += coins;
        SaveGameManager::AddCoinsToCurrentDevice(coins);
        CoinsCommitted.Raise(coins);
    }
    if (int tokens = std::exchange(m_pendingTokenCount, 0); tokens > 0) {
        m_recentTokensGained += tokens;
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
    Location::Instance()->Reload();
    GUIScreenManager::SetScreen<GUIScreen_TitleLoad>();
    m_stateMachine.SetState(MissionState::None);
}

} // namespace vantrel
