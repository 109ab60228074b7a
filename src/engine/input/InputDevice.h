// What the player holds, for whatever tells him which button to press.
#pragma once

namespace engine {

enum class InputDevice { Touch, Keys, Pad };

// What he used last. Touch is also the mouse.
InputDevice DeviceInHand();

} // namespace engine
