#include "threats/obstacles/Hurdle.h"

#include "engine/content/Fields.h"
#include "player/PlayerManager.h"

namespace vantrel {

FIELDS(Hurdle, category, checkPlayerIsInsideCave, line1Start, line1End, useLine2, line2Start, line2End, canHurdleMove)
FIELDS(Checkpoint)

void Hurdle::OnEnabled()
{
    s_instances->push_back(this);
    m_worldPoints.clear();
    HasPlayerPerformedTrick = false;
}

void Hurdle::OnDisabled() { std::erase(*s_instances, this); }

const std::vector<WorldPoint>& Hurdle::GetWorldPoints()
{
    if (!m_worldPoints.empty() && !canHurdleMove)
        return m_worldPoints;
    m_worldPoints = {GetTransform().ToWorld(Vec3(line1Start)), GetTransform().ToWorld(Vec3(line1End))};
    if (useLine2) {
        m_worldPoints.push_back(GetTransform().ToWorld(Vec3(line2Start)));
        m_worldPoints.push_back(GetTransform().ToWorld(Vec3(line2End)));
    }
    return m_worldPoints;
}

void Checkpoint::OnFixedStep()
{
    Player* player = PlayerManager::LivingPlayer();
    if (m_passed || !player || player->GetTransform().WorldPosition().x < GetTransform().WorldPosition().x)
        return;
    m_passed = true;
    Passed.Raise();
}

} // namespace vantrel
