#include "engine/physics/Physics2D.h"

#include "engine/object/Object.h"
#include "engine/physics/World2D.h"

namespace engine {

namespace {

// Unlimited rays are this long.
constexpr double LongestCast = 1e5;

// Heights are read off at places thousands of units from the origin, so these few lines work in doubles.
struct Point {
    double x, y;
    Point operator+(Point p) const { return {x + p.x, y + p.y}; }
    Point operator-(Point p) const { return {x - p.x, y - p.y}; }
    Point operator*(double f) const { return {x * f, y * f}; }
    double Dot(Point p) const { return x * p.x + y * p.y; }
    double Cross(Point p) const { return x * p.y - y * p.x; }
    double Length() const { return std::sqrt(Dot(*this)); }
};

struct Meeting {
    double distance;
    Point normal;
};

using MaybeMeeting = std::optional<Meeting>;

void KeepNearer(MaybeMeeting& nearest, const MaybeMeeting& other)
{
    if (other && (!nearest || other->distance < nearest->distance))
        nearest = other;
}

// A circle, or with no radius a point, on its way along a direction of length 1.
struct Cast {
    Point origin;
    Point direction;
    double length;
    double radius;

    // Where it meets a circle, or with no radius the end of an edge.
    MaybeMeeting Ball(Point center, double ball) const
    {
        Point from = origin - center;
        double reach = ball + radius;
        double along = from.Dot(direction);
        double rest = from.Dot(from) - reach * reach;
        if (rest <= 0)
            return Meeting{0, from.Length() > 1e-9 ? from * (1 / from.Length()) : direction * -1};
        double under = along * along - rest;
        if (along >= 0 || under < 0)
            return {};
        double distance = -along - std::sqrt(under);
        if (distance > length)
            return {};
        return Meeting{distance, (from + direction * distance) * (1 / reach)};
    }

    MaybeMeeting Edge(Point a, Point b) const
    {
        Point along = b - a;
        double edge = along.Length();
        if (edge < 1e-9)
            return radius > 0 ? Ball(a, 0) : std::nullopt;
        along = along * (1 / edge);
        Point normal{-along.y, along.x};
        double height = (origin - a).Dot(normal);
        // Out of the side where the cast begins; on the line itself, against the cast.
        if (height < 0 || (height == 0 && direction.Dot(normal) > 0)) {
            normal = normal * -1;
            height = -height;
        }
        // Already touching.
        double foot = (origin - a).Dot(along);
        if (radius > 0 && height <= radius && foot >= 0 && foot <= edge)
            return Meeting{0, normal};
        MaybeMeeting nearest;
        double closing = -direction.Dot(normal);
        if (closing > 1e-12 && height >= radius) {
            double distance = (height - radius) / closing;
            double at = foot + direction.Dot(along) * distance;
            // Two pieces that lie end to end leave no gap between them.
            constexpr double slack = 0.001;
            if (distance <= length && at >= -slack && at <= edge + slack)
                nearest = Meeting{distance, normal};
        }
        if (radius > 0) {
            KeepNearer(nearest, Ball(a, 0));
            KeepNearer(nearest, Ball(b, 0));
        }
        return nearest;
    }

