// One frame of the game after the other, and who takes part in it.
#pragma once

#include <cstdint>

namespace engine {

class Component;
struct RunList;

// The points of a frame at which rooms of the engine do their work. In order:
enum class Stage {
    Events,     // window, pads, then the interface
    BeforeStep, // each fixed step: bodies take their physical pose
    Step,       // after the hooks of the step: physics, then contacts
    AfterSteps, // bodies take the pose that is drawn
    Frame,      // after the frame hooks
    LateFrame,  // after the late frame hooks
    Draw,
    End,
};

// Joins the frame for as long as the program runs:
//     static const FrameJoin s_join{Stage::Step, 0, [] { StepWorld(); }};
struct FrameJoin {
    FrameJoin(Stage stage, int order, void (*run)());
};

class Frame {
public:
    static void Run();

private:
    friend class Game;
    friend class Life;

    static void Add(Component& component);
    static void Remove(Component& component);
    static void StartPending();
    static void Settle();
    template <auto Hook>
    static void CallAll(RunList& list);
    template <uint8_t HookBit, auto Hook>
    static void RunHooks();
};

} // namespace engine
