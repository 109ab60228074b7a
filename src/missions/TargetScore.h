// What a run can beat next: a medal, a friend, or the player himself.
#pragma once

#include "core/Common.h"

#include <string>

namespace vantrel {

class Reward;

enum class TargetScoreSource { Medal, Local, Friend, Global };

struct TargetScore {
    TargetScoreSource Source = TargetScoreSource::Medal;
    int Score = 0;
    // Translated.
    std::string DisplayName;
    std::string PlayerId;
    std::string IconName;
    int RewardStars = 0;
    Ref<vantrel::Reward> Reward;
    bool IsBeaten = false;
};

} // namespace vantrel