    MaybeMeeting Shape(const b2Fixture& fixture) const
    {
        const b2Body& body = *fixture.GetBody();
        auto toWorld = [&](b2Vec2 p) {
            // By hand: the library would round to its floats.
            const b2Transform& pose = body.GetTransform();
            return Point{(double(pose.q.c) * p.x - double(pose.q.s) * p.y + pose.p.x) / PhysicsScale,
                         (double(pose.q.s) * p.x + double(pose.q.c) * p.y + pose.p.y) / PhysicsScale};
        };
        const b2Shape& shape = *fixture.GetShape();
        if (shape.GetType() == b2Shape::e_circle) {
            const auto& circle = static_cast<const b2CircleShape&>(shape);
            return Ball(toWorld(circle.m_p), circle.m_radius / PhysicsScale);
        }
        if (shape.GetType() == b2Shape::e_edge) {
            const auto& line = static_cast<const b2EdgeShape&>(shape);
            return Edge(toWorld(line.m_vertex1), toWorld(line.m_vertex2));
        }
        const auto& polygon = static_cast<const b2PolygonShape&>(shape);
        MaybeMeeting nearest;
        bool isInside = true;
        for (int i = 0; i < polygon.m_count; i++) {
            Point a = toWorld(polygon.m_vertices[i]);
            Point b = toWorld(polygon.m_vertices[(i + 1) % polygon.m_count]);
            isInside &= (b - a).Cross(origin - a) >= 0;
            KeepNearer(nearest, Edge(a, b));
        }
        return isInside ? Meeting{0, direction * -1} : nearest;
    }
};

template <class Function>
struct Query : b2QueryCallback {
    explicit Query(Function function) : function(std::move(function)) {}
    bool ReportFixture(b2Fixture* fixture) override
    {
        function(*fixture);
        return true;
    }
    Function function;
};

// Calls the function for every shape near the way from one point to the other.
template <class Function>
void ForShapesAlong(Vec2 from, Vec2 to, float margin, LayerMask layers, DepthRange depths, Function function)
{
    World2D& world = World2D::Get();
    world.Settle();
    Vec2 around{margin, margin};
    b2AABB box;
    box.lowerBound = ToPhysics(Vec2{std::min(from.x, to.x), std::min(from.y, to.y)} - around);
    box.upperBound = ToPhysics(Vec2{std::max(from.x, to.x), std::max(from.y, to.y)} + around);
    Query query([&](const b2Fixture& fixture) {
        const Collider2D& collider = ColliderOf(fixture);
        if (!layers.Contains(collider.GetObject().Layer()))
            return;
        if (depths.min > -Infinity || depths.max < Infinity) {
            float z = collider.GetTransform().WorldPosition().z;
            if (z < depths.min || z > depths.max)
                return;
        }
        function(fixture);
    });
    world.Library().QueryAABB(&query, box);
}

// Keeps the hits sorted and each collider once.
int Insert(std::span<RayHit2D> hits, int count, const RayHit2D& hit)
{
    for (int i = 0; i < count; i++)
        if (hits[size_t(i)].collider == hit.collider) {
            if (hits[size_t(i)].distance <= hit.distance)
                return count;
            std::move(hits.begin() + i + 1, hits.begin() + count, hits.begin() + i);
            count--;
            break;
        }
    int place = count;
    while (place > 0 && hits[size_t(place - 1)].distance > hit.distance)
        place--;
    if (place == int(hits.size()))
        return count;
    int end = std::min(count + 1, int(hits.size()));
    std::move_backward(hits.begin() + place, hits.begin() + end - 1, hits.begin() + end);
    hits[size_t(place)] = hit;
    return end;
}

} // namespace

LayerMask Physics2D::DefaultLayers() { return ~LayerMask::Of(2); }

int Physics2D::RayCast(Vec2 origin, Vec2 direction, float distance, LayerMask layers, std::span<RayHit2D> hits,
                       DepthRange depths)
{
    return CircleCast(origin, 0, direction, distance, layers, hits, depths);
}

int Physics2D::CircleCast(Vec2 origin, float radius, Vec2 direction, float distance, LayerMask layers,
                          std::span<RayHit2D> hits, DepthRange depths)
{
    Point way{direction.x, direction.y};
    if (way.Length() < 1e-9 || hits.empty())
        return 0;
    Cast cast{{origin.x, origin.y}, way * (1 / way.Length()), std::min(double(distance), LongestCast), radius};
    Point end = cast.origin + cast.direction * cast.length;
    int count = 0;
    ForShapesAlong(origin, {float(end.x), float(end.y)}, radius + 0.01f, layers, depths, [&](const b2Fixture& fixture) {
        MaybeMeeting meeting = cast.Shape(fixture);
        if (!meeting)
            return;
        Point middle = cast.origin + cast.direction * meeting->distance;
        Point point = middle - meeting->normal * cast.radius;
        RayHit2D hit;
        hit.point = {float(point.x), float(point.y)};
        hit.normal = {float(meeting->normal.x), float(meeting->normal.y)};
        hit.centroid = {float(middle.x), float(middle.y)};
        hit.distance = float(meeting->distance);
        hit.fraction = cast.length > 0 ? float(meeting->distance / cast.length) : 0;
        hit.collider = &ColliderOf(fixture);
        hit.body = hit.collider->GetBody();
        count = Insert(hits, count, hit);
    });
    return count;
}

int Physics2D::OverlapCircle(Vec2 center, float radius, LayerMask layers, std::span<Collider2D*> colliders,
                             DepthRange depths)
{
    // A cast that goes nowhere meets what it already touches.
    Cast cast{{center.x, center.y}, {1, 0}, 0, std::max(radius, 1e-6f)};
    size_t count = 0;
    ForShapesAlong(center, center, radius, layers, depths, [&](const b2Fixture& fixture) {
        Collider2D* collider = &ColliderOf(fixture);
        bool isKnown = std::find(colliders.begin(), colliders.begin() + ptrdiff_t(count), collider) !=
                       colliders.begin() + ptrdiff_t(count);
        if (count < colliders.size() && !isKnown && cast.Shape(fixture))
            colliders[count++] = collider;
    });
    return int(count);
}

Vec2 Physics2D::Gravity() { return World2D::Get().gravity; }
void Physics2D::SetGravity(Vec2 gravity) { World2D::Get().gravity = gravity; }

} // namespace engine
