#include "ui/run/ThreatView.h"

#include "core/PhysicsManager.h"
#include "player/PlayerManager.h"
#include "presentation/camera/MainCamera.h"
#include "presentation/effects/FXEffects.h"
#include "threats/Threat.h"

namespace vantrel {

static Vec3 PlaceOfThreat(float verticalOffset)
{
    Vec3 place = Threat::Instance()->GetCameraTarget();
    if (auto ground = PhysicsManager::Instance()->GetGroundHeightBelow(place.XY() + Vec2{0, 1}))
        place.y = std::max(*ground, place.y) + verticalOffset;
    return place;
}

void ThreatView::Begin(float verticalOffset)
{
    Threat* threat = Threat::Instance();
    if (!threat)
        return;
    m_place = PlaceOfThreat(verticalOffset);
    if (threat->cameraShake)
        threat->cameraShake->SetEnabled(false);
}

Vec3 ThreatView::Follow(float verticalOffset, float deltaTime)
{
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
