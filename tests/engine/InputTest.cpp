#include "engine/input/Input.h"
#include "engine/input/Controls.h"

#include "tests/TestGame.h"

using namespace engine;

constexpr int Jump = 10;
constexpr int Submit = 0;

class InputTest : public TestGame {};

TEST_F(InputTest, ActionsComeFromKeysPadsAndEmptySpace)
{
    auto states = [](int action) {
        return std::string(Controls::WentDown(action) ? "down " : "") + (Controls::IsHeld(action) ? "held " : "") +
               (Controls::WentUp(action) ? "up" : "");
    };
    // A press and its release within one frame still count.
    Input::PressKey(Key::Space, true);
    Input::PressKey(Key::Space, false);
    RunFrames(1);
    EXPECT_EQ(states(Jump), "down held ");
    RunFrames(1);
    EXPECT_EQ(states(Jump), "up");

    Input::BeginTouch(3, {10, 10});
    RunFrames(2);
    EXPECT_EQ(states(Jump), "held ");
    Input::EndTouch(3);
    RunFrames(1);
    EXPECT_EQ(states(Jump), "up");
    EXPECT_TRUE(Input::Touches().empty());

    Input::BeginTouch(Touch::Mouse, {10, 10});
    Input::Take(Touch::Mouse);
    RunFrames(1);
    EXPECT_EQ(states(Jump), "");

    Input::PressPadButton(0, true);
    RunFrames(1);
    EXPECT_EQ(states(Jump) + states(Submit), "down held down held ");
    Input::MovePadAxis(1, -1);
    RunFrames(1);
    EXPECT_EQ(Controls::Axis(9), 1);
}

TEST_F(InputTest, HeldActionsRepeatAndTheSchemeFollowsTheHands)
{
    int repeats = 0;
    Input::PressKey(Key::Left, true);
    for (int i = 0; i < 60; i++) {
        RunFrames(1);
        repeats += Controls::IsRepeating(3);
    }
    EXPECT_NEAR(repeats, 5, 1);
    EXPECT_EQ(Controls::Axis(8), -1);
    EXPECT_EQ(Controls::Scheme(), ControlScheme::Controller);
    Input::MovePointer({200, 200});
    RunFrames(1);
    EXPECT_EQ(Controls::Scheme(), ControlScheme::Touch);
}
