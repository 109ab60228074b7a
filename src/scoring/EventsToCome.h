// What goals, stunts and comments hear of things that are still being built. Each goes as soon as its class stands.
#pragma once

#include "core/Common.h"

namespace vantrel {

class GUIScreen;
class InteractionTrigger;
class Player;
class Powerup;

// What lives on the slopes.
struct BurnOnBypass {
    static inline StaticEvent<Player&, InteractionTrigger&, const std::string&> BurnedOnBypass;
};
struct GhostSpawner {
    static inline StaticEvent<> Spawned;
};
struct LowGravity {
    static inline StaticEvent<> Activated;
    static inline StaticEvent<> Deactivated;
};
struct RopeNPC {
    static inline StaticEvent<> PlayerInteracted;
};

// Of matches: on whom, and what.
struct PowerupManager {
    static inline StaticEvent<int, Powerup&> ClientPowerupUsed;
};

// Photos, with their id.
struct GUIScreen_GamePhoto {
    static inline StaticEvent<> BeforePhotoTaken;
    static inline StaticEvent<int> PhotoTaken;
    static inline StaticEvent<> PhotoCancelled;
};

} // namespace vantrel
