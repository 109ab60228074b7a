// Names something to be loaded later, by its address or its fixed id.
#pragma once

#include "core/Common.h"

#include <string>
#include <string_view>

namespace vantrel {

struct AssetReference {
    static constexpr const char* Expected = "the address of something that exists";
    static bool FromText(std::string_view text, AssetReference& reference);

    std::string AssetGUID;
    bool IsValid() const { return !AssetGUID.empty(); }
    bool operator==(const AssetReference&) const = default;
};

} // namespace vantrel
