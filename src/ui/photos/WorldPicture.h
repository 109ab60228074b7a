// The world as its cameras see it, drawn into a picture beside what the window shows.
#pragma once

#include "engine/picture/Image.h"
#include "presentation/camera/CameraTarget.h"

#include <memory>

namespace vantrel {

struct WorldPicture {
    int width = 0;
    int height = 0;
    int samples = 1;
    // Where to look from, if not from where the main camera stands.
    std::optional<CameraTarget> target;
    // A plain one where nothing can be drawn, as without a window.
    Image image;
    bool isDrawn = false;

    // Drawn at the end of this frame, before the window's own picture.
    static void DrawLater(std::shared_ptr<WorldPicture> picture);
};

} // namespace vantrel
