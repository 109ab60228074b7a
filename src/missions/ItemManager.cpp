#include "missions/ItemManager.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(ItemManager)

bool ItemManager::IsFlagActive(const std::string& flag)
{
    ItemManager* manager = Instance();
    return manager && std::find(manager->m_activeFlags.begin(), manager->m_activeFlags.end(), flag) !=
                          manager->m_activeFlags.end();
}

void ItemManager::SetFlagActive(const std::string& flag, bool active)
{
    ItemManager* manager = Instance();
    if (!manager || IsFlagActive(flag) == active)
        return;
    if (active)
        manager->m_activeFlags.push_back(flag);
    else
        std::erase(manager->m_activeFlags, flag);
    FlagsChanged.Raise();
}

} // namespace vantrel
