#include "core/RandomUtils.h"

#include "core/Debug.h"

namespace vantrel {

namespace {
struct Streams {
    Random::State initial;
    Random::State old;
    bool isOpen = false;
    uint64_t context = 0;
};
PerGame<Streams> s_streams;
} // namespace

void RandomUtils::Init() { s_streams->initial = Random::GetState(); }
const Random::State& RandomUtils::InitialState() { return s_streams->initial; }

void RandomUtils::BeginSeed(const Random::State& state, const Thing* context)
{
    if (s_streams->isOpen)
        Debug::Log("Beginning seed without ending previous context: ", s_streams->context,
                   ", new context: ", context ? context->Id() : 0);
    s_streams->isOpen = true;
    s_streams->context = context ? context->Id() : 0;
    s_streams->old = Random::GetState();
    Random::SetState(state);
}

Random::State RandomUtils::EndSeed()
{
    if (!std::exchange(s_streams->isOpen, false))
        Debug::Log("Ending seed without beginning a context");
    Random::State reached = Random::GetState();
    Random::SetState(s_streams->old);
    return reached;
}

} // namespace vantrel
