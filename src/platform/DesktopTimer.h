// A timer of the player's own desktop session. It shows notices while the game isn't running, and starts the game when
// one is pressed. All of it lies in two files of his, which are gone as soon as nothing waits any more.
#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

namespace platform {

struct DesktopTimer {
    static bool IsAvailable();
    // From now on at these times, in seconds since 1970, and at no others. False while the last change is still under
    // way: then it has to be said again.
    static bool Set(const std::vector<double>& dates);
    // The program that shows it, or 0 when the desktop has none. `answers` is a file that is written to when the notice
    // is pressed.
    static pid_t ShowNotice(const std::string& title, const std::string& text, int answers = -1);
    // What the timer starts, with a folder of the game's data. Comes back when no notice is seen any more.
    static int ShowNotices(const std::string& dataFolder);
};

} // namespace platform
