#include "engine/figures/Limb.h"

#include "engine/content/Fields.h"

namespace engine {

FIELDS(Limb, upper, lower, goal, upperLength, lowerLength, bend)

void Limb::OnLateFrame()
{
    if (!upper || !lower || !goal)
        return;
    const Transform& transform = GetTransform();
    float scale = std::fabs(transform.WorldScale().y);
    // What has shrunk to nothing has no directions: a pose from here on would stay broken.
    if (scale < 1e-4f)
        return;
    float a = upperLength * scale, b = lowerLength * scale;
    Vec3 start = upper->WorldPosition();
    Vec3 way = goal->WorldPosition() - start;
    // Never quite straight: a straight limb has no side to bend to.
    float length = Clamp(way.Length(), std::fabs(a - b) + (a + b) * 0.001f, (a + b) * 0.999f);
    Vec3 forward = way.Normalized();
    Vec3 side = transform.DirectionToWorld(bend);
    side = (side - forward * Dot(side, forward)).Normalized();
    // By the sides of the triangle between start, knee and goal.
    float along = (a * a + length * length - b * b) / (2 * length);
    Vec3 knee = start + forward * along + side * std::sqrt(std::max(0.0f, a * a - along * along));
    Vec3 end = start + forward * length;
    auto hang = [&](Transform& part, Vec3 from, Vec3 to) {
        Vec3 up = (from - to).Normalized();
        part.SetWorldPose(from, Quat::LookRotation(Cross(side, up), up));
    };
    hang(*upper, start, knee);
    hang(*lower, knee, end);
}

} // namespace engine
