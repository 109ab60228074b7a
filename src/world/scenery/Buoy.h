// What floats at its place on the sea: it rises, sinks and leans with the waves. Chance may also put it on land: then
// it isn't shown.
#pragma once

#include "core/Common.h"
#include "core/WorldPoint.h"

namespace vantrel {

class Buoy : public Component {
    COMPONENT(Buoy, Component)
public:
    float maxHeightOffset = 10;
    float maxAngleOffset = 30;
    // How fast it follows, a second.
    float heightFilter = 30;
    float angleFilter = 30;
    // Above the water, and by chance up to this much higher.
    float centerOffset = 0;
    float centerRandomOffset = 0;
    // Along the way. All of it needs water.
    float length = 0;

protected:
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    bool IsOnLand() const;

    WorldPoint m_initialPosition;
    Quat m_initialRotation;
    float m_heightOffset = 0;
    float m_angleOffset = 0;
    float m_centerOffset = 0;
};

} // namespace vantrel
