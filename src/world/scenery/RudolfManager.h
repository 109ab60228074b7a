// Among the reindeer of a ride one at a time is something special. He keeps it when his model is exchanged.
#pragma once

#include "core/Singleton.h"
#include "engine/system/Range.h"

namespace vantrel {

class ModelMakeup;

class RudolfManager : public Singleton<RudolfManager> {
    COMPONENT(RudolfManager, Singleton<RudolfManager>)
public:
    std::string reindeerCategory = "reindeer";
    std::string rudolfVariant = "rudolf";
    // Whoever has so many followers meets him at once; others wait for some seconds.
    int minFollowerCountForRudolf = 2;
    FloatRange randomRudolfDelay{20, 40};

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    // Of one frame.
    struct Sighting {
        bool isLookingForRudolf = false;
        // The first that came.
        Ref<ModelMakeup> nextPotentialRudolf;
        // Less those that went.
        int reindeersCreated = 0;
    };

    void DrawDelay() { m_timeUntilNextRandomRudolf = randomRudolfDelay.GetRandomValue(); }
    void OnModelEnabled(ModelMakeup& model);
    void OnModelDisabled(ModelMakeup& model);
    bool IsDue() const;

    Ref<ModelMakeup> m_rudolf;
    float m_timeUntilNextRandomRudolf = 0;
    Sighting m_sighting;
};

} // namespace vantrel
