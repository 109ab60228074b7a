// What befalls the world that is loaded, for those who needn't know what a world is. The location raises them.
#pragma once

#include "core/WorldPoint.h"
#include "engine/object/Event.h"
#include "engine/system/Maths.h"

namespace vantrel {
using namespace engine;

struct WorldEvents {
    static inline StaticEvent<> Loaded;
    static inline StaticEvent<> Unloaded;
    // There is no world now, and none will come by itself.
    static inline StaticEvent<> LoadFailed;
    // The whole world is shifted back towards its origin: positions that are kept shift along. A WorldPoint does by
    // itself.
    static inline StaticEvent<> PreOriginChanged;
    static inline StaticEvent<Vec3> OriginChanged;
    static inline StaticEvent<> PostOriginChanged;

    // Each WorldPoint is shifted before anybody hears of it.
    static void ShiftOrigin(Vec3 offset)
    {
        WorldPoint::ShiftAll(offset.XY());
        OriginChanged.Raise(offset);
    }
};

} // namespace vantrel
