#include "ui/missions/Mission_MultiplayerChallengeAttack.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetServer.h"
#include "net/ServerBlackboard.h"
#include "scoring/challenges/Challenge.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/net/ChallengeScreens.h"
#include "ui/net/GUIPiece_GameNetChallenge.h"
#include "ui/run/GUIPiece_GameCoinCount.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission_MultiplayerChallengeAttack, finalChallenge, finalChallengeThreatOffset, gameDuration,
       initialChallengeDelay)

using ScreenState = BlackboardScreenState;

// Holds back the first dare until the hero is there, when InvokeSpawnPlayer sets its real delay.
static constexpr float LongDelay = 1000;
static constexpr float RetryDelay = 10;
// As a dare begins the hero may just be doing what it forbids, in a row of coins or in a fall. For this long it is
// forgiven.
static constexpr float SecondsToStop = 1.5f;

static void BlockCoinCount(bool isBlocked)
{
    if (auto* piece = GUIPiece::Get<GUIPiece_GameCoinCount>())
        piece->BlockAutoShow = isBlocked;
}

float Mission_MultiplayerChallengeAttack::ShowChallengeDuration() const
{
    return GUIScreen::Get<GUIScreen_GameNetChallengeIntro>()->TotalShowDuration();
}
float Mission_MultiplayerChallengeAttack::ShowPointsDuration() const
{
    return GUIScreen::Get<GUIScreen_GameNetChallengeResult>()->TotalShowDuration();
}

void Mission_MultiplayerChallengeAttack::OnStartMission()
{
    Super::OnStartMission();
    m_newChallengeTimer = LongDelay;
    BlockCoinCount(true);
}

void Mission_MultiplayerChallengeAttack::InvokeSpawnPlayer()
{
    Super::InvokeSpawnPlayer();
    m_newChallengeTimer = initialChallengeDelay;
}

void Mission_MultiplayerChallengeAttack::OnGameLoaded()
{
    Super::OnGameLoaded();
    m_synchroniseChallenge = true;
}

void Mission_MultiplayerChallengeAttack::OnClientBlackboardUpdated(ClientBlackboard& match)
{
    Super::OnClientBlackboardUpdated(match);
    m_synchroniseChallenge = true;
}

void Mission_MultiplayerChallengeAttack::OnStopMission(StopMissionResult result)
{
    DestroyChallenge(m_activeChallenge);
    m_activeChallenge = nullptr;
    m_challengeQueue.clear();
    BlockCoinCount(false);
    Super::OnStopMission(result);
}

void Mission_MultiplayerChallengeAttack::OnUpdateMission()
{
    if (m_synchroniseChallenge && HasGameBegun() && !GUIScreenManager::IsBlocked())
        m_synchroniseChallenge = !SynchroniseChallenge(*NetClient::Instance()->GetClientBlackboard());
    Super::OnUpdateMission();
    if (m_activeChallenge && !m_hasChallengeBegun)
        BeginChallenge(*NetClient::Instance()->GetClientBlackboard());
}

void Mission_MultiplayerChallengeAttack::BeginChallenge(const ClientBlackboard& match)
{
    if (match.ScreenState() != ScreenState::Game || GUIScreen::IsOpen<GUIScreen_GameNetChallengeIntro>())
        return;
    bool forgives = m_activeChallenge->multiplayerRequirements.failOnComplete && !match.ChallengeIsFinal();
    if (forgives && (m_timeSinceChallenge += Time::Delta()) < SecondsToStop)
        return;
    m_hasChallengeBegun = true;
    m_activeChallenge->GetObject().SetActive(true);
}

void Mission_MultiplayerChallengeAttack::OnUpdateServer()
{
    Super::OnUpdateServer();
    ServerBlackboard& match = *NetServer::Instance()->GetServerBlackboard();
    ScreenState goesOn = match.IsPaused() ? ScreenState::Pause : ScreenState::Game;
    if (match.ScreenState() == ScreenState::Points && match.ScreenStateRealTime() > ShowPointsDuration()) {
        match.AddChallengePointsAndReset();
        match.SetScreenState(!match.IsPaused() && SelectNextChallenge() ? ScreenState::Challenge : goesOn);
    } else if (match.ScreenState() == ScreenState::Challenge && match.ScreenStateRealTime() > ShowChallengeDuration()) {
        match.SetScreenState(goesOn);
    } else if (match.ScreenState() == ScreenState::Game) {
        UpdateGame(match);
    }
}

void Mission_MultiplayerChallengeAttack::UpdateGame(ServerBlackboard& match)
{
    if (UpdateTimeUntilPodium(match))
        return;
    m_newChallengeTimer = std::max(m_newChallengeTimer - Time::Delta(), 0.0f);
    if (match.IsChallengeResolved()) {
        match.CalculateChallengeResults();
        match.SetScreenState(ScreenState::Points);
    } else if (!match.HasChallenge() && m_newChallengeTimer <= 0 && SelectNextChallenge()) {
        match.SetScreenState(ScreenState::Challenge);
    }
}

