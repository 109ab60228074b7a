// Photos that the game takes by itself at the right moment.
#pragma once

namespace vantrel {

struct TrickShotManager {
    // The player's own choice, kept on this device.
    static bool DisableAutomaticPhotos();
    static void SetDisableAutomaticPhotos(bool disable);
};

} // namespace vantrel
