#include "world/Terrain.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"

namespace vantrel {

FIELDS(Terrain, start, end)

float Terrain::GetSmoothedHeight(float posX) const
{
    Vec3 from = start->WorldPosition();
    Vec3 to = end->WorldPosition();
    return to.x > from.x ? from.y + (to.y - from.y) * (posX - from.x) / (to.x - from.x) : from.y;
}

bool Terrain::IsPositionInBounds(float posX) const
{
    return posX >= start->WorldPosition().x && posX <= end->WorldPosition().x;
}

} // namespace vantrel
