// Many rides one after the other, on one save game: what the player has earned, bought and reached by when.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace vantrel {

struct Skill;

// In a game that has just begun. A table with a row for each half hour, what is left to win after every four hours, and
// the rides that each goal took. After every four hours all is saved, and may be kept.
std::string LiveCareer(const Skill& skill, uint32_t seed, double hours,
                       const std::function<void(int hours)>& keep = {});
// Lets the rider ride this many times and buy in between, and returns all that the commentator has said.
std::string ListenToRides(const Skill& skill, uint32_t seed, int rides);

} // namespace vantrel
