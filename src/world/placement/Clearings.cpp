#include "world/placement/Clearings.h"

#include "engine/content/Layers.h"
#include "engine/object/Object.h"
#include "engine/picture/Renderer.h"
#include "world/GroundLine.h"

namespace vantrel {

static void AddAround(std::vector<FloatRange>& ranges, float from, float to)
{
    // Metres from the middle of a fir in which nothing else may stand.
    const float room = 2;
    ranges.push_back({from - room, to + room});
}

static bool IsIn(const std::vector<FloatRange>& ranges, float x)
{
    return std::any_of(ranges.begin(), ranges.end(), [x](const FloatRange& range) { return range.IsInRange(x); });
}

Clearings::Clearings(const GroundLine& ground) : m_ground(ground)
{
    AddWater();
    AddProps();
}

void Clearings::AddWater()
{
    Vec3 start = m_ground.GetTransform().WorldPosition();
    for (const Object* water : m_ground.GetObject().Children()) {
        const auto* surface = water->GetComponent<MeshRenderer>();
        if (!surface || water->Layer() != Layers::Number("Water"))
            continue;
        Bounds bounds = surface->GetBounds();
        for (float x = bounds.min.x - start.x; x <= bounds.max.x - start.x; x++)
            if (m_ground.HeightAt(x) < bounds.max.y - start.y)
                AddAround(m_wet, x, x);
    }
}

// What the piece itself names, if it stands beside the way.
void Clearings::AddProps()
{
    const float wayDepth = 4;
    const Transform* props = m_ground.GetTransform().Find("Props");
    for (int i = 0; props && i < props->ChildCount(); i++) {
        Bounds bounds = Bounds::Nothing();
        for (const auto* renderer : props->Child(i)->GetObject().GetComponentsInChildren<MeshRenderer>(true))
            bounds.Add(renderer->GetBounds());
        Vec3 start = props->WorldPosition();
        if (!bounds.IsNothing() && bounds.max.z - start.z > wayDepth && bounds.min.z - start.z < m_ground.farDepth)
            AddAround(m_built, bounds.min.x - start.x, bounds.max.x - start.x);
    }
}

float Clearings::Take(float x)
{
    float found = Nearest(x);
    if (found != x)
        AddAround(m_grown, found, found);
    return found;
}

float Clearings::Nearest(float x) const
{
    enum { Anywhere, OutOfHouses, Alone };
    // Twice as far to get out of houses: they are up to 20 m wide.
    const float farthest = 10;
    for (int where : {Alone, OutOfHouses, Anywhere})
        for (float aside = 0; aside <= (where == Anywhere ? farthest : 2 * farthest); aside++)
            for (float at : {x - aside, x + aside})
                if (IsGround(at) && (where < OutOfHouses || !IsIn(m_built, at)) &&
                    (where < Alone || !IsIn(m_grown, at)))
                    return at;
    return x;
}

bool Clearings::IsGround(float x) const
{
    const float reach = 3, steepest = 0.7f;
    float height = m_ground.HeightAt(x);
    // Half-way, too: a low step rises and ends within reach.
    for (float aside : {-reach, -reach / 2, reach / 2, reach})
        if (std::fabs(m_ground.HeightAt(x + aside) - height) >= steepest * std::fabs(aside))
            return false;
    return x >= m_ground.Points().front().x && x <= m_ground.Points().back().x && !IsIn(m_wet, x);
}

} // namespace vantrel
