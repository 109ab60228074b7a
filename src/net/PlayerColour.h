// Behind the faces of a match, the same on all devices: new games have two faces only, and names are seen now and then.
#pragma once

#include "core/Common.h"
#include "engine/system/Maths.h"

namespace vantrel {

class Blackboard;

// Kept until the next match, whoever leaves.
Color PlayerColour(const Blackboard& match, int playerUID);

} // namespace vantrel
