#include "missions/UnlockableObject.h"

#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "missions/ItemManager.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(UnlockableObject, requiredItem, chance, unlockedObject, lockedObject)

void UnlockableObject::Refresh()
{
    Location* location = Location::Instance();
    float start = location ? location->AccumulatedOriginOffset().x : 0;
    bool isUnlocked = ItemManager::Instance() && ItemManager::Instance()->IsItemEquipped(requiredItem) &&
                      GetTransform().WorldPosition().x > start && Random::Value() <= chance;
    unlockedObject->SetActive(isUnlocked);
    if (lockedObject)
        lockedObject->SetActive(!isUnlocked);
}

} // namespace vantrel
