// Hands go on for a while after a ride: what they press then isn't meant for the screen that has come over it.
//
// A screen says when it asks something, and calls Update in every frame. Whether a press is an answer depends on what
// it would do: one that spends something has to be meant more surely than one that only leads on.
#pragma once

#include "core/Common.h"

namespace vantrel {

class HandsAtRest {
public:
    // Real seconds without a press after which the next one is meant.
    static constexpr double Rest = 0.5;
    // Enough where nothing is spent: quick hands press a button twice in a second, and mean it.
    static constexpr double ShortRest = 0.3;

    // To be called when the question is seen. Nothing answers it for this many real seconds, and keys and pads only
    // once they have rested.
    void Begin(double seconds = ShortRest, double rest = Rest);
    void Update();
    // Calls Update, and lets the key that jumps press the chosen button once it doesn't mean a jump any more.
    void PressByJumpKey();

    // For a press that costs something. A player who hammers hasn't seen yet what it would be.
    bool MaySpend() const;
    // For one that only leads on. A player who hammers has seen it after a while, too.
    bool IsAnswer() const;
    // For keys and pads as a whole. From then on every press is meant.
    bool HaveRested() const { return m_haveRested; }
    // For fingers and the mouse, which aim at what they press: it is enough that they rested before this press, and
    // after some seconds not even that is asked.
    bool DoesTouchCount();
    // In real time, since the question was seen.
    double Seconds() const;

private:
    double m_readyTime = 0;
    double m_beginTime = 0;
    double m_leastSeconds = 0;
    double m_rest = Rest;
    bool m_haveRested = false;
};

} // namespace vantrel
