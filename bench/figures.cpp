#include "bench/Bench.h"

#include "engine/content/Content.h"
#include "engine/figures/Animator.h"
#include "engine/object/Object.h"

using namespace engine;

namespace {

const Bench s_animators{"a frame of 50 riding figures : setting their joints", [] {
                            BeginBenchGame();
                            std::vector<Transform*> joints;
                            for (int i = 0; i < 50; i++) {
                                Object& hero = *Instantiate(Content::Load<Object>("figures/hero/Hero"));
                                // Halfway between two clips, so that both are read.
                                hero.GetComponent<Animator>()->SetFloat("speed", 0.7f);
                                for (const char* name :
                                     {"Board", "Hips", "Hips/Torso", "Hips/Torso/Head", "Hips/Torso/ArmNear",
                                      "Hips/Torso/ArmNear/Forearm", "Hips/Torso/ArmFar", "Hips/Torso/ArmFar/Forearm",
                                      "Hips/ThighFront", "Hips/ShinFront", "Hips/ThighBack", "Hips/ShinBack"})
                                    joints.push_back(hero.GetTransform().Find(name));
                            }
                            // Six seconds first: what happens only every few seconds may take memory the first time.
                            for (int i = 0; i < 360; i++)
                                RunBenchFrame();
                            uint64_t allocations = AllocationCount();
                            double frame = Fastest(RunBenchFrame, 300);
                            if (AllocationCount() != allocations)
                                frame = 1;
                            float angle = 0;
                            double plain = Fastest(
                                [&] {
                                    for (Transform* joint : joints)
                                        joint->SetEulerAngles({0, 14, angle += 0.1f});
                                },
                                300);
                            EndBenchGame();
                            return BenchRatio{frame, plain, 10};
                        }};

} // namespace
