#include "world/life/Spline.h"

#include "core/DataUtils.h"
#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"

namespace vantrel {

FIELDS(Spline::Node, pos, autoTangent, leftTangent, rightTangent)
FIELDS(Spline, updateCollision, collisionSegmentWidth, nodes)
FIELDS(SplineObject, occurances, separation, matchSplineRotation)
FIELDS(SplineObjectSpawner, objects, initialSpawnX)

std::string Spline::FindFault(const std::vector<Node>& nodes, float segmentWidth)
{
    if (!std::is_sorted(nodes.begin(), nodes.end(), [](auto& a, auto& b) { return a.pos.x <= b.pos.x; }))
        return "nodes: each further right than the one before";
    return segmentWidth > 0 ? "" : "segmentWidth, collisionSegmentWidth: above 0";
}

std::string Spline::FindFault() const { return FindFault(nodes, collisionSegmentWidth); }

void Spline::OnCreated()
{
    if (updateCollision)
        ShapeCollider(GetComponent<EdgeCollider2D>(), nodes, collisionSegmentWidth);
}

void Spline::ShapeCollider(EdgeCollider2D* collider, const std::vector<Node>& nodes, float segmentWidth)
{
    if (!collider || nodes.size() < 2 || segmentWidth <= 0)
        return;
    float start = nodes.front().pos.x, length = Length(nodes) - start;
    int segments = std::max(1, int(std::ceil(length / segmentWidth)));
    std::vector<Vec2> points;
    for (int i = 0; i <= segments; i++) {
        float x = start + length * float(i) / float(segments);
        points.push_back({x, Evaluate(nodes, x)});
    }
    collider->SetPoints(std::move(points));
}

float Spline::Evaluate(const std::vector<Node>& nodes, float x)
{
    if (nodes.empty() || x <= nodes.front().pos.x)
        return nodes.empty() ? 0 : nodes.front().pos.y;
    auto next = std::find_if(nodes.begin() + 1, nodes.end(), [x](const Node& node) { return node.pos.x > x; });
    if (next == nodes.end())
        return nodes.back().pos.y;
    const Node& from = next[-1];
    float rise = next->pos.y - from.pos.y, length = Length(nodes);
    float out = from.autoTangent ? rise : length / Cos(from.rightTangent) * Sin(from.rightTangent);
    float in = next->autoTangent ? rise : length / Cos(next->leftTangent) * Sin(next->leftTangent);
    float t = (x - from.pos.x) / (next->pos.x - from.pos.x), t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.pos.y + (t3 - 2 * t2 + t) * out + (3 * t2 - 2 * t3) * next->pos.y +
           (t3 - t2) * in;
}

std::string SplineObjectSpawner::FindFault() const
{
    if (!GetComponent<Spline>())
        return "needs a Spline on its object";
    for (const Ref<SplineObject>& object : objects)
        if (object && object->occurances > 0)
            return "";
    return "objects: at least one with occurances above 0";
}

std::vector<SplineObject*> SplineObjectSpawner::ShuffledBag() const
{
    std::vector<SplineObject*> bag;
    for (const Ref<SplineObject>& object : objects)
        for (int i = 0; object && i < object->occurances; i++)
            bag.push_back(object);
    ListUtils::Shuffle(bag);
    return bag;
}

void SplineObjectSpawner::SpawnObjects()
{
    DespawnObjects();
    const auto* spline = GetComponent<Spline>();
    std::vector<SplineObject*> bag = ShuffledBag();
    if (!spline || bag.empty())
        return;
    size_t next = 0;
    float x = std::max(MinSeparation, initialSpawnX.GetRandomValue());
    while (x <= spline->Length()) {
        Vec3 position = spline->GetWorldPos(x);
        Quat rotation;
        if (bag[next]->matchSplineRotation) {
            Vec3 before = spline->GetWorldPos(std::max(0.0f, x - 1));
            rotation = GeometryUtils::QuaternionFromUp(GeometryUtils::CalculateNormal(before.XY(), position.XY()));
        }
        if (SplineObject* placed = Pool::Spawn(bag[next], position, rotation)) {
            Listen(placed->Despawned, &SplineObjectSpawner::OnInstanceDespawned);
            m_instances.push_back(placed);
        }
        if (++next == bag.size()) {
            bag = ShuffledBag();
            next = 0;
        }
        x += std::max(MinSeparation, bag[next]->separation.GetRandomValue());
    }
}

void SplineObjectSpawner::DespawnObjects()
{
    for (const Ref<SplineObject>& instance : std::exchange(m_instances, {}))
        if (instance) {
            Unlisten(instance->Despawned, &SplineObjectSpawner::OnInstanceDespawned);
            Pool::Despawn(instance.Get());
        }
}

void SplineObjectSpawner::OnInstanceDespawned(SplineObject& instance)
{
    Unlisten(instance.Despawned, &SplineObjectSpawner::OnInstanceDespawned);
    std::erase_if(m_instances, [&](const Ref<SplineObject>& one) { return one == &instance; });
}

} // namespace vantrel
