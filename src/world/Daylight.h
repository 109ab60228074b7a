// The hours of a run: as the sky turns with the metres, sun, shade and air turn with it.
#pragma once

#include "core/Common.h"
#include "engine/object/Asset.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Daylight : public Component {
    COMPONENT(Daylight, Component)
public:
    // Before the dome, to which it gives the colours of shade and air.
    static constexpr int FrameOrder = 110;
    // For this last share of `roundLength` before an hour begins, the light fades over to it, as it does in the sky.
    static constexpr float LeadShare = 0.1f;

    struct Hour {
        RECORD(Hour)
        // Metres from where the round begins.
        float distance = 0;
        Vec3 sunDirection{-0.55f, -0.62f, 0.45f};
        Color sunColour;
        Color ambientColour;
        Color fogColour;
    };

    // Metres after which the hours begin anew.
    float roundLength = 18000;
    // The earliest first.
    std::vector<Hour> hours;

    // The light after this many metres of a run.
    Hour At(float distance) const;
    std::string FindFault() const override;

protected:
    void OnLateFrame() override;
    void OnDisabled() override;
};

} // namespace vantrel
