#include "engine/content/Fields.h"
#include "engine/physics/Outline.h"
#include "engine/physics/World2D.h"

namespace engine {

FIELDS(PhysicsMaterial2D, friction, bounciness)
FIELDS(Collider2D, offset, material, letsThrough, m_isTrigger)
FIELDS(CircleCollider2D, m_radius)
FIELDS(BoxCollider2D, m_size)
FIELDS(EdgeCollider2D, m_points)
FIELDS(PolygonCollider2D::Path, points)
FIELDS(PolygonCollider2D, m_paths)
FIELDS(PlatformEffector2D, oneWay, surfaceArc)

namespace {

// Nearer points would be one for the library.
constexpr float ShortestEdge = 0.03f;

} // namespace

Collider2D::~Collider2D()
{
    if (m_isOn)
        OnDisabled();
}

void Collider2D::OnEnabled()
{
    m_isOn = true;
    GetTransform().AddFollower(*this);
    auto* platform = GetComponent<PlatformEffector2D>();
    m_platform = platform && platform->IsActiveAndEnabled() ? platform : nullptr;
    // A body that is switched on later fetches its colliders itself.
    Attach();
}

void Collider2D::OnDisabled()
{
    m_isOn = false;
    World2D& world = World2D::Get();
    GetTransform().RemoveFollower(*this);
    if (std::exchange(m_isWaiting, false))
        world.StopWaiting(*this);
    Detach();
    world.Forget(*this);
}

void PlatformEffector2D::OnEnabled()
{
    GetObject().Each<Collider2D>([this](Collider2D& collider) { collider.m_platform = this; });
}

void PlatformEffector2D::OnDisabled()
{
    GetObject().Each<Collider2D>([](Collider2D& collider) { collider.m_platform = nullptr; });
}

// Where the collider lies on its body, which itself is neither moved nor stretched.
static Mat4 PoseOnBody(const Transform& collider, const Transform& body)
{
    Mat4 pose;
    for (const Transform* one = &collider; one != &body; one = one->Parent())
        pose = Mat4::Pose(one->Position(), one->Rotation(), one->Scale()) * pose;
    return Mat4::Pose({}, {}, body.WorldScale()) * pose;
}

Body2D* Collider2D::FindBody() const
{
    // The matrix is read only for this: a transform above tells those below of its next change only if it was read
    // since the last one.
    GetTransform().Matrix();
    for (const Transform* one = &GetTransform(); one; one = one->Parent())
        if (auto* body = one->GetObject().GetComponent<Body2D>(); body && body->m_body)
            return body;
    return nullptr;
}

void Collider2D::Attach()
{
    Detach();
    Body2D* body = FindBody();
    m_body = body;
    m_builtPose = PoseOnBody(GetTransform(), body ? body->GetTransform() : GetTransform());
    if (!body) {
        b2BodyDef definition;
        definition.position = ToPhysics(GetTransform().WorldPosition().XY());
        definition.angle = GetTransform().WorldEulerAngles().z * DegToRad;
        m_anchor = World2D::Get().Library().CreateBody(&definition);
    }
    AddShapes();
    if (body)
        body->ApplyMass();
}

void Collider2D::Detach()
{
    if (m_anchor) {
        m_anchor->GetWorld()->DestroyBody(std::exchange(m_anchor, nullptr));
    } else if (!m_fixtures.empty()) {
        b2Body* body = m_fixtures[0]->GetBody();
        for (b2Fixture* fixture : m_fixtures)
            body->DestroyFixture(fixture);
        // The library has just forgotten the mass.
        if (m_body)
            m_body->ApplyMass();
    }
    m_fixtures.clear();
}

void Collider2D::Rebuild()
{
    if (m_isOn)
        Attach();
}

bool Collider2D::IsOnBodysObject() const { return m_body && &m_body->GetTransform() == &GetTransform(); }

void Collider2D::Wait()
{
    if (!std::exchange(m_isWaiting, true))
        World2D::Get().Wait(*this);
}

void Collider2D::OnPoseSet()
{
    // On its body's own object only a new scale changes anything, and that is rare.
    if (!IsOnBodysObject() || m_builtPose.Column(0).x != GetTransform().Scale().x ||
        m_builtPose.Column(1).y != GetTransform().Scale().y)
        Wait();
}

void Collider2D::OnMoved(Vec3 offset)
{
    if (m_isWaiting)
        return;
    if (m_anchor)
        m_anchor->SetTransform(m_anchor->GetPosition() + ToPhysics(offset.XY()), m_anchor->GetAngle());
    else if (!IsOnBodysObject())
        Wait();
}

void Collider2D::Follow()
{
    m_isWaiting = false;
    Body2D* body = FindBody();
    if (body != m_body || !(PoseOnBody(GetTransform(), body ? body->GetTransform() : GetTransform()) == m_builtPose))
        Attach();
    else if (m_anchor)
        m_anchor->SetTransform(ToPhysics(GetTransform().WorldPosition().XY()),
                               GetTransform().WorldEulerAngles().z * DegToRad);
}

Vec2 Collider2D::OnBody(Vec2 point) const { return m_builtPose.Point(Vec3(point + offset)).XY() * PhysicsScale; }

float Collider2D::ScaleOnBody() const
{
    return std::max(m_builtPose.Column(0).Length(), m_builtPose.Column(1).Length()) * PhysicsScale;
}

void Collider2D::AddShape(const b2Shape& shape)
{
    b2FixtureDef definition;
    definition.shape = &shape;
    definition.isSensor = m_isTrigger;
    definition.friction = material ? material->friction : 0.4f;
    definition.restitution = material ? material->bounciness : 0;
    definition.userData.pointer = reinterpret_cast<uintptr_t>(this);
    b2Body* body = m_anchor ? m_anchor : m_body->m_body;
    m_fixtures.push_back(body->CreateFixture(&definition));
}

Bounds Collider2D::BoundsOf(std::span<const Vec2> points, float radius) const
{
    const Transform& transform = GetTransform();
    Bounds bounds = Bounds::Nothing();
    float z = transform.WorldPosition().z;
    for (Vec2 point : points) {
        Vec3 world = transform.ToWorld(Vec3(point + offset));
        bounds.Add(Vec3{world.x - radius, world.y - radius, z});
        bounds.Add(Vec3{world.x + radius, world.y + radius, z});
    }
    return bounds;
}

void Collider2D::SetTrigger(bool isTrigger)
{
    m_isTrigger = isTrigger;
    for (b2Fixture* fixture : m_fixtures)
        fixture->SetSensor(isTrigger);
}

void Collider2D::SetIgnoring(const Collider2D& other, bool ignore) { World2D::Get().SetIgnoring(*this, other, ignore); }

bool Collider2D::IsIgnoring(const Collider2D& other) const { return World2D::Get().IsIgnoring(*this, other); }

void CircleCollider2D::SetRadius(float radius)
{
    m_radius = radius;
    Rebuild();
}

Bounds CircleCollider2D::GetBounds() const
{
    Vec3 scale = GetTransform().WorldScale();
    Vec2 center;
    return BoundsOf({&center, 1}, m_radius * std::max(std::fabs(scale.x), std::fabs(scale.y)));
}

void CircleCollider2D::AddShapes()
{
    b2CircleShape shape;
    Vec2 center = OnBody({});
    shape.m_p = {center.x, center.y};
    shape.m_radius = std::max(m_radius * ScaleOnBody(), 0.001f);
    AddShape(shape);
}

std::array<Vec2, 4> BoxCollider2D::Corners() const
{
    Vec2 half = m_size / 2;
    return {Vec2{-half.x, -half.y}, Vec2{half.x, -half.y}, Vec2{half.x, half.y}, Vec2{-half.x, half.y}};
}

void BoxCollider2D::SetSize(Vec2 size)
{
    m_size = size;
    Rebuild();
}

Bounds BoxCollider2D::GetBounds() const { return BoundsOf(Corners(), 0); }

void BoxCollider2D::AddShapes()
{
    std::array<b2Vec2, 4> corners;
    for (size_t i = 0; i < 4; i++) {
        Vec2 corner = OnBody(Corners()[i]);
        corners[i] = {corner.x, corner.y};
    }
    b2Vec2 width = corners[1] - corners[0], height = corners[3] - corners[0];
    // A box without an area is nothing to touch.
    if (width.Length() < 0.01f || height.Length() < 0.01f)
        return;
    b2PolygonShape shape;
    shape.Set(corners.data(), 4);
    AddShape(shape);
}

void EdgeCollider2D::SetPoints(std::vector<Vec2> points)
{
    m_points = std::move(points);
    Rebuild();
}

Bounds EdgeCollider2D::GetBounds() const { return BoundsOf(m_points, 0); }

// One shape for each edge, with the points before and behind it: they make the joints smooth.
static void ForEachEdge(const std::vector<b2Vec2>& points, bool isClosed, const std::function<void(b2EdgeShape&)>& add)
{
    size_t count = points.size();
    for (size_t i = 0; i + 1 < count + isClosed; i++) {
        b2EdgeShape shape;
        shape.SetTwoSided(points[i], points[(i + 1) % count]);
        shape.m_vertex0 = i > 0 ? points[i - 1] : isClosed ? points[count - 1] : points[i];
        shape.m_vertex3 = i + 2 < count || isClosed ? points[(i + 2) % count] : points[i + 1];
        add(shape);
    }
}

static void AddDistinct(std::vector<b2Vec2>& points, Vec2 point)
{
    b2Vec2 next{point.x, point.y};
    if (points.empty() || b2Distance(points.back(), next) > ShortestEdge * PhysicsScale)
        points.push_back(next);
}

void EdgeCollider2D::AddShapes()
{
    std::vector<b2Vec2> points;
    for (Vec2 point : m_points)
        AddDistinct(points, OnBody(point));
    if (points.size() > 1)
        ForEachEdge(points, false, [this](b2EdgeShape& shape) { AddShape(shape); });
}

void PolygonCollider2D::SetPaths(std::vector<Path> paths)
{
    m_paths = std::move(paths);
    Rebuild();
}

Bounds PolygonCollider2D::GetBounds() const
{
    Bounds bounds = Bounds::Nothing();
    for (const Path& path : m_paths)
        bounds.Add(BoundsOf(path.points, 0));
    return bounds;
}

void PolygonCollider2D::AddShapes()
{
    for (const Path& path : m_paths) {
        std::vector<b2Vec2> points;
        for (Vec2 point : path.points)
            AddDistinct(points, OnBody(point));
        if (points.size() > 1 && b2Distance(points.back(), points[0]) <= ShortestEdge * PhysicsScale)
            points.pop_back();
        if (points.size() < 3)
            continue;
        // What rests and is solid needs no inside, and bodies slide better along its outline.
        if (!GetBody() && !IsTrigger())
            ForEachEdge(points, true, [this](b2EdgeShape& shape) { AddShape(shape); });
        else
            for (const b2PolygonShape& triangle : Triangles(points))
                AddShape(triangle);
    }
}

} // namespace engine
