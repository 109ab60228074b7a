// Names of players, who may write what they like, as they are shown.
#pragma once

#include <string>

namespace vantrel {

struct PlayerName {
    // Letters.
    static constexpr int MaxLength = 20;

    // One line, and no more of it than there is room for.
    static std::string Shown(const std::string& name);
};

} // namespace vantrel
