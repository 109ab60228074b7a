// Signs along the slope that tell how far it is from the start, and one at the player's best distance.
#pragma once

#include "core/Singleton.h"
#include "engine/object/Asset.h"

namespace engine {
class WorldText;
}

namespace vantrel {

class SpawnParams;

class DistanceMarkerSpawner : public Singleton<DistanceMarkerSpawner> {
    COMPONENT(DistanceMarkerSpawner, Singleton<DistanceMarkerSpawner>)
public:
    struct Bracket {
        RECORD(Bracket)
        // Up to this distance of the run; the last bracket goes on.
        int maxDistance = 0;
        int interval = 1000;
    };
    std::vector<Bracket> brackets;

    std::string FindFault() const override { return brackets.empty() ? "brackets: it needs at least one" : ""; }

protected:
    void OnCreated() override;
    void OnFixedStep() override;

private:
    void OnLocationLoaded();

    Ref<SpawnParams> m_spawnParams;
    // In the run, so that shifts of the world don't matter.
    int m_lastDistance = 0;
    int m_nextDistance = 0;
    size_t m_bracketIndex = 0;
};

class DistanceSign : public Component {
    COMPONENT(DistanceSign, Component)
public:
    Needed<WorldText> label;
    // The distance is rounded down to a multiple of this.
    int step = 500;
    // Shows the player's best distance instead.
    bool best = false;

    void SetDistance(int distance);

protected:
    void OnEnabled() override;
};

} // namespace vantrel
