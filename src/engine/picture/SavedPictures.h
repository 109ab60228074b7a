// Pictures of what is seen, saved as the options ask for them. For the window itself.
#pragma once

namespace engine {

struct SavedPictures {
    static void Begin();
    static bool AreWanted();
    // In the frame that is drawn now.
    static bool IsDue();
    static void SaveDue(unsigned framebuffer, int width, int height);
};

} // namespace engine
