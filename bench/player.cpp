// A hero among creatures, all of them moved, held to the ground and looking down for it in every step.
#include "bench/Bench.h"

#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/object/Frame.h"
#include "engine/physics/World2D.h"
#include "player/Actor_Skier.h"
#include "player/PhysicsManager.h"
#include "player/Player_Skier.h"

using namespace vantrel;

namespace {

constexpr int Creatures = 50;

float GroundAt(float x) { return 3 * std::sin(x * 0.05f) - x * 0.3f; }

void MakeScene()
{
    Physics2D::SetGravity({0, -50});
    Object::Create("Pool").AddComponent<Pool>();
    Object::Create("Physics").AddComponent<PhysicsManager>();
    Ref<PhysicsMaterial2D> smooth = &Content::MakeAsset<PhysicsMaterial2D>();
    smooth->friction = 0;
    int ground = Layers::Number("Ground");
    for (int piece = 0; piece < 60; piece++) {
        Object& object = Object::Create("piece");
        object.SetLayer(ground);
        auto& edge = object.AddComponent<EdgeCollider2D>();
        std::vector<Vec2> points;
        for (int i = 0; i <= 50; i++) {
            float x = float(piece * 50 + i) * 4;
            points.push_back({x, GroundAt(x)});
        }
        edge.SetPoints(points);
    }
    for (int i = 0; i <= Creatures; i++) {
        Object& object = Object::Create("body", nullptr, false);
        object.SetLayer(Layers::Number(i == 0 ? "Player" : "Creature"));
        float x = 20 + float(i) * 10;
        object.GetTransform().SetPosition({x, GroundAt(x) + 1.5f, 0});
        object.AddComponent<CircleCollider2D>().material = smooth;
        object.GetComponent<CircleCollider2D>()->SetRadius(1);
        object.AddComponent<Body2D>();
        auto& skier = object.AddComponent<Actor_Skier>();
        skier.basePhysics.groundRaycastLayerMask = LayerMask::Of(ground);
        skier.basePhysics.sweepTestLayerMask = LayerMask::Of(ground);
        skier.basePhysics.maxSpeed = 30;
        skier.groundPhysics.suction = 20;
        if (i == 0)
            object.AddComponent<Player_Skier>();
        object.SetActive(true);
    }
}

// What the library alone needs for it: the step, and for each body a look down and one ahead.
struct LibraryShare : b2RayCastCallback, b2QueryCallback {
    float ReportFixture(b2Fixture*, const b2Vec2& point, const b2Vec2&, float fraction) override
    {
        Use(point);
        return fraction;
    }
    bool ReportFixture(b2Fixture* fixture) override
    {
        Use(fixture);
        return true;
    }
    void Run()
    {
        b2World& world = World2D::Get().Library();
        for (const b2Body* body = world.GetBodyList(); body; body = body->GetNext()) {
            if (body->GetType() != b2_dynamicBody)
                continue;
            b2Vec2 place = body->GetPosition();
            world.RayCast(this, place, place - ToPhysics({0, 1000}));
            b2Vec2 ahead = Time::FixedStep * body->GetLinearVelocity();
            b2Vec2 around = ToPhysics({1, 1});
            world.QueryAABB(this, {b2Min(place, place + ahead) - around, b2Max(place, place + ahead) + around});
        }
        world.Step(Time::FixedStep, 8, 3);
    }
};

const Bench s_step{"a step of the hero and 50 creatures : the library in it", [] {
                       BeginBenchGame();
                       MakeScene();
                       BenchRatio result{1, 1, 1.5};
                       LibraryShare share;
                       for (int i = 0; i < 300; i++) {
                           // In turns, so that both find the same ride.
                           Time::AdvanceManualClock(Time::FixedStep);
                           result.measured = std::min(result.measured, Fastest([] { Frame::Run(); }, 1));
                           result.against = std::min(result.against, Fastest([&] { share.Run(); }, 1));
                       }
                       EndBenchGame();
                       return result;
                   }};

} // namespace
