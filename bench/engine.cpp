#include "bench/Bench.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"

using namespace engine;

namespace {

class Ticker : public Component {
    COMPONENT(Ticker, Component)
public:
    float speed = 1;
    Vec3 offset;
    Ref<Object> target;
    float sum = 0;

    void Hear(int number) { sum += float(number); }

protected:
    void OnFrame() override { sum += speed; }
};
FIELDS(Ticker, speed, offset, target)

#pragma GCC diagnostic ignored "-Winvalid-offsetof"

// What components are compared with: as large as they are, with the same fields in the same places.
struct Plain {
    virtual ~Plain() = default;
    virtual void Tick() = 0;
    char before[offsetof(Ticker, speed) - sizeof(void*)];
    float speed = 1;
    char between[offsetof(Ticker, sum) - offsetof(Ticker, speed) - sizeof(float)];
    float sum = 0;
};
struct PlainTicker : Plain {
    void Tick() override { sum += speed; }
};
struct OtherPlain : Plain {
    void Tick() override { sum -= speed; }
};

// What a frame costs beyond the calls that it makes.
const Bench s_frame{
    "a frame of 2,000 components among 10,000 objects : their calls", [] {
        BeginBenchGame();
        std::vector<std::unique_ptr<Plain>> plain;
        for (int i = 0; i < 10000; i++) {
            Object& object = Object::Create("object");
            if (i % 5 == 0) {
                object.AddComponent<Ticker>();
                plain.push_back(std::unique_ptr<Plain>(i == 0 ? static_cast<Plain*>(new OtherPlain) : new PlainTicker));
            }
        }
        RunBenchFrame();
        BenchRatio result{Fastest(RunBenchFrame, 300),
                          Fastest(
                              [&] {
                                  for (auto& one : plain)
                                      one->Tick();
                                  Use(plain);
                              },
                              300),
                          2};
        EndBenchGame();
        return result;
    }};

const Bench s_allocations{"allocations in a steady frame", [] {
                              BeginBenchGame();
                              for (int i = 0; i < 1000; i++)
                                  Object::Create("object").AddComponent<Ticker>();
                              for (int i = 0; i < 10; i++)
                                  RunBenchFrame();
                              uint64_t before = AllocationCount();
                              for (int i = 0; i < 10; i++)
                                  RunBenchFrame();
                              BenchRatio result{double(AllocationCount() - before), 0, 0};
                              EndBenchGame();
                              return result;
                          }};

const Bench s_event{"raising an event to 100 listeners : 100 functions", [] {
                        BeginBenchGame();
                        Event<int> event;
                        std::vector<std::function<void(int)>> functions;
                        for (int i = 0; i < 100; i++) {
                            Ticker& ticker = Object::Create("object").AddComponent<Ticker>();
                            event.Add(&ticker, &Ticker::Hear);
                            functions.push_back([&ticker](int number) { ticker.Hear(number); });
                        }
                        auto repeat = [](auto call) {
                            return Fastest([&] {
                                for (int i = 0; i < 100; i++)
                                    call(i);
                            });
                        };
                        BenchRatio result{repeat([&](int i) { event.Raise(i); }), repeat([&](int i) {
                                              for (auto& function : functions)
                                                  function(i);
                                          }),
                                          // Mostly 2, but more where earlier games have scattered the listeners in
                                          // memory.
                                          4};
                        EndBenchGame();
                        return result;
                    }};

const Bench s_instantiate{"instantiating 20 objects with 40 components : new and delete", [] {
                              BeginBenchGame();
                              Object& original = Object::Create("original", nullptr, false);
                              for (int i = 0; i < 20; i++) {
                                  Object& object = i == 0 ? original : Object::Create("part", &original);
                                  object.AddComponent<Ticker>();
                                  object.AddComponent<Ticker>().target = &original;
                              }
                              // Inactive, like the plain classes: what their hooks cost is theirs.
                              auto instantiate = [&] {
                                  for (int i = 0; i < 20; i++)
                                      DestroyNow(Instantiate(&original));
                                  RunBenchFrame();
                              };
                              struct PlainObject {
                                  std::string name = "part";
                                  std::string tag;
                                  std::vector<void*> components, children;
                              };
                              auto plain = [] {
                                  for (int i = 0; i < 20; i++) {
                                      std::vector<std::unique_ptr<PlainObject>> objects;
                                      std::vector<std::unique_ptr<Ticker>> components;
                                      for (int j = 0; j < 20; j++) {
                                          objects.push_back(std::make_unique<PlainObject>());
                                          components.push_back(std::make_unique<Ticker>());
                                          components.push_back(std::make_unique<Ticker>());
                                      }
                                  }
                              };
                              BenchRatio result{Fastest(instantiate), Fastest(plain), 8};
                              EndBenchGame();
                              return result;
                          }};

} // namespace
