// Hands go on for a while after a ride: what they press then isn't meant for the screen that has come over it.
#pragma once

#include "core/Common.h"

namespace vantrel {

class HandsAtRest {
public:
    // Real seconds without a press.
    static constexpr double Rest = 0.5;
    // Enough where nothing is spent: quick hands press a button twice in a second, and mean it.
    static constexpr double ShortRest = 0.3;

    // Something new asks for an answer. Keys and pads can give it at the earliest after so many real seconds, when it
    // was seen, and once they have rested for the others.
    void Begin(double seconds = ShortRest, double rest = Rest);
    // Whether this press may cost him something: who hammers, or has pressed just when it came, hasn't seen yet what it
    // would be.
    bool MaySpend() const;
    // Whether this press answers what has come, where nothing is spent: who hammers on has seen it after a while.
    bool IsAnswer() const;
    // In every frame.
    void Update();
    // Updates, too. Space presses what is chosen, but not while it still means a jump.
    void PressByJumpKey();
    // From then on every press is meant.
    bool HaveRested() const { return m_haveRested; }
    // A touch counts at once, unless the ride's hammering goes on; even then after a while.
    bool DoesTouchCount();
    // Of real time, since it was asked. Where nothing is spent, who hammers needn't wait so long.
    double Seconds() const;

private:
    double m_readyTime = 0;
    double m_beginTime = 0;
    double m_leastSeconds = 0;
    double m_rest = Rest;
    bool m_haveRested = false;
};

} // namespace vantrel
