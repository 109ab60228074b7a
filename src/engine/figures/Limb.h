// An arm or a leg of two parts that reaches for a place by itself: feet stay on the board whatever the body does.
#pragma once

#include "engine/object/Component.h"
#include "engine/system/Maths.h"

namespace engine {

class Limb : public Component {
    COMPONENT(Limb, Component)
public:
    // After the animator has moved the body.
    static constexpr int FrameOrder = -90;

    // The upper part begins at this object; both parts hang down from their beginnings.
    Ref<Transform> upper;
    Ref<Transform> lower;
    Ref<Transform> goal;
    float upperLength = 0.5f;
    float lowerLength = 0.5f;
    // Where the knee or elbow goes, as this object sees it.
    Vec3 bend{1, 0, 0};

protected:
    void OnLateFrame() override;
};

} // namespace engine
