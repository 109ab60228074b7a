// A front of dust: whoever is behind it is lost, at any height.
#pragma once

#include "engine/object/Transform.h"
#include "threats/Threat.h"

namespace vantrel {

class DustStorm : public Threat {
    COMPONENT(DustStorm, Threat)
public:
    // Who is so far behind the front is lost.
    float destroyToleranceDistance = 2;
    std::vector<DistanceModifier> distanceModifiers;

    bool Contains(Vec3 position) const override;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void OnLocationOriginChanged(Vec3 offset) { GetTransform().Move(offset); }
};

} // namespace vantrel
