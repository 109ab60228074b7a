#include "player/effects/FXCameraDip.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

FIELDS(FXCameraDip, depth, duration, radius)

void FXCameraDip::OnLateFrame()
{
    const Player* player = Player::Instance();
    MainCamera* camera = MainCamera::Instance();
    if (m_seconds == 0 && player &&
        Distance(player->GetTransform().WorldPosition().XY(), GetTransform().WorldPosition().XY()) > radius)
        m_seconds = duration;
    if (!camera || m_seconds >= duration)
        return;
    // Down at once, up slowly.
    m_seconds += Time::Delta();
    float down = std::sin(Pi * std::sqrt(Clamp01(m_seconds / duration)));
    camera->GetTransform().Move({0, -depth * down, 0});
}

} // namespace vantrel
