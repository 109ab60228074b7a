// Chance for identifiers and secrets.
#pragma once

#include <cstddef>
#include <string>

namespace engine {

// Fills the memory from the operating system's source for secrets. Cannot fail: without such a source the game ends.
void SecureBytes(void* bytes, size_t count);
// This many digits.
std::string SecureHex(size_t count);

} // namespace engine
