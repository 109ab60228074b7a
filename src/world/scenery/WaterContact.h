// Tells the bodies of the world when they touch the sea or a river, and how deep they are in it.
#pragma once

#include "core/Common.h"

namespace vantrel {

class Actor;

class WaterContact : public Component {
    COMPONENT(WaterContact, Component)
public:
    // Before the bodies move by it.
    static constexpr int FrameOrder = -20;

    // A floating body may rise this far above the water before it has left it.
    float skin = 0.4f;

protected:
    void OnCreated() override;
    void OnFixedStep() override;

private:
    void Touch(Actor& actor);

    std::vector<Ref<Actor>> m_actors;
};

} // namespace vantrel
