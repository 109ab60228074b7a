// Ghosts that follow the hero.
#pragma once

#include "core/Common.h"

namespace vantrel {

class GhostBehaviour : public Component {
    COMPONENT(GhostBehaviour, Component)
public:
    // Those that are there.
    static const std::vector<GhostBehaviour*>& Instances() { return *s_instances; }
    static inline StaticEvent<GhostBehaviour&> GhostSpawned;
    // It has caught up with him. Nobody haunts him yet.
    static inline StaticEvent<GhostBehaviour&> GhostHaunt;

protected:
    void OnEnabled() override
    {
        s_instances->push_back(this);
        GhostSpawned.Raise(*this);
    }
    void OnDisabled() override { std::erase(*s_instances, this); }

private:
    static inline PerGame<std::vector<GhostBehaviour*>> s_instances;
};

} // namespace vantrel
