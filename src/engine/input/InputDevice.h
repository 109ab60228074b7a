// What the player holds, for whatever tells him which button to press.
#pragma once

namespace engine {

// A sign pad has a cross, a circle and a triangle on its buttons, where others have A, B and Y.
enum class InputDevice { Touch, Keys, Pad, SignPad };

// What he used last. Touch is also the mouse.
InputDevice DeviceInHand();

} // namespace engine
