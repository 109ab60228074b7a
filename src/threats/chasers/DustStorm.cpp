#include "threats/chasers/DustStorm.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/sound/AudioSource.h"
#include "player/Player.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(DustStorm::DistanceModifier, distance, farSpeedIncrease, closeSpeedIncrease)
FIELDS(DustStorm, closeSpeed, farSpeed, farDistance, destroyToleranceDistance, distanceModifiers)

// Its height follows the ground, a little late.
static constexpr float HeightFilter = 6;

std::string DustStorm::FindFault() const
{
    return farDistance > 0 ? RunStages<DistanceModifier>::FindFault(distanceModifiers) : "farDistance: above 0";
}

void DustStorm::OnCreated()
{
    Super::OnCreated();
    ListenForLife(Location::OriginChanged, &DustStorm::OnLocationOriginChanged);
}

void DustStorm::OnStarted()
{
    m_stages.Begin(
        {{&closeSpeed, &DistanceModifier::closeSpeedIncrease}, {&farSpeed, &DistanceModifier::farSpeedIncrease}});
}

bool DustStorm::Contains(Vec3 position) const
{
    return position.x <= GetTransform().WorldPosition().x - destroyToleranceDistance;
}

void DustStorm::OnFrame()
{
    float seconds = Time::Delta();
    if (seconds == 0)
        return;
    m_stages.Update(distanceModifiers, RunDistance());
    Vec3 position = GetTransform().WorldPosition();
    const Player* player = Player::Instance();
    m_currentSpeed = player ? m_pursuit.Speed(closeSpeed, farSpeed, farDistance,
                                              player->GetTransform().WorldPosition().x - position.x)
                            : m_pursuit.SpeedAlone(closeSpeed, farSpeed);
    position.x += m_currentSpeed * seconds;
    if (PhysicsManager* physics = PhysicsManager::Instance())
        if (auto ground = physics->GetGroundHeight(position.x))
            position.y = Lerp(position.y, *ground, HeightFilter * seconds);
    GetTransform().SetWorldPosition(position);
    ShowGrowth(m_stages.Progress());
    UpdateAudio(GetComponent<AudioSource>());
}

} // namespace vantrel
