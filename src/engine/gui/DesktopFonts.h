// The fonts that this computer has besides those that content names.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace engine {

struct FontFile {
    std::string path;
    // Some files hold several.
    int index;
};
// One that has this letter, if there is any.
std::optional<FontFile> FindDesktopFont(uint32_t letter);

} // namespace engine
