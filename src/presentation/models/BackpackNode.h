// Where the hero's figure wears what is put on his back.
#pragma once

#include "core/Common.h"

namespace vantrel {

class BackpackNode : public Component {
    COMPONENT(BackpackNode, Component)
public:
    // That of the figure which was switched on last.
    static Ref<BackpackNode> Instance() { return *s_instance; }
    // While something else hangs there, what the hero's costume has on its back is hidden.
    void SetOccupied(bool isOccupied);

protected:
    void OnEnabled() override { s_instance = this; }
    void OnDisabled() override;

private:
    static inline PerGame<Ref<BackpackNode>> s_instance;
};

} // namespace vantrel
