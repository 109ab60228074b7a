// Turns with the metres of the run.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class MissionDistanceRotator : public Component {
    COMPONENT(MissionDistanceRotator, Component)
public:
    Vec3 eulerAngleVelocityPerMetre{0, 1, 0};
    // How fast it catches up, a second.
    float filter = 10;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    void Reset();

    Vec3 m_lastEulerAngles;
};

} // namespace vantrel
