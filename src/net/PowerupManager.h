// The powerups of the present world.
#pragma once

#include "core/Singleton.h"

#include <string>
#include <vector>

namespace vantrel {

class Powerup;

class PowerupManager : public Singleton<PowerupManager> {
    COMPONENT(PowerupManager, Singleton<PowerupManager>)
public:
    // By this player: on whom, and what.
    Event<int, Powerup&> ClientPowerupUsed;

    // Empty while there is no world.
    const std::vector<Ref<Powerup>>& PowerupList() const { return m_powerupList; }
    void SetPowerupList(const std::vector<Ref<Powerup>>& powerups) { m_powerupList = powerups; }
    // Null for an unknown name, and where there is no manager.
    static Powerup* FindPowerup(const std::string& name);

private:
    std::vector<Ref<Powerup>> m_powerupList;
};

} // namespace vantrel
