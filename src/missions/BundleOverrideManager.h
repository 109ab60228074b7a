// Loads further bundles while the flag of a season or an offer is on, and lets them win over those of the world.
#pragma once

#include "core/BundleManager.h"

namespace vantrel {

class BundleOverrideManager : public Singleton<BundleOverrideManager> {
    COMPONENT(BundleOverrideManager, Singleton<BundleOverrideManager>)
public:
    struct BundleSet {
        RECORD(BundleSet)
        std::string onlineFlag;
        BundleList bundles;
    };
    std::vector<BundleSet> bundleSets;

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void ApplyFlags();
    void OnLocationLoaded();

    BundleList m_bundles;
};

} // namespace vantrel
