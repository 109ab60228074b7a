// Makes one reindeer of a ride at a time something special. It stays so when its model is exchanged.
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
    // A hero with this many followers meets him at once. Others have to wait for a while.
    int minFollowerCountForRudolf = 2;
    FloatRange randomRudolfDelay{20, 40};

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    // Which reindeer have come and gone in one frame. One whose model is exchanged does both.
    struct Sighting {
        bool isLookingForRudolf = false;
        // The first that has come.
        Ref<ModelMakeup> nextPotentialRudolf;
        // Those that have come, less those that have gone.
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
