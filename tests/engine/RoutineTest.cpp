/*
 * Routines append letters to a shared log as they pass each step, and the tests compare that trail
 * after running a known number of frames. The fixture's probe owns the routines, so what happens
 * to its object decides whether they go on.
 */
#include "Probe.h"
#include "tests/TestGame.h"

static std::string s_log;

static Routine Inner(int frames)
{
    s_log += "(";
    co_await WaitForFrames(frames);
    s_log += ")";
}

static Routine Outer(Object* ending)
{
    s_log += "a";
    co_await NextFrame();
    s_log += "b";
    // Waiting for 0 frames goes straight on, so b and c appear in the same frame.
    co_await WaitForFrames(0);
    s_log += "c";
    co_await WaitForFrames(3);
    s_log += "d";
    co_await Inner(2);
    s_log += "e";
    co_await EndOfFrame();
    s_log += "f";
    // Destroys the routine's own owner while it runs. The routine still reaches its next wait, so
    // g is written, but it is not resumed after that.
    DestroyNow(ending);
    s_log += "g";
    co_await NextFrame();
    s_log += "never";
}

class RoutineTest : public TestGame {
protected:
    // The log is static and outlives a test, so each one has to start by emptying it.
    RoutineTest() { s_log.clear(); }
    Probe& probe = Object::Create("owner").AddComponent<Probe>();
};

TEST_F(RoutineTest, RunsFromWaitToWait)
{
    RoutineHandle handle = probe.StartRoutine(Outer(&probe.GetObject()));
    std::vector<std::string> frames{s_log};
    for (int i = 0; i < 8; i++) {
        RunFrames(1);
        frames.push_back(s_log);
    }
    // The first entry is taken before any frame: StartRoutine runs up to the first wait. Three
    // frames after c comes d, two after "(" comes ")", and the end of that same frame adds f and
    // g.
    EXPECT_EQ(frames, (std::vector<std::string>{"a", "abc", "abc", "abc", "abcd(", "abcd(", "abcd()efg", "abcd()efg",
                                                "abcd()efg"}));
    EXPECT_FALSE(handle.IsRunning());
}

static Routine Waiting(float seconds, bool real)
{
    if (real)
        co_await WaitForRealtimeSeconds(seconds);
    else
        co_await WaitForSeconds(seconds);
    s_log += real ? "r" : "g";
}

TEST_F(RoutineTest, WaitsInGameAndRealTimeAndEndsWithItsObject)
{
    Time::SetScale(0);
    probe.StartRoutine(Waiting(0.05f, true));
    probe.StartRoutine(Waiting(0.05f, false));
    // Unlike 0 frames, 0 seconds does wait, so nothing is logged yet; but it ends even while game
    // time stands still.
    probe.StartRoutine(Waiting(0, false));
    EXPECT_EQ(s_log, "");
    RunFrames(5);
    EXPECT_EQ(s_log, "gr");
    Time::SetScale(1);
    RunFrames(5);
    EXPECT_EQ(s_log, "grg");

    RoutineHandle handle = probe.StartRoutine(Waiting(0.01f, false));
    // Switching the object off ends the routine for good; switching it on again does not bring it
    // back.
    probe.GetObject().SetActive(false);
    probe.GetObject().SetActive(true);
    EXPECT_FALSE(handle.IsRunning());
    handle = probe.StartRoutine(Waiting(0.01f, false));
    probe.StopRoutine(handle);
    RunFrames(5);
    EXPECT_EQ(s_log, "grg");
}

static Routine Throwing(bool inside)
{
    co_await NextFrame();
    if (inside)
        throw std::runtime_error("broken inside");
    try {
        // The inner exception comes out of co_await one frame later. The one thrown below has no
        // routine waiting for it and lands in the error log.
        co_await Throwing(true);
    } catch (const std::runtime_error&) {
        s_log += "caught";
    }
    throw std::runtime_error("broken outside");
}

TEST_F(RoutineTest, ExceptionsReachTheCallerOrTheLog)
{
    probe.StartRoutine(Throwing(false));
    RunFrames(3);
    EXPECT_EQ(s_log, "caught");
    EXPECT_NE(TakeErrors().find("broken outside"), std::string::npos);
}
