// A box in all three dimensions, for the few places that ask who is inside. It touches nothing.
#pragma once

#include "engine/object/Component.h"
#include "engine/system/Maths.h"

namespace engine {

class BoxVolume : public Component {
    COMPONENT(BoxVolume, Component)
public:
    // Both as the object lies, turned and stretched with it.
    Vec3 center;
    Vec3 size{1, 1, 1};

    bool Contains(Vec3 worldPoint) const;
};

} // namespace engine
