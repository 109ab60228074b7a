#include "missions/MissionDistanceRotator.h"

#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "missions/Mission.h"

namespace vantrel {

FIELDS(MissionDistanceRotator, eulerAngleVelocityPerMetre, filter)

void MissionDistanceRotator::OnEnabled()
{
    Listen(WorldEvents::Loaded, &MissionDistanceRotator::Reset);
    Reset();
}

void MissionDistanceRotator::Reset()
{
    m_lastEulerAngles = {};
    GetTransform().SetEulerAngles({});
}

void MissionDistanceRotator::OnLateFrame()
{
    if (!Mission::Instance())
        return;
    Vec3 aim = eulerAngleVelocityPerMetre * float(Mission::Instance()->CurrentDistance());
    m_lastEulerAngles = Lerp(m_lastEulerAngles, aim, filter * Time::Delta());
    GetTransform().SetEulerAngles(m_lastEulerAngles);
}

} // namespace vantrel
