// The powerups of the present world: from the crate to the host, and from the host to this player.
#pragma once

#include "core/Singleton.h"

#include <string>
#include <vector>

namespace vantrel {

class BlackboardMessage;
class Powerup;

class PowerupManager : public Singleton<PowerupManager> {
    COMPONENT(PowerupManager, Singleton<PowerupManager>)
public:
    // By this player: on whom, and what.
    Event<int, Powerup&> ClientPowerupUsed;
    // Whatever still comes at this player may go.
    static inline StaticEvent<> Ended;

    // Whom the player has aimed at, who aims anew after it; 0 for nobody.
    static inline PerGame<Delegate<int()>> TakeChosenTarget;

    // Empty while there is no world.
    const std::vector<Ref<Powerup>>& PowerupList() const { return m_powerupList; }
    void SetPowerupList(const std::vector<Ref<Powerup>>& powerups) { m_powerupList = powerups; }
    // Null for an unknown name, and where there is no manager.
    static Powerup* FindPowerup(const std::string& name);

    // Only in matches.
    void ClientPickUpPowerup(const Powerup& powerup);
    void ClientUsePowerup(Powerup& powerup);
    // What still acts on this player is over.
    void EndPowerups();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void OnLocationLoaded();
    void OnLocationUnloaded();
    void OnMessageReceived(BlackboardMessage& message);

    std::vector<Ref<Powerup>> m_powerupList;
};

} // namespace vantrel
