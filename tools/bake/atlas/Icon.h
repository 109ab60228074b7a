// Pictures of the interface, described by a few flat shapes. content/interface/icons/README.md shows how.
#pragma once

#include "engine/content/Fields.h"
#include "engine/picture/Image.h"
#include "engine/picture/Mesh.h"

namespace engine {

struct IconPart {
    RECORD(IconPart)

    // Pixels from the middle of the picture.
    Vec2 position;
    float rotation = 0;
    float radius = 20;
    Vec2 size{40, 40};
    float round = 0;
    float width = 8;
    // The part of a ring that is drawn, clockwise from the top, as shares of the whole.
    FloatRange arc{0, 1};
    std::vector<Vec2> points;
    int repeat = 1;
    float repeatRotation = 0;

    Color color;
    std::optional<Color> topColor;
    float outline = 0;
    Color outlineColor = Color::Hex(0x1d2b53);
    // Makes a hole.
    bool cuts = false;
};

struct Icon {
    Image image;
    Vec4 border;
};

Icon DrawIcon(const Node& recipe);

} // namespace engine
