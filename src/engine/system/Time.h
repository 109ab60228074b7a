// The clocks of the game.
#pragma once

#include <cstdint>

namespace engine {

struct Time {
    static constexpr float FixedStep = 0.033333335f;
    static constexpr int MostStepsPerFrame = 4;

    // Game time in seconds: scaled, above 0 from the start, and standing still within one fixed step.
    static double Now();
    // What the game clock moved by: the frame's, and inside a fixed step the step's.
    static float Delta();
    // The same without the time scale. Menus live by it.
    static double UnscaledNow();
    static float UnscaledDelta();

    static float Scale();
    static void SetScale(float scale);

    static uint64_t FrameCount();
    static bool IsInFixedStep();
    // How far the frame lies between the last two steps, 0..1.
    static float StepFraction();

    // Seconds since the start of the game by the real clock.
    static double RealSinceStart();
    // Seconds since 1970 in universal time.
    static double WallClock();

    // Headless runs and tests bring their own real clock, which moves only when told.
    static void UseManualClock(double wallClock);
    static void AdvanceManualClock(double seconds);

private:
    friend class Frame;
    friend class Game;
    static void BeginGame();
    static void BeginFrame();
    static bool BeginStep();
};

} // namespace engine
