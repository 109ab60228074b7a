// How fast those threats are that simply follow: faster the further ahead the hero is, and when there is nobody left to
// follow, faster and faster.
#pragma once

#include "engine/system/Time.h"

namespace vantrel {

class Pursuit {
public:
    float Speed(float closeSpeed, float farSpeed, float farDistance, float lead)
    {
        m_secondsAlone = 0;
        return engine::Lerp(closeSpeed, farSpeed, lead / farDistance);
    }
    float SpeedAlone(float closeSpeed, float farSpeed)
    {
        m_secondsAlone += engine::Time::Delta();
        return engine::Lerp(closeSpeed, farSpeed, m_secondsAlone / 5);
    }

private:
    float m_secondsAlone = 0;
};

} // namespace vantrel
