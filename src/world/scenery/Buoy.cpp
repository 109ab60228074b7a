#include "world/scenery/Buoy.h"

#include "engine/content/Fields.h"
#include "engine/object/Transform.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "world/Terrain.h"
#include "world/scenery/Ocean.h"

namespace vantrel {

FIELDS(Buoy, maxHeightOffset, maxAngleOffset, heightFilter, angleFilter, centerOffset, centerRandomOffset, length)

void Buoy::OnEnabled()
{
    m_initialPosition = GetTransform().WorldPosition();
    m_initialRotation = GetTransform().WorldRotation();
    m_heightOffset = m_angleOffset = 0;
    m_centerOffset = centerOffset + Random::Range(0.0f, centerRandomOffset);
    bool isSeen = !IsOnLand();
    for (Object* child : GetObject().Children())
        child->SetActive(isSeen);
}

bool Buoy::IsOnLand() const
{
    Ref<Terrain> terrain = Terrain::Instance();
    if (!terrain || !Ocean::Instance())
        return false;
    Vec3 place = m_initialPosition;
    for (float x : {place.x - length / 2, place.x, place.x + length / 2})
        if (terrain->GetExtrapolatedHeight(x) - terrain->SinksBy(x, place.z) > Ocean::Instance()->SeaLevel())
            return true;
    return false;
}

void Buoy::OnFixedStep()
{
    Vec3 rest = m_initialPosition;
    float height = 0;
    Vec2 normal;
    if (!Ocean::Instance() || !Ocean::Instance()->GetHeightAndNormal(rest.x, height, normal))
        return;
    float waves = Ocean::Instance()->WavesLeft(rest.z);
    height = Lerp(Ocean::Instance()->SeaLevel(), height, waves);
    float rises = Clamp(height - rest.y, -maxHeightOffset, maxHeightOffset);
    m_heightOffset = Lerp(m_heightOffset, rises, heightFilter * Time::FixedStep);
    float leans = Clamp(std::atan2(-normal.x, normal.y) * RadToDeg * waves, -maxAngleOffset, maxAngleOffset);
    m_angleOffset = Lerp(m_angleOffset, leans, angleFilter * Time::FixedStep);
    GetTransform().SetWorldPose(rest + Vec3{0, m_heightOffset + m_centerOffset},
                                m_initialRotation * Quat::Euler(0, 0, m_angleOffset));
}

} // namespace vantrel
