// Turns what lies along the way, shows its face longer than its edge, and lets it flash. All of them together make a
// wave that runs down the slope.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class CollectableShine : public Component {
    COMPONENT(CollectableShine, Component)
public:
    // Its front and its back look the same.
    Ref<Transform> turned;
    Ref<Transform> glint;
    // Seconds of half a turn.
    float period = 0.9f;
    // Units between two that turn alike.
    float waveLength = 30;

protected:
    void OnFrame() override;
};

} // namespace vantrel
