// Photos that the game takes by itself at the right moment.
#pragma once

#include "core/Common.h"

namespace vantrel {

struct TrickShotManager {
    // The next trick will be taken.
    static inline StaticEvent<> Offered;
    // With the photo's id, and whether the game chose the moment.
    static inline StaticEvent<int, bool> PhotoTaken;
    // After a trick.
    static inline StaticEvent<> TrickShotTaken;

    // The player's own choice, kept on this device.
    static bool DisableAutomaticPhotos();
    static void SetDisableAutomaticPhotos(bool disable);
};

} // namespace vantrel
