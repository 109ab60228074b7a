#include "threats/TrickShotManager.h"

#include "engine/system/Preferences.h"
#include "threats/CollectableManager.h"

namespace vantrel {

static constexpr const char* DisabledKey = "disable_automatic_photos";

bool TrickShotManager::DisableAutomaticPhotos() { return Preferences::GetInt(DisabledKey) == 1; }

void TrickShotManager::SetDisableAutomaticPhotos(bool disable)
{
    Preferences::SetInt(DisabledKey, disable);
    if (CollectableManager* manager = CollectableManager::Instance())
        manager->RefreshCanSpawnStates();
}

} // namespace vantrel