bool Mission_MultiplayerChallengeAttack::SelectNextChallenge()
{
    ServerBlackboard* match = NetServer::Instance()->GetServerBlackboard();
    if (!match) {
        Log::Error("SelectNextMultiplayerChallenge: No server game state");
        return false;
    }
    if (match->IsAnyPlayerWinner() || match->IsDeserted())
        return false;
    float time = match->GetElapsedMissionTime();
    Log::Info("Selecting next challenge, time: ", time);
    auto set = [&](const Challenge& challenge, bool isFinal) {
        const auto& rules = challenge.multiplayerRequirements;
        match->SetChallenge(challenge.Name(), rules.activeDuration, rules.failOnComplete, isFinal);
        return true;
    };
    if (time >= gameDuration && finalChallenge)
        return set(*finalChallenge, true);
    for (size_t tries = challenges.size(); tries > 0; tries--) {
        if (m_challengeQueue.empty()) {
            m_challengeQueue = challenges;
            ListUtils::Shuffle(m_challengeQueue);
        }
        // A dare that may not come yet waits until all others have had their turn.
        Ref<Challenge> next = m_challengeQueue.front();
        m_challengeQueue.erase(m_challengeQueue.begin());
        if (next && time >= next->multiplayerRequirements.startTime && next != finalChallenge)
            return set(*next, false);
    }
    Log::Error("[MISSION] Could not find any valid challenges to show");
    m_newChallengeTimer = RetryDelay;
    return false;
}

bool Mission_MultiplayerChallengeAttack::SynchroniseChallenge(const ClientBlackboard& match)
{
    if (!match.HasChallenge()) {
        if (!m_activeChallenge)
            return true;
        Log::Info("[MISSION] Server cleared current challenge");
        DestroyChallenge(m_activeChallenge);
        m_activeChallenge = nullptr;
        if (match.IsAnyPlayerWinner())
            GUIPiece_GameNetChallenge::Banner().Hide();
        return true;
    }
    const std::string& name = match.ChallengeName();
    // The same one may follow itself, and is introduced again.
    bool isAnew = m_hasChallengeBegun && match.ScreenState() == ScreenState::Challenge;
    if (m_activeChallenge && m_activeChallenge->Name() == name && !isAnew)
        return true;
    Ref<Challenge> prefab = ListUtils::FindByName(challenges, name);
    if (!prefab && finalChallenge && finalChallenge->Name() == name)
        prefab = finalChallenge;
    if (!prefab) {
        Log::Error("[MISSION] Challenge not found: ", name);
        // Not tried again: only the host can name another one.
        return true;
    }
    DestroyChallenge(m_activeChallenge);
    m_activeChallenge = InstantiateChallenge(*prefab, false);
    m_activeChallenge->GetObject().SetActive(false);
    m_hasChallengeBegun = false;
    m_timeSinceChallenge = 0;
    if (prefab == finalChallenge)
        SpawnThreat();
    GUIPiece_GameNetChallenge::Banner().ShowChallenge(*m_activeChallenge);
    Log::Info("[MISSION] Started new challenge: ", name);
    return true;
}

void Mission_MultiplayerChallengeAttack::SpawnThreat() const
{
    Location& world = *Location::Instance();
    world.SpawnThreat(StartPos().x + world.AccumulatedOriginOffset().x + float(CurrentDistance()) +
                      finalChallengeThreatOffset);
}

void Mission_MultiplayerChallengeAttack::OnChallengeComplete(Challenge& challenge)
{
    if (&challenge == m_activeChallenge.Get())
        NetClient::Instance()->GetClientBlackboard()->SetChallengeComplete(challenge.Name());
    else
        Log::Error("Unexpected challenge completed: ", challenge.Name());
}

bool Mission_MultiplayerChallengeAttack::SynchroniseScreen(ClientBlackboard& match)
{
    if (match.ScreenState() == ScreenState::Points)
        ShowOverGame(GUIScreen::Get<GUIScreen_GameNetChallengeResult>());
    else if (match.ScreenState() == ScreenState::Challenge)
        ShowOverGame(GUIScreen::Get<GUIScreen_GameNetChallengeIntro>());
    return Super::SynchroniseScreen(match);
}

void Mission_MultiplayerChallengeAttack::OnGameScreenOpening(GUIScreen& screen)
{
    Super::OnGameScreenOpening(screen);
    // The screen with the results leaves its shade over the ride, as a new dare may follow at once.
    GUIPiece_GameNetChallenge::Banner().HideAttention();
    if (!m_activeChallenge)
        return;
    GUIPiece_GameNetChallenge::Banner().ShowChallenge(*m_activeChallenge);
    Log::Info("[MISSION] Game screen opened, showing challenge: ", m_activeChallenge->Name());
}

void Mission_MultiplayerChallengeAttack::OnPauseScreenOpening(GUIScreen& screen)
{
    Super::OnPauseScreenOpening(screen);
    // The screen with the results leaves its shade here, too.
    GUIPiece_GameNetChallenge::Banner().HideAttention();
    GUIPiece_GameNetChallenge::Banner().ShowPauseTransition();
}

void Mission_MultiplayerChallengeAttack::OnPauseScreenClosing(GUIScreen& screen)
{
    Super::OnPauseScreenClosing(screen);
    GUIPiece_GameNetChallenge::Banner().HidePauseTransition();
}

} // namespace vantrel
