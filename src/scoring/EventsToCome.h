// What goals, stunts and comments hear of things that are still being built. Each goes as soon as its class stands.
#pragma once

#include "core/Common.h"
#include "ui/run/GUIScreen_GamePhoto.h"
#include "world/GhostBehaviour.h"
#include "world/life/Ghosts.h"
#include "world/life/LowGravity.h"
#include "world/life/ReactiveProps.h"
#include "world/life/RopeGuests.h"

namespace vantrel {

class Powerup;

// Of matches: on whom, and what.
struct PowerupManager {
    static inline StaticEvent<int, Powerup&> ClientPowerupUsed;
};

} // namespace vantrel
