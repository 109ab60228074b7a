// What goals, stunts and comments hear of things that are still being built. Each goes as soon as its class stands.
#pragma once

#include "core/Common.h"

namespace vantrel {

class GUIScreen;
class InteractionTrigger;
class Player;

// What lives on the slopes.
struct BurnOnBypass {
    static inline StaticEvent<Player&, InteractionTrigger&, const std::string&> BurnedOnBypass;
};
struct GhostBehaviour {
    static inline StaticEvent<GhostBehaviour&> GhostHaunt;
    // Those that are there now.
    static inline std::vector<GhostBehaviour*> Instances;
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

// Photos, with their id.
struct GUIScreen_GamePhoto {
    static inline StaticEvent<> BeforePhotoTaken;
    static inline StaticEvent<int> PhotoTaken;
    static inline StaticEvent<> PhotoCancelled;
};

} // namespace vantrel
