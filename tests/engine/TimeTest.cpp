#include "Probe.h"
#include "tests/TestGame.h"

#include "engine/system/Random.h"

class TimeTest : public TestGame {};

TEST_F(TimeTest, StepsAreExactAndFewInAFrame)
{
    EXPECT_GT(Time::Now(), 0);
    Probe& probe = Object::Create("probe").AddComponent<Probe>();
    std::vector<double> stamps;
    probe.onHook = [&](std::string_view hook) {
        if (hook == "step") {
            stamps.push_back(Time::Now());
            EXPECT_EQ(Time::Delta(), Time::FixedStep);
        }
    };
    RunFrames(600);
    EXPECT_NEAR(double(stamps.size()), 300, 1);
    for (size_t i = 1; i < stamps.size(); i++)
        EXPECT_LE(stamps[i] - stamps[i - 1], double(Time::FixedStep));

    // A long pause costs four steps at most, and they don't come later either.
    stamps.clear();
    RunFrames(1, 10);
    EXPECT_EQ(stamps.size(), 4u);
    RunFrames(1);
    EXPECT_LE(stamps.size(), 5u);

    stamps.clear();
    Time::SetScale(0.1f);
    RunFrames(200);
    EXPECT_NEAR(double(stamps.size()), 10, 1);
}

TEST_F(TimeTest, ChanceCanBeRepeatedAndHasSoundBounds)
{
    Random::State state = Random::GetState();
    int first = Random::Range(0, 1000000);
    Random::SetState(state);
    EXPECT_EQ(Random::Range(0, 1000000), first);
    Random::SetState({{0, 0, 0, 0}});
    first = Random::Range(0, 1000000);
    EXPECT_NE(Random::Range(0, 1000000), first);

    struct {
        int min, max, lowest, highest;
    } cases[] = {{0, 3, 0, 2}, {5, 5, 5, 5}, {3, 0, 1, 3}, {-2, 0, -2, -1}};
    for (auto& c : cases) {
        int lowest = 100, highest = -100;
        for (int i = 0; i < 200; i++) {
            int value = Random::Range(c.min, c.max);
            lowest = std::min(lowest, value);
            highest = std::max(highest, value);
        }
        EXPECT_EQ(lowest, c.lowest);
        EXPECT_EQ(highest, c.highest);
    }
}

// The same seed is the same ride only if no moment of it depends on how busy the computer is.
TEST_F(TimeTest, EveryGameBeginsAtTheSameMoment)
{
    double first = Time::RealSinceStart();
    Game::End();
    Game::Begin();
    EXPECT_EQ(Time::RealSinceStart(), first);
}
