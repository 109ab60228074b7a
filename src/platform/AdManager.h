// Adverts: there are none on this platform yet.
#pragma once

namespace vantrel {

struct AdManager {
    static bool IsShowingAd() { return false; }
};

} // namespace vantrel
