// Signs along the slope that tell how far it is from the start, and one where the player has never been beyond.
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
        // Up to here in the run; the last one goes on.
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
    // It shows whole steps.
    int step = 500;
    // The one for the player's best distance.
    bool best = false;

    void SetDistance(int distance);

protected:
    void OnEnabled() override;
};

} // namespace vantrel
