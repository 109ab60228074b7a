// The routines that are running, and what they wait for.
#pragma once

#include "engine/object/Routine.h"

namespace engine {

class Routines {
public:
    static RoutineHandle Start(Component& owner, Routine routine);
    static void Stop(RoutineHandle handle);
    static void StopAll(const Component& owner);
    static bool IsRunning(RoutineHandle handle);
    static void Run();
    static void RunEndOfFrame();
    static void EndGame();

    struct Running;

private:
    static void Resume(Running& running);
    static void Sweep();
};

} // namespace engine
