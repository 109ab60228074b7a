// How much of a slope is new to a player who rides often.
#pragma once

#include <string>

namespace vantrel {

// A row for each world, of this many slopes laid without riding.
std::string TellSlopes(int rides);

} // namespace vantrel
