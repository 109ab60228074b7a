#include "ui/core/GUIGameObjectFollower.h"

#include "core/GUIUtils.h"
#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(GUIGameObjectFollower, Target, Offset)

void GUIGameObjectFollower::OnLateFrame()
{
    m_isOnScreen = false;
    if (!Target)
        return;
    Vec3 place = GUIUtils::WorldToLocalPosition(Target->WorldPosition(), GetObject().Parent()->GetTransform()) + Offset;
    Vec2 half = GUIUtils::UISize() / 2;
    m_isOnScreen = std::fabs(place.x) <= half.x && std::fabs(place.y) <= half.y;
    GetTransform().SetPosition(place);
}

} // namespace vantrel
