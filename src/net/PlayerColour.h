// The colour behind a player's face in a match, the same on all devices: new games have only two faces to choose from,
// and names are seen only now and then.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Blackboard;

// Kept until the next match, no matter who leaves.
Color PlayerColour(const Blackboard& match, int playerUID);

} // namespace vantrel
