// A front of dust: a hero behind it is lost, at any height.
#pragma once

#include "engine/object/Transform.h"
#include "threats/Threat.h"

namespace engine {
class ParticleSystem;
}

namespace vantrel {

class DustStorm : public Threat {
    COMPONENT(DustStorm, Threat)
public:
    // Anybody this far behind the front is lost.
    float destroyToleranceDistance = 2;
    std::vector<DistanceModifier> distanceModifiers;
    // Dust that reaches up for a hero who flies above it. It stands where it leaves the storm, and is 1 high.
    Ref<Transform> gust;
    Ref<ParticleSystem> gustParticles;

    bool Contains(Vec3 position) const override;
    std::string FindFault() const override;

protected:
    void OnFrame() override;

private:
    void UpdateGust();
};

} // namespace vantrel
