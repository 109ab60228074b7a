#include "engine/physics/BoxVolume.h"

#include "engine/content/Fields.h"
#include "engine/object/Transform.h"

namespace engine {

FIELDS(BoxVolume, center, size)

bool BoxVolume::Contains(Vec3 worldPoint) const
{
    Vec3 away = GetTransform().FromWorld(worldPoint) - center;
    return std::fabs(away.x) <= size.x / 2 && std::fabs(away.y) <= size.y / 2 && std::fabs(away.z) <= size.z / 2;
}

} // namespace engine
