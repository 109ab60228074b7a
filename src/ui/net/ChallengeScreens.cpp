#include "ui/net/ChallengeScreens.h"

#include "core/Debug.h"
#include "core/TimeScaleManager.h"
#include "engine/content/Fields.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "presentation/audio/SoundManager.h"
#include "ui/missions/Mission_MultiplayerChallengeAttack.h"
#include "ui/net/GUIPiece_GameNetChallenge.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/net/GUIPiece_GamePowerup.h"

namespace vantrel {

FIELDS(GUIScreen_GameNetChallengeIntro, timeTransitionDuration, flashChallengeDelay, flashSpeedScaleMax, beginSounds)
FIELDS(GUIScreen_GameNetChallengeResult, showPointsDelay, showPointsDuration, finalWaitDuration, timeTransitionDuration)

using Row = GUIElement_GameNetPlayerPoints;

static constexpr const char* IntroRequest = "mp_challenge_intro";
static constexpr const char* ResultRequest = "mp_challenge_result";

namespace {

GUIPiece_GameNetPoints& Points() { return *GUIPiece::Get<GUIPiece_GameNetPoints>(); }

// While the ride stands still there is time to read the players' names, and no powerup can be fired.
void SetStandstill(bool hasBegun)
{
    auto* powerup = GUIPiece::Get<GUIPiece_GamePowerup>();
    hasBegun ? Points().ShowNames() : Points().HideNames();
    hasBegun ? powerup->Hide() : powerup->Show();
}

// Along a quarter of a sine.
void SlowDown(const char* request, float initialScale, float elapsed, float duration)
{
    float share = duration > 0 ? elapsed / duration : 1;
    TimeScaleManager::SetTimeScale(request, initialScale - std::sin(std::min(initialScale, share) * Pi / 2));
}

} // namespace

float GUIScreen_GameNetChallengeIntro::FlashSpeedScale() const
{
    Ref<Mission> mission = Mission::Instance();
    const auto* attack = mission ? mission->As<Mission_MultiplayerChallengeAttack>() : nullptr;
    if (!attack || attack->gameDuration <= 0)
        return 1;
    float elapsed = NetClient::Instance()->GetClientBlackboard()->GetElapsedMissionTime();
    return Lerp(1.0f, flashSpeedScaleMax, std::clamp(elapsed / attack->gameDuration, 0.0f, 1.0f));
}

float GUIScreen_GameNetChallengeIntro::TotalShowDuration() const
{
    return flashChallengeDelay + GUIPiece_GameNetChallenge::Banner().CalculateFlashAudioDuration(FlashSpeedScale());
}

void GUIScreen_GameNetChallengeIntro::OnOpening()
{
    Super::OnOpening();
    GUIPiece_GameNetChallenge::Banner().ShowAttention();
    SetStandstill(true);
    m_hasFlashedChallenge = false;
    m_initialTimeScale = Time::Scale();
    TimeScaleManager::SetTimeScale(IntroRequest, m_initialTimeScale);
}

void GUIScreen_GameNetChallengeIntro::OnUpdate()
{
    SlowDown(IntroRequest, m_initialTimeScale, TimeSinceOpen(), timeTransitionDuration);
    GUIPiece_GameNetChallenge& banner = GUIPiece_GameNetChallenge::Banner();
    if (TimeSinceOpen() >= flashChallengeDelay && !std::exchange(m_hasFlashedChallenge, true))
        banner.Flash(FlashSpeedScale());
    // The banner shrinks in time: at its size it may lie on the hero, who has to be seen when the ride goes on.
    if (TimeSinceOpen() >= TotalShowDuration() - banner.closeUpTransition->hideDuration)
        banner.closeUpTransition->Hide();
}

void GUIScreen_GameNetChallengeIntro::OnClosing()
{
    Super::OnClosing();
    SoundManager::PlayRandomSound(beginSounds, SoundGroup::UI);
    TimeScaleManager::SetTimeScale(IntroRequest, 1);
    GUIPiece_GameNetChallenge::Banner().HideAttention();
    SetStandstill(false);
}

void GUIScreen_GameNetChallengeResult::OnCreated()
{
    Super::OnCreated();
    ListenForLife(m_state.StateUpdated, &GUIScreen_GameNetChallengeResult::OnStateUpdated);
}

void GUIScreen_GameNetChallengeResult::OnOpening()
{
    Super::OnOpening();
    GUIPiece_GameNetChallenge::Banner().ShowAttention();
    SetStandstill(true);
    m_state.SetState(State::SlowTime, true);
    m_initialTimeScale = Time::Scale();
    TimeScaleManager::SetTimeScale(ResultRequest, m_initialTimeScale);
}

void GUIScreen_GameNetChallengeResult::OnUpdate()
{
    SlowDown(ResultRequest, m_initialTimeScale, TimeSinceOpen(), timeTransitionDuration);
    m_state.UpdateState();
}

void GUIScreen_GameNetChallengeResult::OnStateUpdated(State state, float realTime, float)
{
    if (state == State::SlowTime) {
        if (realTime >= showPointsDelay)
            m_state.SetState(State::ShowPoints);
        return;
    }
    GUIElementList& rows = *Points().playerPointsList;
    for (int i = 0, count = rows.ElementCount(); i < count; i++) {
        Row& row = *rows.GetElementAt<Row>(i);
        if (row.IsShowingAddedPoints() || realTime < showPointsDuration * float(i) / float(count))
            continue;
        Debug::Log("Showing points for elem: ", row.PlayerName());
        row.ShowChallengePlacement();
    }
}

void GUIScreen_GameNetChallengeResult::OnClosing()
{
    Super::OnClosing();
    Points().playerPointsList->ForEachElement<Row>([](Row& row) { row.HideChallengePlacement(); });
    SetStandstill(false);
}

void GUIScreen_GameNetChallengeResult::OnClosed()
{
    Super::OnClosed();
    TimeScaleManager::SetTimeScale(ResultRequest, 1);
}

} // namespace vantrel
