#include "ui/run/GUIScreen_Game.h"

#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Threat.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/net/GUIPiece_GamePowerup.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/HUDPieces.h"
#include "ui/run/TrickShotManager.h"

namespace vantrel {

FIELDS(GUIScreen_Game, multiplayerCommentatorPosition, commentatorPositionBelowGoals, upsideDownCommentatorPosition,
       cameraEaseType, cameraEaseDuration, positionYFilter, offsetFilter, centreFilter, zoomFilter,
       playerChangeOffsetFilter, aspectRatioRange, zoomRatioRange, framing, eventCameraCentreOffset,
       multiplayerChallengeCameraCentreOffset, multiplayerScoresOnlyCameraCentreOffset)

void GUIScreen_Game::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Player::ViewJumped, &GUIScreen_Game::AddPlayerChangeOffset);
    // Before the step of the bodies, so that the picture of the same frame shows the answer.
    ListenForLife(Interface::CustomInput, [this] {
        if (IsOpen())
            UpdatePlayerInput();
    });
}

void GUIScreen_Game::OnOpening()
{
    Super::OnOpening();
    // After a photo that the game took in flight the view goes on as it was: the camera was left alone.
    const MainCamera* camera = MainCamera::Instance();
    m_snapNextCameraUpdate |= !camera || !camera->IsDirectedBy(*this);
    Input::SetPointerHiding(true);
    // What the player has pressed during a photo of the flight is still due.
    if (!GUIScreen_GamePhoto::IsPassing())
        m_isPauseDue = m_isPhotoDue = false;
    m_openingTime = Time::UnscaledNow();
}

void GUIScreen_Game::OnOpened()
{
    Super::OnOpened();
    if (const auto* dead = GUIScreen::Get<GUIScreen_GameDead>())
        dead->CacheSecondChanceAd();
}

Transform* GUIScreen_Game::CurrentCommentatorPosition() const
{
    if (MainCamera::Instance() && MainCamera::Instance()->FlipVertical())
        return upsideDownCommentatorPosition;
    if (Mission::Instance() && Mission::Instance()->IsMultiplayer())
        return multiplayerCommentatorPosition;
    const auto* goals = GUIPiece::Get<GUIPiece_GameChallengeList>();
    const auto* event = GUIPiece::Get<GUIPiece_GameEvent>();
    bool isTaken =
        (goals && goals->IsShowingList()) || (event && event->IsShowing() && event->descriptionTransition->IsShowing());
    return isTaken ? commentatorPositionBelowGoals.Get() : Super::CurrentCommentatorPosition();
}

bool GUIScreen_Game::IsLeftBehind()
{
    return Player::Instance() && Player::Instance()->IsCaught() && Threat::Instance() && Mission::Instance() &&
           Mission::Instance()->IsMultiplayer();
}

void GUIScreen_Game::OnUpdate()
{
    // A player whose hero was caught looks at the threat until the match is decided. That may take a minute, so it is
    // heard from further away than it looks.
    constexpr float LeftBehindVolume = 0.3f;
    SoundManager::DuckChannel(DuckGroup::World, "LeftBehind", IsLeftBehind() ? LeftBehindVolume : 1);
    if (Controls::WentDown(Actions::Special) && !Controls::WentDown(Actions::Pause))
        UpdateExtraInput();
    // The press that has opened this screen was meant for another one.
    bool wantsPause =
        Controls::WentDown(Actions::Pause) || (GUIScreenManager::IsBlocked() && Controls::WentDown(Actions::Back));
    m_isPauseDue |= wantsPause && Time::UnscaledNow() > m_openingTime;
    if (!GUIScreenManager::IsBlocked())
        DoWhatIsDue();
}

void GUIScreen_Game::DoWhatIsDue()
{
    Ref<TrickShotManager> photos = TrickShotManager::Instance();
    // The game may be taking one already.
    bool canTakePhoto = photos && photos->CurrentState() == TrickShotManager::State::None;
    if (std::exchange(m_isPauseDue, false))
        GUIScreenManager::OnBack();
    else if (std::exchange(m_isPhotoDue, false) && canTakePhoto)
        photos->TakePauseTrickShot();
}

// Takes a photo, or in matches uses the powerup that the player holds.
void GUIScreen_Game::UpdateExtraInput()
{
    auto* powerup = GUIPiece::Get<GUIPiece_GamePowerup>();
    if (Mission::Instance() && Mission::Instance()->AllowPhotos()) {
        // A player who takes a photo by a key goes on by keys.
        Controls::SetScheme(ControlScheme::Controller);
        PhotographSoon();
    } else if (powerup && powerup->IsShowing()) {
        powerup->UsePowerup();
    }
}

void GUIScreen_Game::OnClosing()
{
    Super::OnClosing();
    Input::SetPointerHiding(false);
    SoundManager::DuckChannel(DuckGroup::World, "LeftBehind", 1);
}

bool GUIScreen_Game::OnBack()
{
    Mission::Instance()->Pause();
    return true;
}

void GUIScreen_Game::UpdatePlayerInput()
{
    if (!Player::Instance())
        return;
    UpdateJumpInput();
    // The press may have replaced the hero's body.
    if (Player::Instance())
        UpdateTrickInput();
}

void GUIScreen_Game::UpdateJumpInput()
{
    float lift = GUICustomInput::IsJumpPressed() ? 1 : 0;
    // A second thumb may press before the first one has let go: for the hero that is a new press.
    if (Controls::WentDown(Actions::Jump))
        Player::Instance()->SetLiftInput(0);
    Player::Instance()->SetLiftInput(*Player::ReverseControls ? -lift : lift);
    if (lift > 0 || Controls::WentDown(Actions::Jump))
        PlayerInput.Raise();
}

namespace {
// A trick that was pressed together with a jump. It has to wait until the hero has left the ground, in his next step.
struct DueTrick {
    Player::TrickDirection direction{};
    double until = 0;
};
} // namespace

static PerGame<DueTrick> s_dueTrick;

static void StartTrick(Player::TrickDirection direction)
{
    constexpr double SecondsToTakeOff = 0.1;
    Player::Instance()->StartTrick(direction);
    if (!Player::Instance()->IsPerformingTrick())
        *s_dueTrick = {direction, Time::Now() + SecondsToTakeOff};
    GUIScreen_Game::PlayerInput.Raise();
}

void GUIScreen_Game::UpdateTrickInput()
{
    static constexpr std::pair<int, Player::TrickDirection> buttons[] = {
        {Actions::Left, Player::TrickDirection::Left},
        {Actions::Right, Player::TrickDirection::Right},
        {Actions::Up, Player::TrickDirection::Up},
        {Actions::Down, Player::TrickDirection::Down},
    };
    for (auto [action, direction] : buttons)
        if (Controls::WentDown(action)) {
            StartTrick(direction);
            return;
        }
    if (Time::Now() < s_dueTrick->until)
        Player::Instance()->StartTrick(s_dueTrick->direction);
    if (Player::Instance()->IsPerformingTrick())
        s_dueTrick->until = 0;
}

void GUIScreen_Game::OnGesture(GUIGestureType gesture)
{
    // Gestures and tricks are numbered alike: left, right, up, down.
    if (Player::Instance())
        StartTrick(Player::TrickDirection(int(gesture)));
}

} // namespace vantrel
