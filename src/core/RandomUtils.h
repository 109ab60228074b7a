// Streams of chance: each generator of the world draws from its own, and all begin from one state.
#pragma once

#include "core/Common.h"
#include "engine/system/Random.h"

namespace vantrel {

struct RandomUtils {
    // Takes the present state as the one from which all streams begin, at the start of the game and of every new run.
    static void Init();
    static const Random::State& InitialState();
    // From here to EndSeed all draws come from this state. Sections never nest.
    static void BeginSeed(const Random::State& state, const Thing* context);
    // Where the stream has arrived: the state for the next section.
    static Random::State EndSeed();
};

// Draws from the state while it lives, and leaves it where it has arrived.
class SeededSection {
public:
    SeededSection(Random::State& state, const Thing* context) : m_state(state)
    {
        RandomUtils::BeginSeed(state, context);
    }
    ~SeededSection() { m_state = RandomUtils::EndSeed(); }
    SeededSection(const SeededSection&) = delete;
    SeededSection& operator=(const SeededSection&) = delete;

private:
    Random::State& m_state;
};

} // namespace vantrel
