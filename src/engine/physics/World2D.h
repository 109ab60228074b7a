// The physics library's world and what this layer keeps beside it. For the physics room itself.
#pragma once

#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Contact2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Time.h"

#include <box2d/box2d.h>
#include <memory>

namespace engine {

// The library lets nothing move by more than two of its units a step. In this scale that is 240 of ours a second. A
// power of two, so that no value changes by being scaled there and back.
inline constexpr float PhysicsScale = 0.25f;

inline b2Vec2 ToPhysics(Vec2 v) { return {v.x * PhysicsScale, v.y * PhysicsScale}; }
inline Vec2 FromPhysics(b2Vec2 v) { return {v.x / PhysicsScale, v.y / PhysicsScale}; }

class World2D : b2ContactFilter, b2ContactListener {
public:
    World2D();
    ~World2D() override;
    // Each game has its own.
    static World2D& Get();

    b2World& Library() { return *m_library; }

    void Add(Body2D& body) { m_bodies.push_back(&body); }
    void Remove(Body2D& body)
    {
        std::erase(m_bodies, &body);
        std::erase(m_waitingBodies, &body);
    }
    void Wait(Body2D& body) { m_waitingBodies.push_back(&body); }
    void Wait(Collider2D& collider) { m_waiting.push_back(&collider); }
    void StopWaiting(Collider2D& collider) { std::erase(m_waiting, &collider); }

    // Brings everything to where the game has put it since the last question or step.
    void Settle();
    void ShowPhysicalPoses();
    void Step();
    void ShowDrawnPoses();

    void SetIgnoring(const Collider2D& a, const Collider2D& b, bool ignore);
    bool IsIgnoring(const Collider2D& a, const Collider2D& b) const;
    // For a collider that is switched off: nobody is ignored by it any more, and what it touches it will touch anew.
    void Forget(const Collider2D& collider);

    Vec2 gravity{0, -9.81f};

private:
    using Pair = std::pair<uint64_t, uint64_t>;
    static Pair PairOf(const Collider2D& a, const Collider2D& b) { return std::minmax(a.Id(), b.Id()); }

    // Two colliders that touched in the last step.
    struct Touching {
        Pair pair;
        Ref<Collider2D> a;
        Ref<Collider2D> b;
        bool isTrigger;
        // A one-way platform has decided once for as long as they touch.
        bool passes;
        // One of them was switched off since: whatever comes next is a new contact.
        bool isOver = false;
    };
    // One point of one contact of the library's: there can be several between two colliders.
    struct Found {
        Pair pair;
        Collider2D* a;
        Collider2D* b;
        bool isTrigger;
        bool passes;
        // At a joint between two edges, where the other edge's contact counts.
        bool isSilent;
        bool hasPoint;
        // Normal towards a.
        ContactPoint2D point;
        // Its place in the library's list, which is the same on every run.
        size_t order;
    };
    enum class Moment { Begin, Stay, End };
    struct Report {
        Moment moment;
        Touching touching;
        size_t firstPoint;
        size_t pointCount;
    };

    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void PreSolve(b2Contact* contact, const b2Manifold* before) override;
    static bool IsAtSmoothJoint(b2Contact* contact);
    // Whether a one-way platform lets this pair through.
    bool Passes(b2Contact* contact, const Collider2D& a, const Collider2D& b);
    const Touching* FindTouching(Pair pair) const;

    void CollectContacts();
    void CompareWithLastStep();
    void Deliver();
    void Tell(const Report& report, Collider2D& told, Collider2D& other, float side);

    std::unique_ptr<b2World> m_library;
    std::vector<Body2D*> m_bodies;
    // Put elsewhere by the game since the last question or step.
    std::vector<Body2D*> m_waitingBodies;
    std::vector<Collider2D*> m_waiting;
    std::vector<Pair> m_ignored;
    std::vector<Touching> m_touching;
    std::vector<Touching> m_touchingNow;
    // What one-way platforms have decided in this step.
    std::vector<std::pair<Pair, bool>> m_passes;
    std::vector<Found> m_found;
    std::vector<Report> m_reports;
    std::vector<ContactPoint2D> m_points;
    std::vector<ContactPoint2D> m_told;
};

inline Collider2D& ColliderOf(const b2Fixture& fixture)
{
    return *reinterpret_cast<Collider2D*>(const_cast<b2Fixture&>(fixture).GetUserData().pointer);
}

} // namespace engine
