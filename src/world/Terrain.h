// The ground of the loaded world, from left to right.
#pragma once

#include "core/Singleton.h"

namespace vantrel {

class Terrain : public Singleton<Terrain> {
    COMPONENT(Terrain, Singleton<Terrain>)
public:
    // On the straight line through its two ends.
    float GetSmoothedHeight(float posX) const;
    bool IsPositionInBounds(float posX) const;

    Ref<Transform> start;
    Ref<Transform> end;
};

} // namespace vantrel
