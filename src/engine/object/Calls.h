// Delayed calls of components, in game time.
#pragma once

#include "engine/object/Delegate.h"

namespace engine {

class Calls {
public:
    static void Add(Delegate<void()> call, float delay, float repeatEvery);
    static void Cancel(const Delegate<void()>& call);
    static void CancelAll(const Thing& owner);
    static void RunDue();
};

} // namespace engine
