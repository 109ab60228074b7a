#include "threats/chasers/DustStorm.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/object/Transform.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "player/Player.h"

namespace vantrel {

FIELDS(DustStorm, destroyToleranceDistance, distanceModifiers)

// Its height follows the ground, a little late.
static constexpr float HeightFilter = 6;

std::string DustStorm::FindFault() const { return FindStageFault(distanceModifiers); }

bool DustStorm::Contains(Vec3 position) const
{
    return position.x <= GetTransform().WorldPosition().x - destroyToleranceDistance;
}

void DustStorm::OnFrame()
{
    float seconds = Time::Delta();
    if (seconds == 0)
        return;
    UpdateStage(distanceModifiers);
    Vec3 position = GetTransform().WorldPosition();
    const Player* player = Player::Instance();
    position.x += seconds * (player ? PursuitSpeed(player->GetTransform().WorldPosition().x - position.x)
                                    : PursuitSpeed(std::nullopt));
    if (PhysicsManager* physics = PhysicsManager::Instance())
        if (auto ground = physics->GetGroundHeight(position.x))
            position.y = Lerp(position.y, *ground, HeightFilter * seconds);
    GetTransform().SetWorldPosition(position);
    UpdateAudio(GetComponent<AudioSource>());
}

} // namespace vantrel
