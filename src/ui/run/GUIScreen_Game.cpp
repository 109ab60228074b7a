#include "ui/run/GUIScreen_Game.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/input/Controls.h"
#include "engine/input/Input.h"
#include "engine/picture/Camera.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Threat.h"
#include "ui/core/GUIInput.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/net/GUIPiece_GameNetChallenge.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/net/GUIPiece_GamePowerup.h"
#include "ui/run/GUIPiece_GameChallengeList.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "ui/run/HUDPieces.h"
#include "ui/run/TrickShotManager.h"
#include "world/Location.h"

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

// A match goes on without a hero who was caught: his player watches the threat that has taken him.
static bool IsLeftBehind()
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

void GUIScreen_Game::OnLocationOriginChanged(Vec3 offset)
{
    m_cameraTarget.pos += offset;
    m_filteredCameraTarget.pos += offset;
}

bool GUIScreen_Game::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                        CameraTarget& currentTarget)
{
    if (!Location::Instance())
        return false;
    m_cameraSettings = Location::Instance()->environmentSettings.cameraSettings;
    // An update without time, as after a shift of the world, lets nothing glide on.
    float gameDelta = deltaTime > 0 ? Time::Delta() : 0;
    UpdateHeightAboveFloor(gameDelta);
    UpdateFilteredCameraTarget(deltaTime, gameDelta);

    if (m_overrideCameraTarget && Player::Instance())
        m_overrideCameraTarget->pos = Player::Instance()->LookAtPos();
    CameraTarget usual = m_filteredCameraTarget;
    const Player* player = IsLeftBehind() ? nullptr : Player::Instance().Get();
    framing.Open(usual, *MainCamera::Instance(), player ? player->LookAtPos().y + m_playerChangeOffset.y : usual.pos.y);
    CameraTarget goal = m_overrideCameraTarget.value_or(usual);
    currentTarget = goal;
    if (elapsedTime < cameraEaseDuration) {
        currentTarget = initialTarget;
        currentTarget.EaseTo(goal, cameraEaseType, elapsedTime, cameraEaseDuration);
    }
    return true;
}

// Where the hero will be: he falls until he meets the ground, and slides along it.
Vec2 GUIScreen_Game::PredictFlight(Vec2 position) const
{
    const CameraSettings& settings = *m_cameraSettings;
    Vec2 velocity = Player::Instance()->GetActor().Velocity();
    float step = settings.lookAheadTime / float(std::max(settings.lookAheadSamples, 1));
    for (int i = 0; i < settings.lookAheadSamples; i++) {
        velocity += Physics2D::Gravity() * step;
        float speed = velocity.Length();
        RayHit2D hit;
        if (Physics2D::RayCast(position, velocity, step * speed, settings.terrainHeightLayerMask, {&hit, 1}) == 0) {
            position += velocity * step;
            continue;
        }
        position = hit.point + hit.normal * settings.lookAheadCollisionRadius;
        Vec2 tangent = GeometryUtils::RotateRight(hit.normal);
        velocity = tangent * (tangent.x < 0 ? -speed : speed);
    }
    return position;
}

void GUIScreen_Game::UpdateHeightAboveFloor(float gameDelta)
{
    const CameraSettings& settings = *m_cameraSettings;
    const Player* player = Player::Instance();
    Vec2 start = (player ? player->LookAtPos() : MainCamera::Instance()->GetTransform().WorldPosition()).XY();
    Vec2 ahead = player ? PredictFlight(start) : start;
    RayHit2D floor;
    float height = 0;
    if (Physics2D::RayCast(ahead, {0, -1}, Infinity, settings.terrainHeightLayerMask, {&floor, 1}) > 0)
        height = std::max(0.0f, Lerp(start.y, ahead.y, settings.lookAheadHeightStartRatio) - floor.point.y);
    m_filteredHeightAboveFloor = Lerp(m_filteredHeightAboveFloor, height, settings.heightAboveFloorFilter * gameDelta);
}

// Away from what stands in the upper left.
Vec2 GUIScreen_Game::CentreOffset() const
{
    auto isShowing = [](const GUIPiece* piece) { return piece && piece->IsShowing(); };
    if (isShowing(GUIPiece::Get<GUIPiece_GameEvent>()))
        return eventCameraCentreOffset;
    if (isShowing(GUIPiece::Get<GUIPiece_GameNetChallenge>()))
        return multiplayerChallengeCameraCentreOffset;
    if (isShowing(GUIPiece::Get<GUIPiece_GameNetPoints>()))
        return multiplayerScoresOnlyCameraCentreOffset;
    return {};
}

