// What the baking programs have in common: every recipe with an ending is turned into files of the same address.
//     bake_NAME CLONE OUTPUT
// What was made before from the same texts isn't made again: it is kept beside OUTPUT, by the hash of all that went in.
#pragma once

#include "engine/content/Node.h"

#include <functional>

namespace engine {

struct Bakery {
    // What the recipes' files end with, like ".shape".
    const char* ending;
    // The same for other files that any recipe may use, or null.
    const char* sharedEnding = nullptr;
    // Turns a recipe into files whose paths begin with `base`. Several run at a time.
    std::function<void(const Node& recipe, const std::string& base)> bake;

    // Returns the exit status.
    int Run(int argumentCount, char** arguments) const;
};

void WriteBaked(const std::string& path, std::string_view bytes);

} // namespace engine
