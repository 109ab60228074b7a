// One player of a trial of matches: the whole game with a scripted rider, from the title to the last podium.
#pragma once

#include "net/Blackboard.h"

#include <atomic>

namespace vantrel {

struct MatchTrial;

inline constexpr const char* MatchPlayers[Blackboard::MAX_PLAYERS] = {"Hanna", "Mira", "Otto", "Pia"};

// Frames that each game has run, for all of them: nobody gets ahead of the others, however fast they are. Behind them
// stand the number of the match that is ridden, 0 before the first, and the frame in which the trouble began.
using MatchPace = std::atomic<int64_t>[Blackboard::MAX_PLAYERS + 2];

// The first one is the host. What he sees is added to the file "matches" in the folder.
void PlayOnDevice(const MatchTrial& trial, int index, MatchPace& pace, const std::string& folder);

} // namespace vantrel
