// Starts programs of the desktop.
#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

namespace platform {

struct Programs {
    // Each argument as it stands: no shell ever sees them. 0 when there is no such program. What it says goes to the
    // given file, or where the game's own words go.
    static pid_t Start(std::vector<std::string> arguments, int output = -1);
    static bool IsRunning(pid_t program);
    // Whether it would be found.
    static bool IsInstalled(const std::string& name);
};

} // namespace platform
