// Where the hero's figure wears what is put on his back.
#pragma once

#include "core/Common.h"

namespace vantrel {

class BackpackNode : public Component {
    COMPONENT(BackpackNode, Component)
public:
    // The one that was enabled last.
    static Ref<BackpackNode> Instance() { return *s_instance; }
    // What his costume has there goes as long as something else hangs there.
    void SetOccupied(bool isOccupied);

protected:
    void OnEnabled() override { s_instance = this; }
    void OnDisabled() override;

private:
    static inline PerGame<Ref<BackpackNode>> s_instance;
};

} // namespace vantrel
