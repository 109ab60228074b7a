// The light and the air of a world, which change with the metres of a ride.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Daylight : public Component {
    COMPONENT(Daylight, Component)
public:
    struct Hour {
        RECORD(Hour)
        // Metres from where the sky has gone round.
        float distance = 0;
        // From the sun to the ground.
        Vec3 sunDirection{-0.55f, -0.62f, 0.45f};
        Color sunColour;
        Color ambientColour;
        Color fogColour;
    };

    // Each hour holds until the next one begins to lead over.
    static constexpr float TransitionLength = 1200;

    // Metres after which the first hour comes back.
    float roundLength = 18000;
    std::vector<Hour> hours;

    Hour At(float distance) const;
    std::string FindFault() const override;

protected:
    void OnEnabled() override;
    void OnFrame() override;
};

} // namespace vantrel
