// The shadows that the sun throws on the ground. What stands in its way is drawn into a picture from where the sun is;
// surfaces whose shader calls ToShadows look up there what reaches them.
#pragma once

#include "engine/system/Maths.h"

namespace engine {

class Camera;

struct Shadows {
    static constexpr int Width = 1024;
    static constexpr int Height = 512;

    // From the world to that picture, which holds all that can throw shadows where the camera sees them. Nothing when
    // it sees no such surface.
    static std::optional<Mat4> FindView(const Camera& camera);
};

} // namespace engine
