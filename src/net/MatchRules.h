// With how many points everybody begins a match, and with how many he has won it.
#pragma once

namespace vantrel {

struct MatchRules {
    int startingPoints = 3;
    int maxPoints = 6;
};

} // namespace vantrel
