#include "world/scenery/Buoy.h"

#include "engine/content/Fields.h"
#include "engine/object/Transform.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "world/scenery/Ocean.h"

namespace vantrel {

FIELDS(Buoy, maxHeightOffset, maxAngleOffset, heightFilter, angleFilter, centerOffset, centerRandomOffset)

void Buoy::OnEnabled()
{
    m_initialPosition = GetTransform().WorldPosition();
    m_initialRotation = GetTransform().WorldRotation();
    m_heightOffset = m_angleOffset = 0;
    m_centerOffset = centerOffset + Random::Range(0.0f, centerRandomOffset);
}

void Buoy::OnFixedStep()
{
    Vec3 rest = m_initialPosition;
    float height = 0;
    Vec2 normal;
    if (!Ocean::Instance() || !Ocean::Instance()->GetHeightAndNormal(rest.x, height, normal))
        return;
    float rises = Clamp(height - rest.y, -maxHeightOffset, maxHeightOffset);
    m_heightOffset = Lerp(m_heightOffset, rises, heightFilter * Time::FixedStep);
    float leans = Clamp(std::atan2(-normal.x, normal.y) * RadToDeg, -maxAngleOffset, maxAngleOffset);
    m_angleOffset = Lerp(m_angleOffset, leans, angleFilter * Time::FixedStep);
    GetTransform().SetWorldPose(rest + Vec3{0, m_heightOffset + m_centerOffset},
                                m_initialRotation * Quat::Euler(0, 0, m_angleOffset));
}

} // namespace vantrel
