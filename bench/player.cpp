#include "bench/Bench.h"

#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/physics/World2D.h"
#include "missions/Mission.h"
#include "player/Actor.h"
#include "player/Player.h"

using namespace vantrel;

namespace {

void BeginRide()
{
    BeginBenchGame();
    Instantiate(Content::Load<Object>("demo/Slopes"));
    for (int i = 0; i < 60; i++)
        RunBenchFrame();
    Mission::Instance()->Begin();
    for (int i = 0; i < 160; i++)
        RunBenchFrame();
}

// What the bodies decide in a step, and what the library then makes of it.
const Bench s_creatures{
    "a step of the hero and 50 creatures : the physics library's share", [] {
        BeginRide();
        Vec3 place = Player::Instance()->GetTransform().WorldPosition();
        for (int i = 0; i < 50; i++)
            Pool::Spawn(Content::Load<Object>("creatures/GoatRunning"), place + Vec3{float(i) * 4 - 100, 60, 0});
        for (int i = 0; i < 240; i++)
            RunBenchFrame();
        auto actors = Actor::AllActors();
        b2World& library = World2D::Get().Library();
        double own = Infinity, steps = Infinity;
        for (int i = 0; i < 60; i++) {
            RunBenchFrame();
            RunBenchFrame();
            own = std::min(own, Fastest(
                                    [&] {
                                        for (Actor* actor : actors)
                                            actor->ForceInitialStep();
                                    },
                                    1));
            steps = std::min(steps, Fastest([&] { library.Step(Time::FixedStep, 8, 3); }, 1));
        }
        EndBenchGame();
        return BenchRatio{own + steps, steps, 1.5};
    }};

// The hero alone, with everything that he needs, without a picture.
const Bench s_ride{"a minute of riding : a minute / 300", [] {
                       BeginRide();
                       double ride = Fastest(
                           [] {
                               for (int i = 0; i < 60 * 60; i++)
                                   RunBenchFrame();
                           },
                           3);
                       EndBenchGame();
                       return BenchRatio{ride, 60.0 / 300, 1};
                   }};

} // namespace
