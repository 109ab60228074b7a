// A front of dust: whoever is behind it is lost, at any height.
#pragma once

#include "threats/Threat.h"

namespace vantrel {

class DustStorm : public Threat {
    COMPONENT(DustStorm, Threat)
public:
    // Whoever is so far behind the front is lost.
    float destroyToleranceDistance = 2;
    std::vector<DistanceModifier> distanceModifiers;

    bool Contains(Vec3 position) const override;
    std::string FindFault() const override;

protected:
    void OnFrame() override;
};

} // namespace vantrel
