// A front of dust: whoever is behind it is lost, at any height.
#pragma once

#include "engine/object/Transform.h"
#include "threats/RunStages.h"
#include "threats/Threat.h"
#include "threats/chasers/Pursuit.h"

namespace vantrel {

class DustStorm : public Threat {
    COMPONENT(DustStorm, Threat)
public:
    // What a part of the run adds, little by little.
    struct DistanceModifier {
        RECORD(DistanceModifier)
        // Metres.
        float distance = 5000;
        float farSpeedIncrease = 5;
        float closeSpeedIncrease = 5;
    };

    // With the player at the front, and so far ahead.
    float closeSpeed = 20;
    float farSpeed = 40;
    float farDistance = 100;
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

    float m_currentSpeed = 0;
    RunStages<DistanceModifier> m_stages;
    Pursuit m_pursuit;
};

} // namespace vantrel
