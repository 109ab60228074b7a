#pragma once

namespace vantrel {

// What only developers should see asks here.
struct DebugManager {
    static constexpr bool DebugEnabled = false;
};

} // namespace vantrel
