// Pictures of rides that nobody watches.
#pragma once

#include "engine/picture/Image.h"

namespace vantrel {

// Runs one frame, and returns what a player would see in it.
engine::Image RunFrameForPicture();

} // namespace vantrel
