#include "threats/chasers/DustStorm.h"

#include "core/GeometryUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/sound/AudioSource.h"
#include "engine/system/Time.h"
#include "player/Player.h"

namespace vantrel {

FIELDS(DustStorm, destroyToleranceDistance, distanceModifiers, gust, gustParticles)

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
    UpdateGust();
    UpdateAudio(GetComponent<AudioSource>());
}

// The storm itself may pass far below a hero in the air, and nobody would see what has caught him.
void DustStorm::UpdateGust()
{
    // The gust begins to rise before the hero is lost, and reaches him just then. Where the storm rolls on without him,
    // as in matches, it lets go of him.
    constexpr float BeginsAhead = 10, LetsGoBehind = 30, SinkFilter = 4;
    if (!gust)
        return;
    const Player* prey = Player::Instance();
    Vec3 place = prey ? prey->GetTransform().WorldPosition() : Vec3();
    Vec2 way = (place - gust->WorldPosition()).XY();
    float lead = place.x - GetTransform().WorldPosition().x + destroyToleranceDistance;
    bool isAfterHim = prey && (prey->CanDieByAvalanche() || prey->IsCaught()) && way.y > 0 && lead < BeginsAhead &&
                      lead > -LetsGoBehind;
    if (gustParticles)
        gustParticles->SetEmitting(isAfterHim);
    float height = Lerp(gust->Scale().y, 0, SinkFilter * Time::Delta());
    if (isAfterHim) {
        height = way.Length() * Clamp01(1 - lead / BeginsAhead);
        gust->SetWorldRotation(GeometryUtils::QuaternionFromUp(way));
    }
    gust->SetScale({1, height, 1});
}

} // namespace vantrel
