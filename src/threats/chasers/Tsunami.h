// A wave that comes in along the sea. It is drawn higher where land is in its way.
#pragma once

#include "engine/object/Transform.h"
#include "threats/Threat.h"

namespace vantrel {

class Tsunami : public Threat {
    COMPONENT(Tsunami, Threat)
public:
    struct DistanceModifier : Threat::DistanceModifier {
        RECORD(DistanceModifier)
        float heightIncrease = 1;
    };

    static Ref<Tsunami> Instance() { return *s_instance; }

    float caveHelperSpeedRatio = 0.75f;
    // Anybody this far behind the front is lost.
    float destroyToleranceDistance = 2;
    // Above the sea, as the run begins.
    float initialHeight = 10;
    float minHeightAboveTerrain = 5;
    float maxHeightAboveOcean = 20;
    // How fast it rises over land, and sinks again.
    float heightOffsetIncreaseFilter = 1;
    float heightOffsetDecreaseFilter = 1;
    std::vector<DistanceModifier> distanceModifiers;
    // What is seen of it, from its own place up to the top of the wave. At a scale of 1 it is 10 high.
    Ref<Transform> wave;

    float CurrentHeight() const { return Grown(initialHeight, distanceModifiers, &DistanceModifier::heightIncrease); }
    // How much higher it is drawn over land. Nobody is lost up there.
    float CurrentHeightOffset() const { return m_currentHeightOffset; }
    bool Contains(Vec3 position) const override;
    std::string FindFault() const override;

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    // In the world as it has been shifted.
    static float SeaLevel();
    void UpdateHeightOffset();
    void UpdateMovement();

    static inline PerGame<Ref<Tsunami>> s_instance;
    float m_currentHeightOffset = 0;
};

} // namespace vantrel
