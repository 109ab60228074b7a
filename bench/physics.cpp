#include "bench/Bench.h"

#include "engine/object/Frame.h"
#include "engine/object/Object.h"
#include "engine/physics/Body2D.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/system/Time.h"

#include <box2d/box2d.h>

using namespace engine;

namespace {

constexpr int Bodies = 200;
constexpr int Pieces = 60;
constexpr int Edges = 50;

Vec2 PointOf(int piece, int edge)
{
    float x = float(piece * Edges + edge) * 2;
    return {x, 3 * std::sin(x * 0.05f) - x * 0.02f};
}
Vec2 PlaceOf(int body) { return {5 + float(body) * 28, 6 - float(body) * 28 * 0.02f}; }

void MakeScene()
{
    Physics2D::SetGravity({0, -50});
    for (int piece = 0; piece < Pieces; piece++) {
        Object& object = Object::Create("piece");
        auto& edge = object.AddComponent<EdgeCollider2D>();
        std::vector<Vec2> points;
        for (int i = 0; i <= Edges; i++)
            points.push_back(PointOf(piece, i));
        edge.SetPoints(points);
    }
    for (int i = 0; i < Bodies; i++) {
        Object& object = Object::Create("body", nullptr, false);
        object.GetTransform().SetPosition(Vec3(PlaceOf(i)));
        object.AddComponent<CircleCollider2D>().SetRadius(1);
        object.AddComponent<Body2D>();
        object.SetActive(true);
    }
}

// The same scene in the library alone, scaled as this game scales it.
struct PlainScene {
    PlainScene() : world({0, -50 * Scale})
    {
        world.SetAllowSleeping(false);
        for (int piece = 0; piece < Pieces; piece++) {
            b2BodyDef definition;
            b2Body* body = world.CreateBody(&definition);
            for (int i = 0; i < Edges; i++) {
                b2EdgeShape edge;
                Vec2 a = PointOf(piece, i) * Scale, b = PointOf(piece, i + 1) * Scale;
                edge.SetTwoSided({a.x, a.y}, {b.x, b.y});
                body->CreateFixture(&edge, 0)->SetFriction(0.4f);
            }
        }
        for (int i = 0; i < Bodies; i++) {
            b2BodyDef definition;
            definition.type = b2_dynamicBody;
            definition.fixedRotation = true;
            definition.position = {PlaceOf(i).x * Scale, PlaceOf(i).y * Scale};
            b2CircleShape circle;
            circle.m_radius = Scale;
            world.CreateBody(&definition)->CreateFixture(&circle, 1)->SetFriction(0.4f);
        }
    }
    static constexpr float Scale = 0.25f;
    b2World world;
};

void RunStep()
{
    Time::AdvanceManualClock(Time::FixedStep);
    Frame::Run();
}

const Bench s_step{"a step of 200 bodies over 60 pieces of ground : the library", [] {
                       BeginBenchGame();
                       MakeScene();
                       PlainScene plain;
                       auto stepPlain = [&] { plain.world.Step(Time::FixedStep, 8, 3); };
                       for (int i = 0; i < 100; i++) {
                           RunStep();
                           stepPlain();
                       }
                       BenchRatio result{Fastest(RunStep, 300), Fastest(stepPlain, 300), 1.2};
                       EndBenchGame();
                       return result;
                   }};

const Bench s_allocations{"allocations in a steady step", [] {
                              BeginBenchGame();
                              MakeScene();
                              for (int i = 0; i < 100; i++)
                                  RunStep();
                              uint64_t before = AllocationCount();
                              for (int i = 0; i < 30; i++)
                                  RunStep();
                              BenchRatio result{double(AllocationCount() - before), 0, 0};
                              EndBenchGame();
                              return result;
                          }};

} // namespace
