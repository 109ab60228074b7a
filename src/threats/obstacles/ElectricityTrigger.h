// Lightning jumps from here to everybody who comes near, and holds on until he is far enough away.
#pragma once

#include "core/PoolList.h"
#include "engine/system/Range.h"

namespace vantrel {

class Actor;
class FXElectricityArc;
class Player;

class ElectricityTrigger : public Component {
    COMPONENT(ElectricityTrigger, Component)
public:
    Needed<Transform> parentNode;
    Needed<FXElectricityArc> arcPrefab;
    // How far from the trigger arcs begin.
    float arcRootDistanceOffset = 1;
    // Made ready; there can be more.
    int maxArcCount = 4;
    // Nearer than the first: gets an arc. Farther than the second: it fades.
    FloatRange distance{16, 18};

    static inline StaticEvent<ElectricityTrigger&> Disabled;

protected:
    void OnCreated() override;
    void OnFixedStep() override;
    void OnDisabled() override;

private:
    void UpdateArc(Actor& actor);

    std::optional<PoolList<FXElectricityArc>> m_arcs;
};

// Shows something while lightning holds the hero, from whichever trigger, and for a moment after.
class ElectricityListener : public Component {
    COMPONENT(ElectricityListener, Component)
public:
    Needed<Object> effects;
    float disableDelay = 2;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnPlayerZapBegin(Player&, ElectricityTrigger*);
    void OnPlayerZapEnd(Player&, ElectricityTrigger*);
    void Disable();
};

} // namespace vantrel
