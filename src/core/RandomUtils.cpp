#include "core/RandomUtils.h"

#include "core/LoggerModule.h"

namespace vantrel {

namespace {
struct Streams {
    Random::State initial;
    Random::State old;
    uint64_t context = 0;
};
PerGame<Streams> s_streams;
} // namespace

void RandomUtils::Init() { s_streams->initial = Random::GetState(); }
const Random::State& RandomUtils::InitialState() { return s_streams->initial; }

void RandomUtils::BeginSeed(const Random::State& state, const Thing* context)
{
    if (s_streams->context != 0)
        Debug::Log("A seeded section begins within another one");
    s_streams->context = context ? context->Id() : 0;
    s_streams->old = Random::GetState();
    Random::SetState(state);
}

Random::State RandomUtils::EndSeed()
{
    Random::State reached = Random::GetState();
    s_streams->context = 0;
    Random::SetState(s_streams->old);
    return reached;
}

} // namespace vantrel
