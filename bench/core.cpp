#include "bench/Bench.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"

using namespace vantrel;

namespace {

// Without hooks, which cost the same either way.
class Part : public Component {
    COMPONENT(Part, Component)
public:
    std::string look = "a branch with snow on it";
    Vec3 offset;
    Ref<Object> root;
};
FIELDS(Part, look, offset, root)

Object& MakeProp()
{
    Object& prop = Object::Create("prop", nullptr, false);
    for (int i = 0; i < 10; i++)
        (i == 0 ? prop : Object::Create("part", &prop)).AddComponent<Part>().root = &prop;
    return prop;
}

constexpr int Count = 50;

// The fastest time in which `make` is called Count times. Clearing up isn't measured.
template <class Make, class Clear>
double FastestOf(Make make, Clear clear)
{
    double fastest = Infinity;
    for (int run = 0; run < 60; run++) {
        fastest = std::min(fastest, Fastest(
                                        [&] {
                                            for (int i = 0; i < Count; i++)
                                                make(Vec3(float(i), 0));
                                        },
                                        1));
        clear();
        RunBenchFrame();
    }
    return fastest;
}

void DespawnAll(Object& prop)
{
    for (const Ref<Object>& one : Pool::GetTable(&prop)->ActiveObjects())
        Pool::Despawn(one);
}

const Bench s_spawn{"spawning a pooled template of 10 objects : instantiating it", [] {
                        BeginBenchGame();
                        Object::Create("Pool").AddComponent<Pool>();
                        Object& prop = MakeProp();
                        double spawn =
                            FastestOf([&](Vec3 place) { Pool::Spawn(&prop, place); }, [&] { DespawnAll(prop); });
                        std::vector<Object*> made;
                        made.reserve(Count);
                        double instantiate = FastestOf(
                            [&](Vec3 place) {
                                made.push_back(Instantiate(&prop, place, {}, nullptr, false));
                                made.back()->SetActive(true);
                            },
                            [&] {
                                for (Object* one : made)
                                    DestroyNow(one);
                                made.clear();
                            });
                        EndBenchGame();
                        return BenchRatio{spawn, instantiate, 1.0 / 3};
                    }};

const Bench s_allocations{"allocations of 50 spawns, despawns and the pool's frame", [] {
                              BeginBenchGame();
                              Object::Create("Pool").AddComponent<Pool>();
                              Object& prop = MakeProp();
                              uint64_t before = 0;
                              for (int run = 0; run < 10; run++) {
                                  if (run == 5)
                                      before = AllocationCount();
                                  for (int i = 0; i < Count; i++)
                                      Pool::Spawn(&prop);
                                  DespawnAll(prop);
                                  RunBenchFrame();
                              }
                              BenchRatio result{double(AllocationCount() - before), 0, 0};
                              EndBenchGame();
                              return result;
                          }};

} // namespace
