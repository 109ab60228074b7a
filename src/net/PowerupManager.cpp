#include "net/PowerupManager.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "net/Powerup.h"

namespace vantrel {

FIELDS(PowerupManager)

Powerup* PowerupManager::FindPowerup(const std::string& name)
{
    return Instance() ? ListUtils::FindByName(Instance()->m_powerupList, name).Get() : nullptr;
}

} // namespace vantrel
