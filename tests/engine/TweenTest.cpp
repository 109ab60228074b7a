#include "engine/tween/Tween.h"
#include "engine/system/EnumNames.h"

#include "tests/TestGame.h"
#include "tests/engine/Probe.h"

class TweenTest : public TestGame {
protected:
    Object& object = Object::Create("object");
    Transform& place = object.GetTransform();
};

TEST_F(TweenTest, EveryCurveBeginsAndEndsInPlace)
{
    for (int i = 0; i <= int(Ease::BounceInOut); i++) {
        Ease ease = Ease(i);
        EXPECT_NEAR(EaseRatio(ease, 0), 0, 1e-4) << i;
        EXPECT_NEAR(EaseRatio(ease, 1), ease == Ease::Punch ? 0 : 1, 1e-4) << i;
        // No curve jumps, and in-out curves have their middle in the middle.
        for (float t = 0; t < 1; t += 0.001f)
            EXPECT_LT(std::fabs(EaseRatio(ease, t + 0.001f) - EaseRatio(ease, t)), 0.06f) << i << " at " << t;
        if (EnumName(ease).ends_with("InOut")) {
            EXPECT_NEAR(EaseRatio(ease, 0.5f), 0.5f, 1e-4) << i;
        }
    }
    EXPECT_FLOAT_EQ(EaseRatio(Ease::QuadIn, 0.5f), 0.25f);
    EXPECT_FLOAT_EQ(EaseRatio(Ease::CubicOut, 0.5f), 0.875f);
    EXPECT_GT(EaseRatio(Ease::BackOut, 0.6f), 1);
    EXPECT_EQ(EaseRatio(Ease::SineIn, 3, 0), 1);
    EXPECT_EQ(int(Ease::QuartIn), 10);
    EXPECT_EQ(int(Ease::BackOut), 27);
}

TEST_F(TweenTest, MovesWhileTheGameIsPausedAndTellsWhenItIsDone)
{
    Time::SetScale(0);
    int done = 0;
    Tween tween = Tween::Position(place, {6, 0, 0}, 0.1f).SetDelay(0.1f).OnDone([&done] { done++; });
    Tween inGameTime = Tween::Scale(place, Vec3::One * 3, 0.1f).UseGameTime();
    RunFrames(5);
    EXPECT_EQ(place.Position().x, 0);
    RunFrames(5);
    EXPECT_NEAR(place.Position().x, 3, 1.1f);
    RunFrames(4);
    EXPECT_EQ(place.Position().x, 6);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(tween.IsRunning());
    EXPECT_EQ(place.Scale(), Vec3::One);
    EXPECT_TRUE(inGameTime.IsRunning());

    tween.Restart(false);
    EXPECT_EQ(place.Position().x, 0);
    tween.Complete();
    EXPECT_EQ(place.Position().x, 6);
    EXPECT_EQ(done, 2);

    // A tween that is killed, or whose target is gone, never says that it is done.
    tween.Restart(false);
    Tween::KillAll(place);
    Tween::Position(place, {}, 0).OnDone([&done] { done++; });
    DestroyNow(&object);
    RunFrames(20);
    EXPECT_EQ(done, 2);
}

TEST_F(TweenTest, ChainsAndLoopsKeepTime)
{
    std::string log;
    auto note = [&log](char c) { return [&log, c] { log += c; }; };
    Tween chain = Tween::Chain(place, {Tween::Position(place, {1, 0, 0}, 0.1f).OnDone(note('a')), Tween::Pause(0.1f),
                                       Tween::MoveBy(place, {1, 0, 0}, 0.1f).OnDone(note('b'))})
                      .SetLoops(2)
                      .OnLoop(note('|'))
                      .OnDone(note('.'));
    RunFrames(10);
    EXPECT_EQ(log, "a");
    EXPECT_NEAR(place.Position().x, 1, 1e-5);
    RunFrames(30);
    EXPECT_EQ(log, "ab|ab.");
    EXPECT_NEAR(place.Position().x, 2, 1e-4);

    Tween endless = Tween::Position(place, {4, 0, 0}, 0.1f).SetLoops(Tween::Endless, Loop::BackAndForth);
    float lowest = 100, highest = -100;
    for (int i = 0; i < 100; i++) {
        RunFrames(1);
        lowest = std::min(lowest, place.Position().x);
        highest = std::max(highest, place.Position().x);
    }
    EXPECT_TRUE(endless.IsRunning());
    EXPECT_NEAR(lowest, 2, 0.4f);
    EXPECT_NEAR(highest, 4, 0.4f);
}
