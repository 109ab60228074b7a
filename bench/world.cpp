#include "bench/Bench.h"

#include "engine/content/Content.h"
#include "engine/physics/Collider2D.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "player/Actor.h"
#include "player/PhysicsManager.h"
#include "player/Player.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"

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

// The worlds of missions/World*. Nobody chases, so that the ride goes on.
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

// Without a body nothing stops him: the whole mountain comes and goes at 45 units a second.
void PassBy(int minutes)
{
    for (int i = 0; i < minutes * FramesAMinute; i++) {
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
                           slowest = std::max(slowest, Fastest([] { PassBy(1); }, 2));
                           EndBenchGame();
                       }
                       return BenchRatio{slowest, 60.0 / 100, 1};
                   }};

const Bench s_objects{"objects after sixteen minutes of mountain : after eight", [] {
                          BeginRide("Mountain");
                          PassBy(8);
                          int before = CountObjects(Object::Roots());
                          PassBy(8);
                          int after = CountObjects(Object::Roots());
                          EndBenchGame();
                          return BenchRatio{double(after), double(before), 1.25};
                      }};

// Two minutes of a ride. New things come into view now and then; between them a frame lives on what there is.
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
