#include "engine/input/Input.h"
#include "engine/input/Controls.h"
#include "engine/input/InputDevice.h"
#include "engine/picture/Screen.h"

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
    // A finger jumps anew, though the pad's button is still held.
    Input::BeginTouch(1, {10, 10});
    RunFrames(1);
    EXPECT_EQ(states(Jump) + states(Submit), "down held held ");
    Input::EndTouch(1);
    Input::MovePadAxis(1, -1);
    RunFrames(1);
    EXPECT_EQ(Controls::Axis(9), 1);
    // The stick goes one way at a time.
    constexpr int left = 3, up = 5;
    Input::MovePadAxis(0, -0.7f);
    RunFrames(1);
    EXPECT_EQ(states(up) + states(left), "held ");
    Input::MovePadAxis(1, -0.3f);
    RunFrames(1);
    EXPECT_EQ(states(up) + states(left), "updown held ");
}

TEST_F(InputTest, HeldActionsRepeatAndTheSchemeFollowsTheHands)
{
    auto repeatsIn = [](int frames) {
        int repeats = 0;
        for (int i = 0; i < frames; i++) {
            RunFrames(1);
            repeats += Controls::IsRepeating(3);
        }
        return repeats;
    };
    Input::PressKey(Key::Left, true);
    EXPECT_EQ(repeatsIn(36), 1) << "slow hands press once";
    EXPECT_NEAR(repeatsIn(36), 4, 1);
    EXPECT_EQ(Controls::Axis(8), -1);
    EXPECT_EQ(Controls::Scheme(), ControlScheme::Controller);
    Input::MovePointer({200, 200});
    RunFrames(1);
    EXPECT_EQ(Controls::Scheme(), ControlScheme::Touch);
    // A mouse takes over however slowly it is moved.
    Input::PressKey(Key::Left, false);
    Input::PressKey(Key::Right, true);
    RunFrames(1);
    EXPECT_EQ(Controls::Scheme(), ControlScheme::Controller);
    for (int i = 0; i < 5; i++)
        Input::MovePointer({200.0f + float(i), 200});
    RunFrames(1);
    EXPECT_EQ(Controls::Scheme(), ControlScheme::Touch);

    // Hints name buttons of whatever the player has used last.
    EXPECT_EQ(DeviceInHand(), InputDevice::Touch);
    Input::PressKey(Key::Space, true);
    RunFrames(1);
    EXPECT_EQ(DeviceInHand(), InputDevice::Keys);
    Input::PressPadButton(0, true);
    RunFrames(1);
    EXPECT_EQ(DeviceInHand(), InputDevice::Pad);

    // A window that becomes full screen moves below the pointer.
    Input::NoteWindowChange();
    Input::MovePointer({400, 200});
    RunFrames(60);
    EXPECT_EQ(DeviceInHand(), InputDevice::Pad);
    Input::MovePointer({410, 200});
    RunFrames(1);
    EXPECT_EQ(DeviceInHand(), InputDevice::Touch);
}

TEST_F(InputTest, AHidingPointerIsSeenWhileItMoves)
{
    RunFrames(120);
    Input::SetPointerHiding(true);
    RunFrames(1);
    EXPECT_FALSE(Input::IsPointerShown());
    Input::MovePointer({50, 50});
    RunFrames(1);
    EXPECT_TRUE(Input::IsPointerShown());
    RunFrames(120);
    EXPECT_FALSE(Input::IsPointerShown());
    Input::SetPointerHiding(false);
    RunFrames(1);
    EXPECT_TRUE(Input::IsPointerShown());
}

TEST_F(InputTest, FullScreenIsSwitchedByItsKeysAndRemembered)
{
    Input::PressKey(Key::F11, true);
    Input::PressKey(Key::F11, true, true);
    Input::PressKey(Key::F11, false);
    EXPECT_TRUE(Screen::IsFullScreen());
    Game::End();
    Game::Begin();
    EXPECT_TRUE(Screen::IsFullScreen());
    // The Enter of Alt+Enter presses nothing.
    Input::PressKey(Key::LeftAlt, true);
    Input::PressKey(Key::Return, true);
    RunFrames(1);
    EXPECT_FALSE(Screen::IsFullScreen());
    EXPECT_FALSE(Controls::IsHeld(Submit));
    Input::PressKey(Key::Return, false);
    Input::PressKey(Key::LeftAlt, false);
    Input::PressKey(Key::Return, true);
    RunFrames(1);
    EXPECT_FALSE(Screen::IsFullScreen());
    EXPECT_TRUE(Controls::WentDown(Submit));
}
