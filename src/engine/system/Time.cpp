#include "engine/system/Time.h"

#include "engine/system/PerGame.h"

#include <algorithm>
#include <chrono>

namespace engine {

namespace {

struct Clocks {
    // The first step has already been: time stamps of 0 mean "never".
    uint64_t steps = 1;
    uint64_t frames = 0;
    double game = Time::FixedStep;
    double unscaled = Time::FixedStep;
    float delta = 0;
    float unscaledDelta = 0;
    float scale = 1;
    int stepsThisFrame = 0;
    bool inStep = false;
    double lastReal = 0;

    bool manual = false;
    double manualReal = 0;
    double manualWallStart = 0;
    double realStart = 0;

    double StepTime() const { return double(steps) * Time::FixedStep; }
};

template <class Clock>
double Seconds()
{
    return std::chrono::duration<double>(Clock::now().time_since_epoch()).count();
}

PerGame<Clocks> s_clocks;

} // namespace

double Time::Now() { return s_clocks->inStep ? s_clocks->StepTime() : s_clocks->game; }
float Time::Delta() { return s_clocks->inStep ? FixedStep : s_clocks->delta; }
double Time::UnscaledNow() { return s_clocks->unscaled; }
float Time::UnscaledDelta() { return s_clocks->inStep ? FixedStep : s_clocks->unscaledDelta; }
float Time::Scale() { return s_clocks->scale; }
void Time::SetScale(float scale) { s_clocks->scale = std::max(0.0f, scale); }
uint64_t Time::FrameCount() { return s_clocks->frames; }
bool Time::IsInFixedStep() { return s_clocks->inStep; }

float Time::StepFraction() { return float(std::clamp((s_clocks->game - s_clocks->StepTime()) / FixedStep, 0.0, 1.0)); }

double Time::RealSinceStart()
{
    return s_clocks->manual ? s_clocks->manualReal : Seconds<std::chrono::steady_clock>() - s_clocks->realStart;
}

double Time::WallClock()
{
    return s_clocks->manual ? s_clocks->manualWallStart + s_clocks->manualReal : Seconds<std::chrono::system_clock>();
}

void Time::UseManualClock(double wallClock)
{
    // How long the system has taken until now is chance. With it in the clock what is drawn between two steps would
    // differ by a hair from run to run, and now and then the whole game with it.
    if (!s_clocks->manual)
        s_clocks->manualReal = std::max(s_clocks->lastReal, 1e-6);
    s_clocks->manualWallStart = wallClock - s_clocks->manualReal;
    s_clocks->manual = true;
}

void Time::AdvanceManualClock(double seconds) { s_clocks->manualReal += seconds; }

void Time::BeginGame() { s_clocks->realStart = Seconds<std::chrono::steady_clock>(); }

void Time::BeginFrame()
{
    Clocks& c = *s_clocks;
    double real = RealSinceStart();
    c.unscaledDelta = float(std::max(0.0, real - c.lastReal));
    c.lastReal = real;
    c.unscaled += c.unscaledDelta;
    c.delta = c.unscaledDelta * c.scale;
    c.game += c.delta;
    c.frames++;
    c.stepsThisFrame = 0;

    // After a long pause the game goes on from where it was: what more than four steps would have to catch up with
    // has not happened.
    double due = c.game - c.StepTime();
    double most = (MostStepsPerFrame + 1) * double(FixedStep);
    if (due >= most) {
        double dropped = due - most + FixedStep * 0.5;
        c.game -= dropped;
        c.delta = std::max(0.0f, c.delta - float(dropped));
    }
}

bool Time::BeginStep()
{
    Clocks& c = *s_clocks;
    c.inStep = false;
    if (c.stepsThisFrame == MostStepsPerFrame || c.game < double(c.steps + 1) * FixedStep)
        return false;
    c.steps++;
    c.stepsThisFrame++;
    c.inStep = true;
    return true;
}

} // namespace engine
