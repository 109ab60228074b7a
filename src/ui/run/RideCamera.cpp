// The camera of rides: near the ground or high above it, with the threat close or far, and on the threat once the hero
// was caught.
#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/picture/Camera.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "threats/Threat.h"
#include "ui/net/GUIPiece_GameNetChallenge.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/HUDPieces.h"
#include "world/Location.h"

namespace vantrel {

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

} // namespace vantrel
