// What obstacles have in common.
#pragma once

#include "core/Common.h"

namespace engine {
class Collider2D;
}

namespace vantrel {

struct Obstacle {
    // Used up, or as new: the colliders, and everything right below the object.
    static void SwitchParts(Object& object, const std::vector<Ref<Collider2D>>& colliders, bool on);
};

} // namespace vantrel
