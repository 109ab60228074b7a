#include "player/MountPose.h"

#include "player/Player.h"

namespace vantrel {

MountPose MountPose::Of(const Player& player, float minPitch, float maxPitch, float minSpeed)
{
    float pitch = Repeat(player.GetTransform().WorldRotation().EulerAngles().z, 360);
    pitch = pitch > 180 ? std::max(pitch, minPitch + 360) : std::min(pitch, maxPitch);
    Quat rotation = Quat::Euler(0, 0, pitch);
    float speed = Dot(player.GetActor().Velocity(), (rotation * Vec3::Right).XY());
    float boost = minSpeed > 0 && speed < minSpeed ? minSpeed - speed : 0;
    return {rotation, {boost, 0}};
}

} // namespace vantrel
