#include "engine/physics/World2D.h"

#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/object/Object.h"

namespace engine {

namespace {

std::unique_ptr<World2D> s_world;

const GameService s_worldService{30, [] { s_world = std::make_unique<World2D>(); }, [] { s_world.reset(); }};
const FrameJoin s_before{Stage::BeforeStep, 0, [] { s_world->ShowPhysicalPoses(); }};
const FrameJoin s_step{Stage::Step, 0, [] { s_world->Step(); }};
const FrameJoin s_after{Stage::AfterSteps, 0, [] { s_world->ShowDrawnPoses(); }};

bool IsKinematic(const b2Fixture& fixture)
{
    const Body2D* body = ColliderOf(fixture).GetBody();
    return body && body->kind == Body2D::Kind::Kinematic;
}

// A circle over a line of edges meets the next one with its first point, whose normal leans against the way. The
// contact with the edge that the circle is above says all there is to say, so that one is left out.
bool IsAboveNeighbour(b2Vec2 center, b2Vec2 joint, b2Vec2 beyond) { return b2Dot(beyond - joint, center - joint) > 0; }

// The same for the ends of two lines that lie against each other.
bool IsAboveOtherLine(const b2Body& circleBody, const b2Fixture& edge, b2Vec2 worldCenter, b2Vec2 worldJoint)
{
    for (const b2ContactEdge* one = circleBody.GetContactList(); one; one = one->next) {
        b2Contact& contact = *one->contact;
        const b2Fixture* other =
            contact.GetFixtureA()->GetBody() == &circleBody ? contact.GetFixtureB() : contact.GetFixtureA();
        if (other == &edge || other->GetType() != b2Shape::e_edge || other->IsSensor())
            continue;
        const auto& shape = static_cast<const b2EdgeShape&>(*other->GetShape());
        b2Vec2 start = other->GetBody()->GetWorldPoint(shape.m_vertex1);
        b2Vec2 end = other->GetBody()->GetWorldPoint(shape.m_vertex2);
        b2Vec2 along = end - start;
        float length = along.Normalize();
        float center = b2Dot(worldCenter - start, along);
        float joint = b2Dot(worldJoint - start, along);
        float apart = std::fabs(b2Cross(worldJoint - start, along));
        constexpr float near = 0.05f * PhysicsScale;
        if (center > 0 && center < length && joint > -near && joint < length + near && apart < near)
            return true;
    }
    return false;
}

} // namespace

World2D& World2D::Get() { return *s_world; }

World2D::World2D() : m_library(std::make_unique<b2World>(b2Vec2(0, 0)))
{
    m_library->SetContactFilter(this);
    m_library->SetContactListener(this);
    // To a body that sleeps the library brings no new contacts, as with a collider that the game puts where it lies.
    m_library->SetAllowSleeping(false);
}

World2D::~World2D() = default;

void World2D::Settle()
{
    for (Body2D* body : m_waitingBodies)
        body->Follow();
    m_waitingBodies.clear();
    for (size_t i = 0; i < m_waiting.size(); i++)
        m_waiting[i]->Follow();
    m_waiting.clear();
}

void World2D::ShowPhysicalPoses()
{
    for (Body2D* body : m_bodies)
        if (!body->m_poseWasSet) {
            body->m_previous = body->PhysicalPose();
            body->Show(body->m_previous);
        }
}

void World2D::ShowDrawnPoses()
{
    float fraction = Time::StepFraction();
    for (Body2D* body : m_bodies) {
        if (body->m_poseWasSet)
            continue;
        Body2D::Pose now = body->PhysicalPose();
        if (!(now == body->m_previous))
            now = {LerpUnclamped(body->m_previous.position, now.position, fraction),
                   // The short way round: some write their rotation back to the first turn.
                   LerpAngle(body->m_previous.rotation, now.rotation, fraction)};
        body->Show(now);
    }
}

void World2D::Step()
{
    Settle();
    m_library->SetGravity(ToPhysics(gravity));
    for (Body2D* body : m_bodies) {
        body->m_velocityBefore = body->Velocity();
        if (body->m_isMoving)
            body->m_body->SetLinearVelocity(ToPhysics((body->m_moveTarget - body->Position()) / Time::FixedStep));
    }
    m_passes.clear();
    m_library->Step(Time::FixedStep, 8, 3);
    for (Body2D* body : m_bodies)
        if (std::exchange(body->m_isMoving, false))
            body->SetVelocity(body->m_velocityBefore);
    CollectContacts();
    CompareWithLastStep();
    // Receivers see the bodies where they touch.
    if (!m_reports.empty())
        for (Body2D* body : m_bodies)
            body->Show(body->PhysicalPose());
    Deliver();
}

bool World2D::ShouldCollide(b2Fixture* a, b2Fixture* b)
{
    const Collider2D& colliderA = ColliderOf(*a);
    const Collider2D& colliderB = ColliderOf(*b);
    // Those that the game moves push only what physics moves.
    if (!a->IsSensor() && !b->IsSensor()) {
        bool movesA = colliderA.GetBody() && !IsKinematic(*a);
        bool movesB = colliderB.GetBody() && !IsKinematic(*b);
        if (!movesA && !movesB)
            return false;
        if (colliderA.letsThrough.Contains(colliderB.GetObject().Layer()) ||
            colliderB.letsThrough.Contains(colliderA.GetObject().Layer()))
            return false;
    }
    return m_ignored.empty() || !IsIgnoring(colliderA, colliderB);
}

bool World2D::IsAtSmoothJoint(b2Contact* contact)
{
    b2Fixture* edge = contact->GetFixtureA();
    b2Fixture* circle = contact->GetFixtureB();
    if (edge->GetType() != b2Shape::e_edge || circle->GetType() != b2Shape::e_circle)
        return false;
    const auto& shape = static_cast<const b2EdgeShape&>(*edge->GetShape());
    b2Vec2 worldCenter = circle->GetBody()->GetWorldPoint(static_cast<const b2CircleShape&>(*circle->GetShape()).m_p);
    b2Vec2 center = edge->GetBody()->GetLocalPoint(worldCenter);
    b2Vec2 along = shape.m_vertex2 - shape.m_vertex1;
    bool isBefore = b2Dot(along, center - shape.m_vertex1) <= 0;
    // An edge lets go only a little after the next one has taken over. The library looks at a fast body for each edge
    // at another moment, and it would slip between the two.
    constexpr float overlap = 0.05f * PhysicsScale;
    bool isBehind = b2Dot(along, center - shape.m_vertex2) >= overlap * along.Length();
    if (!isBefore && !isBehind)
        return false;
    b2Vec2 joint = isBefore ? shape.m_vertex1 : shape.m_vertex2;
    b2Vec2 beyond = isBefore ? shape.m_vertex0 : shape.m_vertex3;
    if (beyond == joint)
        return IsAboveOtherLine(*circle->GetBody(), *edge, worldCenter, edge->GetBody()->GetWorldPoint(joint));
    // At an outer corner neither edge is below the circle: the one that ends there keeps the contact.
    return isBefore || IsAboveNeighbour(center, joint, beyond);
}

bool World2D::Passes(b2Contact* contact, const Collider2D& a, const Collider2D& b)
{
    if (!a.m_platform && !b.m_platform)
        return false;
    Pair pair = PairOf(a, b);
    if (const Touching* touching = FindTouching(pair); touching && !touching->isOver)
        return touching->passes;
    for (const auto& [decided, passes] : m_passes)
        if (decided == pair)
            return passes;
    b2WorldManifold manifold;
    contact->GetWorldManifold(&manifold);
    // The library's normal leads from a to b.
    auto lets = [&](const Collider2D& top, const Collider2D& mover, float side) {
        if (!top.m_platform || !top.m_platform->oneWay)
            return false;
        Vec2 up = top.GetTransform().WorldUp().XY();
        Vec2 normal = Vec2{manifold.normal.x, manifold.normal.y} * side;
        Vec2 velocity = mover.GetBody() ? mover.GetBody()->m_velocityBefore : Vec2();
        // A body that is half through and moves away from the surface came from below. One that only grazes an edge and
        // leaves it may run into the next edge: it is held.
        constexpr float grazing = 0.2f * PhysicsScale;
        bool isHalfThrough = manifold.separations[0] < -grazing && Dot(velocity, normal) > 0.01f;
        return isHalfThrough || Angle(normal, up) > top.m_platform->surfaceArc / 2;
    };
    bool passes = lets(a, b, 1) || lets(b, a, -1);
    m_passes.emplace_back(pair, passes);
    return passes;
}

void World2D::PreSolve(b2Contact* contact, const b2Manifold*)
{
    Collider2D& a = ColliderOf(*contact->GetFixtureA());
    Collider2D& b = ColliderOf(*contact->GetFixtureB());
    if (IsAtSmoothJoint(contact) || Passes(contact, a, b))
        contact->SetEnabled(false);
}

const World2D::Touching* World2D::FindTouching(Pair pair) const
{
    auto found = std::lower_bound(m_touching.begin(), m_touching.end(), pair,
                                  [](const Touching& touching, const Pair& wanted) { return touching.pair < wanted; });
    return found != m_touching.end() && found->pair == pair ? &*found : nullptr;
}

void World2D::CollectContacts()
{
    m_found.clear();
    for (b2Contact* contact = m_library->GetContactList(); contact; contact = contact->GetNext()) {
        if (!contact->IsTouching())
            continue;
        const b2Fixture& fixtureA = *contact->GetFixtureA();
        const b2Fixture& fixtureB = *contact->GetFixtureB();
        Found found{.a = &ColliderOf(fixtureA), .b = &ColliderOf(fixtureB)};
        found.order = m_found.size();
        found.pair = PairOf(*found.a, *found.b);
        found.isTrigger = fixtureA.IsSensor() || fixtureB.IsSensor();
        found.passes = !found.isTrigger && Passes(contact, *found.a, *found.b);
        found.isSilent = !found.isTrigger && !found.passes && !contact->IsEnabled();
        // Always seen from the one with the lower id.
        bool isTurned = found.a->Id() != found.pair.first;
        if (isTurned)
            std::swap(found.a, found.b);
        if (found.isTrigger || found.isSilent) {
            m_found.push_back(found);
            continue;
        }
        b2WorldManifold manifold;
        contact->GetWorldManifold(&manifold);
        float side = isTurned ? 1.0f : -1.0f;
        found.hasPoint = true;
        found.point.normal = Vec2{manifold.normal.x, manifold.normal.y} * side;
        for (int i = 0; i < contact->GetManifold()->pointCount; i++) {
            found.point.position = FromPhysics(manifold.points[i]);
            auto velocity = [&](const Collider2D& collider) {
                return collider.GetBody() ? collider.GetBody()->m_velocityBefore : Vec2();
            };
            found.point.relativeVelocity = velocity(*found.a) - velocity(*found.b);
            m_found.push_back(found);
        }
    }
    std::sort(m_found.begin(), m_found.end(),
              [](const Found& x, const Found& y) { return std::tie(x.pair, x.order) < std::tie(y.pair, y.order); });
}

void World2D::CompareWithLastStep()
{
    m_reports.clear();
    m_points.clear();
    m_touchingNow.clear();
    auto before = m_touching.begin();
    auto endBefore = [&] { m_reports.push_back({Moment::End, *before++, 0, 0}); };
    for (size_t i = 0; i < m_found.size();) {
        const Found& first = m_found[i];
        size_t firstPoint = m_points.size();
        bool isSilent = true;
        for (; i < m_found.size() && m_found[i].pair == first.pair; i++) {
            isSilent &= m_found[i].isSilent;
            if (m_found[i].hasPoint)
                m_points.push_back(m_found[i].point);
        }
        while (before != m_touching.end() && before->pair < first.pair)
            endBefore();
        bool isOld = before != m_touching.end() && before->pair == first.pair;
        if (isOld && (before->isTrigger != first.isTrigger || before->isOver)) {
            endBefore();
            isOld = false;
        }
        if (isSilent) {
            if (isOld)
                m_touchingNow.push_back(*before++);
            continue;
        }
        Touching touching{first.pair, first.a, first.b, first.isTrigger, first.passes};
        if (isOld)
            ++before;
        m_touchingNow.push_back(touching);
        m_reports.push_back({isOld ? Moment::Stay : Moment::Begin, touching, firstPoint, m_points.size() - firstPoint});
    }
    while (before != m_touching.end())
        endBefore();
    std::swap(m_touching, m_touchingNow);
}

void World2D::Deliver()
{
    for (const Report& report : m_reports) {
        // Each side only while it is active, and only while the other one still exists.
        for (float side : {1.0f, -1.0f}) {
            Collider2D* told = side > 0 ? report.touching.a : report.touching.b;
            Collider2D* other = side > 0 ? report.touching.b : report.touching.a;
            if (!told || !other || !told->GetObject().IsActiveInHierarchy())
                continue;
            // A receiver that was told before may have switched a collider off. Nobody touches that any more, but its
            // end is still told.
            if (report.moment != Moment::End && !(told->IsActiveAndEnabled() && other->IsActiveAndEnabled()))
                continue;
            Tell(report, *told, *other, side);
        }
    }
}

void World2D::Tell(const Report& report, Collider2D& told, Collider2D& other, float side)
{
    m_told.assign(m_points.begin() + ptrdiff_t(report.firstPoint),
                  m_points.begin() + ptrdiff_t(report.firstPoint + report.pointCount));
    for (ContactPoint2D& point : m_told) {
        point.normal = point.normal * side;
        point.relativeVelocity = point.relativeVelocity * side;
    }
    Contact2D contact{&told, &other, !report.touching.passes, m_told};
    // A receiver may switch the object off, and the others on it then hear nothing more.
    auto tell = [&](Object& object) {
        if (report.touching.isTrigger)
            object.Each<TriggerReceiver>([&](TriggerReceiver& receiver) {
                if (object.IsActiveInHierarchy())
                    report.moment == Moment::Begin  ? receiver.OnTriggerEnter(other)
                    : report.moment == Moment::Stay ? receiver.OnTriggerStay(other)
                                                    : receiver.OnTriggerExit(other);
            });
        else
            object.Each<ContactReceiver>([&](ContactReceiver& receiver) {
                if (object.IsActiveInHierarchy())
                    report.moment == Moment::Begin  ? receiver.OnContactBegin(contact)
                    : report.moment == Moment::Stay ? receiver.OnContactStay(contact)
                                                    : receiver.OnContactEnd(contact);
            });
    };
    Ref<Object> bodyObject = told.GetBody() ? &told.GetBody()->GetObject() : nullptr;
    try {
        tell(told.GetObject());
        if (bodyObject && bodyObject != &told.GetObject() && bodyObject->IsActiveInHierarchy())
            tell(*bodyObject);
    } catch (...) {
        LogException("a contact", std::current_exception());
    }
}

void World2D::SetIgnoring(const Collider2D& a, const Collider2D& b, bool ignore)
{
    Pair pair = PairOf(a, b);
    auto place = std::lower_bound(m_ignored.begin(), m_ignored.end(), pair);
    bool isIgnored = place != m_ignored.end() && *place == pair;
    if (ignore == isIgnored)
        return;
    if (ignore)
        m_ignored.insert(place, pair);
    else
        m_ignored.erase(place);
    for (b2Fixture* fixture : a.m_fixtures)
        fixture->Refilter();
}

bool World2D::IsIgnoring(const Collider2D& a, const Collider2D& b) const
{
    return std::binary_search(m_ignored.begin(), m_ignored.end(), PairOf(a, b));
}

void World2D::Forget(const Collider2D& collider)
{
    auto isOfIt = [&](const Pair& pair) { return pair.first == collider.Id() || pair.second == collider.Id(); };
    std::erase_if(m_ignored, isOfIt);
    for (Touching& touching : m_touching)
        touching.isOver |= isOfIt(touching.pair);
}

} // namespace engine