// Near the ground or high above it, with the threat close or far: four framings, and two more for the start.
CameraTargetSettings GUIScreen_Game::FollowPlayer(float deltaTime, float gameDelta)
{
    const CameraSettings& settings = *m_cameraSettings;
    const Player& player = *Player::Instance();
    Vec3 lookAt = player.LookAtPos();
    float distance = settings.threatFarDistance;
    if (Threat::Instance())
        distance = std::max(0.0f, player.GetTransform().WorldPosition().x -
                                      Threat::Instance()->GetTransform().WorldPosition().x);
    if (m_snapNextCameraUpdate) {
        m_playerChangeOffset = {};
        m_cameraTarget.pos = lookAt;
    } else {
        m_playerChangeOffset = Lerp(m_playerChangeOffset, {}, playerChangeOffsetFilter * deltaTime);
        m_cameraTarget.pos.x = lookAt.x + m_playerChangeOffset.x;
        m_cameraTarget.pos.y =
            Lerp(m_cameraTarget.pos.y, lookAt.y + m_playerChangeOffset.y, positionYFilter * gameDelta);
        distance = Lerp(m_filteredThreatDistance, distance, settings.threatDistanceFilter * deltaTime);
    }
    m_filteredThreatDistance = distance;

    float far = InverseLerp(settings.threatCloseDistance, settings.threatFarDistance, distance);
    CameraTargetSettings ground = settings.groundThreatClose, air = settings.airThreatClose;
    ground.LerpTo(settings.groundThreatFar, far);
    air.LerpTo(settings.airThreatFar, far);
    float run = float(Mission::Instance() ? Mission::Instance()->CurrentDistance() : 0);
    if (run < settings.introDistanceTransition.max) {
        float intro = 1 - settings.introDistanceTransition.GetNormalisedValue(run);
        ground.LerpTo(settings.groundIntro, intro);
        air.LerpTo(settings.airIntro, intro);
    }
    ground.LerpTo(air, InverseLerp(settings.terrainHeightMin, settings.terrainHeightMax, m_filteredHeightAboveFloor));
    ground.centre += CentreOffset();
    return ground;
}

// From the caught hero the view glides to what has taken him, and with it over roofs and steps.
void GUIScreen_Game::FollowThreat(Vec3 place, float deltaTime, float gameDelta)
{
    Vec3 before = m_cameraTarget.pos;
    if (auto ground = PhysicsManager::Instance()->GetGroundHeight(place.x))
        place.y = *ground;
    m_cameraTarget.pos = place;
    bool isNew = !std::exchange(m_isFollowingThreat, true);
    if (m_snapNextCameraUpdate) {
        m_playerChangeOffset = {};
        return;
    }
    if (isNew)
        m_playerChangeOffset = before - place;
    m_playerChangeOffset = Lerp(m_playerChangeOffset, {}, playerChangeOffsetFilter * deltaTime);
    m_cameraTarget.pos.x += m_playerChangeOffset.x;
    m_cameraTarget.pos.y = Lerp(before.y, place.y, positionYFilter * gameDelta);
}

void GUIScreen_Game::UpdateFilteredCameraTarget(float deltaTime, float gameDelta)
{
    CameraTargetSettings look = m_cameraSettings->loading;
    Ref<Mission> mission = Mission::Instance();
    Ref<Object> companion = mission ? mission->CurrentStartingMountNPC() : nullptr;
    if (Player::Instance() && !IsLeftBehind()) {
        m_isFollowingThreat = false;
        look = FollowPlayer(deltaTime, gameDelta);
    } else if (companion) {
        look = m_cameraSettings->groundThreatClose;
        m_cameraTarget.pos = companion->WorldPosition();
        if (auto ground = PhysicsManager::Instance()->GetGroundHeight(m_cameraTarget.pos.x))
            m_cameraTarget.pos.y = *ground + Location::Instance()->spawnSettings.playerSpawnHeightOffset;
    } else if (const Threat* threat = Threat::Instance()) {
        look = m_cameraSettings->threat;
        FollowThreat(threat->GetTransform().WorldPosition(), deltaTime, gameDelta);
    } else if (mission) {
        m_cameraTarget.pos = mission->StartPos();
    }
    m_cameraTarget.ApplySettings(look);
    const MainCamera& camera = *MainCamera::Instance();
    float aspect = camera.GetCamera().Aspect();
    m_cameraTarget.offset.z *= zoomRatioRange.GetValue(aspectRatioRange.GetNormalisedValue(aspect));
    const Player* player = Player::Instance();
    Vec2 velocity = player ? player->GetActor().Velocity() : Vec2(Infinity, 0);
    framing.StepNearer(m_cameraTarget, camera, velocity.x, deltaTime, m_snapNextCameraUpdate);
    // Narrow windows would have the camera further back than it may stand.
    m_cameraTarget.offset.z = std::max(m_cameraTarget.offset.z, camera.minOffsetZ);
    m_cameraTarget.pos.z = 0;
    if (player)
        framing.KeepGroundInView(m_cameraTarget, camera, velocity, deltaTime, m_snapNextCameraUpdate);
    else
        framing.ForgetGround(m_cameraTarget, deltaTime, m_snapNextCameraUpdate);

    if (std::exchange(m_snapNextCameraUpdate, false)) {
        m_filteredCameraTarget = m_cameraTarget;
        return;
    }
    CameraTarget& filtered = m_filteredCameraTarget;
    filtered.pos = m_cameraTarget.pos;
    filtered.offset = Lerp(filtered.offset, m_cameraTarget.offset, offsetFilter * deltaTime);
    filtered.centre = Lerp(filtered.centre, m_cameraTarget.centre, centreFilter * deltaTime);
    filtered.zoom = Lerp(filtered.zoom, m_cameraTarget.zoom, zoomFilter * deltaTime);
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
