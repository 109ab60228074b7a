#include "ui/run/ThreatView.h"

#include "core/PhysicsManager.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/FXEffects.h"
#include "threats/Threat.h"
#include "world/Terrain.h"

namespace vantrel {

static float WidthOfView()
{
    const MainCamera& camera = *MainCamera::Instance();
    return float(camera.GetCameraRightPosX(0) - camera.GetCameraLeftPosX(0));
}

bool ThreatView::IsOnSlope(Vec3 place)
{
    const Terrain* terrain = Terrain::Instance();
    return !terrain || terrain->IsPositionInBounds(place.x - WidthOfView() / 2);
}

static Vec3 PlaceOfThreat(float verticalOffset)
{
    Vec3 place = Threat::Instance()->GetCameraTarget();
    if (auto ground = PhysicsManager::Instance()->GetGroundHeightBelow(place.XY() + Vec2{0, 1}))
        place.y = std::max(*ground, place.y);
    // Also while it dips into the ground, where none is found below it.
    place.y += verticalOffset;
    return place;
}

// The ground below the hero: high up there is nothing but sky around him.
static Vec3 PlaceOfPlayer(const Player& player, float verticalOffset)
{
    Vec3 place = player.LookAtPos();
    if (auto ground = PhysicsManager::Instance()->GetGroundHeightBelow(place.XY()))
        place.y = *ground + verticalOffset;
    return place;
}

void ThreatView::Begin(float verticalOffset)
{
    Threat* threat = Threat::Instance();
    if (!threat)
        return;
    bool isFarBehind = !IsOnSlope(threat->GetCameraTarget());
    if (const Player* player = Player::Instance(); player && isFarBehind)
        m_place = PlaceOfPlayer(*player, verticalOffset);
    // Once photos have covered the result the hero is gone, and time has stood still: the view looks where it did
    // before.
    else if (!isFarBehind || !IsOnSlope(m_place))
        m_place = PlaceOfThreat(verticalOffset);
    if (threat->cameraShake)
        threat->cameraShake->SetEnabled(false);
}

Vec3 ThreatView::Follow(float verticalOffset, float deltaTime)
{
    // A threat far behind comes into the picture by itself: the view would rush back to it.
    if (Threat::Instance()->GetCameraTarget().x > Vec3(m_place).x - WidthOfView() / 2)
        m_place = Lerp(m_place, PlaceOfThreat(verticalOffset), 5 * deltaTime);
    return m_place;
}

void ThreatView::RemovePlayerOutOfSight(float threshold)
{
    const Player* player = Player::Instance();
    if (!player)
        return;
    const MainCamera& camera = *MainCamera::Instance();
    float x = player->GetTransform().WorldPosition().x;
    if (x < float(camera.GetCameraLeftPosX(0)) - threshold || x > float(camera.GetCameraRightPosX(0)) + threshold)
        PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
}

} // namespace vantrel
