#include "bench/Bench.h"

#include "core/PhysicsManager.h"
#include "engine/content/Content.h"
#include "engine/physics/Collider2D.h"
#include "engine/picture/Screen.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "player/Actor.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"

#include <cstdlib>
#include <ctime>

using namespace vantrel;

namespace {

constexpr int FramesAMinute = 60 * 60;

int CountObjects(const std::vector<Object*>& objects)
{
    int count = int(objects.size());
    for (const Object* one : objects)
        count += CountObjects(one->Children());
    return count;
}

// The name is that of a missions/World*. No threat hunts the hero, so that the ride goes on.
void BeginRide(const char* world)
{
    BeginBenchGame();
    Content::Load<MissionManager>("missions/MissionManager")->mainMissions = {
        Content::Load<Mission>(Concat("missions/World", world))};
    Instantiate(Content::Load<Object>("scenes/Start"));
    for (int i = 0; i < 90; i++)
        RunBenchFrame();
    Location::Instance()->spawnSettings.threatPrefab = nullptr;
    Mission::Instance()->Begin();
    for (int i = 0; i < 60; i++)
        RunBenchFrame();
}

// Carries the hero along the ground at 45 metres a second, without a body that anything could stop, so that the whole
// slope comes and goes.
void PassBy(int frames)
{
    for (int i = 0; i < frames; i++) {
        Player& player = *Player::Instance();
        player.GetActor().SetEnabled(false);
        player.GetActor().GetCollider()->SetEnabled(false);
        Vec3 place = player.GetTransform().WorldPosition() + Vec3{0.75f, 0, 0};
        place.y = PhysicsManager::Instance()->GetGroundHeight(place.x).value_or(place.y);
        player.GetTransform().SetWorldPosition(place);
        RunBenchFrame();
    }
}

const Bench s_pass{"a minute of the slowest world passing by : a minute / 100", [] {
                       double slowest = 0;
                       for (const char* world : {"Mountain", "Gorge", "Coast", "Town", "Moonlight", "Ice", "Dunes"}) {
                           BeginRide(world);
                           slowest = std::max(slowest, Fastest([] { PassBy(FramesAMinute); }, 2));
                           EndBenchGame();
                       }
                       return BenchRatio{slowest, 60.0 / 100, 1};
                   }};

// Pictures as large as the usual window, drawn by the processor: the time of all its cores together.
const Bench s_drawn{"a picture without a graphics card : a 30th of a second of 4 cores", [] {
                        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
                        Screen::DrawWithoutWindow(true);
                        BeginRide("Coast");
                        double least = Infinity;
                        for (int i = 0; i < 20; i++) {
                            std::clock_t start = std::clock();
                            PassBy(5);
                            least = std::min(least, double(std::clock() - start) / CLOCKS_PER_SEC / 5);
                        }
                        EndBenchGame();
                        Screen::DrawWithoutWindow(false);
                        return BenchRatio{least, 4.0 / 30, 1.5};
                    }};

const Bench s_objects{"objects after sixteen minutes of mountain : after eight", [] {
                          BeginRide("Mountain");
                          PassBy(8 * FramesAMinute);
                          int before = CountObjects(Object::Roots());
                          PassBy(8 * FramesAMinute);
                          int after = CountObjects(Object::Roots());
                          EndBenchGame();
                          return BenchRatio{double(after), double(before), 1.25};
                      }};

// In the third and fourth minute of a ride. Only frames in which new things come into view should need memory.
int CountAllocatingFrames(const char* world)
{
    BeginRide(world);
    int count = 0;
    for (int i = 0; i < 4 * FramesAMinute; i++) {
        uint64_t before = AllocationCount();
        RunBenchFrame();
        count += i >= 2 * FramesAMinute && AllocationCount() != before;
    }
    EndBenchGame();
    return count;
}

const Bench s_allocations{"frames that allocate in a ride through the worst of four worlds : all", [] {
                              int most = 0;
                              for (const char* world : {"Mountain", "Gorge", "Coast", "Moonlight"})
                                  most = std::max(most, CountAllocatingFrames(world));
                              return BenchRatio{double(most), 2 * FramesAMinute, 0.25};
                          }};

} // namespace
