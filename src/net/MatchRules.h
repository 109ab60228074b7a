// With how much everybody begins a match, and with how much he has won it.
#pragma once

namespace vantrel {

struct MatchRules {
    int startingPoints = 3;
    int maxPoints = 6;
};

} // namespace vantrel
