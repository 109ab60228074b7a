// The rumble of a rolling snowball: louder as it grows.
#pragma once

#include "presentation/SoundEffect.h"

namespace vantrel {

class SnowballRumbleSounds : public Component {
    COMPONENT(SnowballRumbleSounds, Component)
public:
    bool IsOnGround = false;
    float GrowPercentage = 0;

protected:
    void OnFrame() override;
};

} // namespace vantrel
