// Small pictures on a few large ones, by their names. Baked from content/interface/icons.
#pragma once

#include "engine/object/Asset.h"
#include "engine/picture/Texture.h"
#include "engine/system/Maths.h"

namespace engine {

struct SpriteArea {
    RECORD(SpriteArea)
    std::string name;
    // The page that it lies on.
    Ref<Texture> texture;
    // Pixels from the lower left.
    Rect area;
    // What keeps its size when the rest is stretched: left, bottom, right, top.
    Vec4 border;
};

class Atlas : public Asset {
    ASSET(Atlas, Asset)
public:
    std::vector<SpriteArea> sprites;

    const SpriteArea* Find(std::string_view name) const;
    // The one that all of the interface uses.
    static Atlas* Main();
};

} // namespace engine
