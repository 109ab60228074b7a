// What comes after the hero.
#pragma once

#include "core/Common.h"
#include "engine/object/Transform.h"

namespace vantrel {

class Threat : public Component {
    COMPONENT(Threat, Component)
public:
    // The one that chases the player now, or null.
    static Threat* Instance() { return *s_instance; }

    virtual bool Contains(Vec3) const { return false; }
    // How far behind the point it is.
    virtual float GetDistanceToPoint(Vec3 point) const { return point.x - GetTransform().WorldPosition().x; }

protected:
    void OnEnabled() override { s_instance = this; }

private:
    static inline PerGame<Ref<Threat>> s_instance;
};

} // namespace vantrel
