#include "missions/BundleOverrideManager.h"

#include "core/DataUtils.h"
#include "core/WorldEvents.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"

namespace vantrel {

FIELDS(BundleOverrideManager::BundleSet, onlineFlag, bundles)
FIELDS(BundleOverrideManager, bundleSets)

void BundleOverrideManager::OnStarted()
{
    ListenForLife(ItemManager::FlagsChanged, &BundleOverrideManager::ApplyFlags);
    ListenForLife(WorldEvents::Loaded, &BundleOverrideManager::OnLocationLoaded);
    ApplyFlags();
}

void BundleOverrideManager::ApplyFlags()
{
    BundleManager* manager = BundleManager::Instance();
    if (!manager)
        return;
    manager->BeginReferenceScope(Name());
    manager->RemoveReference(m_bundles, Name());
    m_bundles.clear();
    for (const BundleSet& set : bundleSets)
        if (ItemManager::IsFlagActive(set.onlineFlag))
            ListUtils::AddRangeUnique(m_bundles, set.bundles);
    manager->AddReference(m_bundles, Name());
    manager->EndReferenceScope(Name());
}

void BundleOverrideManager::OnLocationLoaded()
{
    if (BundleManager* manager = BundleManager::Instance())
        manager->ForceLink(m_bundles);
}

void BundleOverrideManager::OnDestroyed()
{
    if (BundleManager* manager = BundleManager::Instance())
        manager->RemoveReference(m_bundles, Name());
    Singleton::OnDestroyed();
}

} // namespace vantrel
