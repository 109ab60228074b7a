// How much of a slope is new to whoever rides often.
#pragma once

#include <string>

namespace vantrel {

// A row for each world, of so many slopes laid without riding.
std::string TellSlopes(int rides);

} // namespace vantrel
