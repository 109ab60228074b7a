// For those who write content: what can be set in a class.
#pragma once

#include <string_view>

namespace engine {

// Prints each field with what it expects and its default; without a name, all classes by room. False when there is no
// such class.
bool Describe(std::string_view className);

} // namespace engine
