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
    // This player has used a powerup: on whom, and which one.
    Event<int, Powerup&> ClientPowerupUsed;
    // Powerups are over, as the ride or its world is: whatever is still on its way to this player may go.
    static inline StaticEvent<> Ended;

    // Answers whom the player has aimed at, 0 for nobody, and ends the aiming: for each powerup he aims anew.
    static inline PerGame<Delegate<int()>> TakeChosenTarget;

    // Those of the present world. Empty while there is none.
    const std::vector<Ref<Powerup>>& PowerupList() const { return m_powerupList; }
    void SetPowerupList(const std::vector<Ref<Powerup>>& powerups) { m_powerupList = powerups; }
    // Null for an unknown name, and where there is no manager.
    static Powerup* FindPowerup(const std::string& name);

    // Tell the host what this player has taken from a crate, and what he uses. Only in matches.
    void ClientPickUpPowerup(const Powerup& powerup);
    void ClientUsePowerup(Powerup& powerup);
    // Ends whatever still acts on this player.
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
