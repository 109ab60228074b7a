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
    // Who hammers for so long isn't thinking of the ride any more.
    static constexpr double Longest = 10;

    // Something new asks for an answer. Keys and pads can give it at the earliest after so many real seconds, when it
    // was seen, and once they have rested for the others.
    void Begin(double seconds = ShortRest, double rest = Rest);
    // Whether this press may cost him something. Who hammers never means that, however long he does.
    bool MaySpend() const;
    // In every frame.
    void Update();
    // From then on every press is meant.
    bool HaveRested() const { return m_haveRested; }
    // The same for a finger or the mouse, which aims at what it presses: only who hammers doesn't mean it.
    bool DoesTouchCount();

private:
    double m_readyTime = 0;
    double m_latestTime = 0;
    double m_rest = Rest;
    bool m_haveRested = false;
};

} // namespace vantrel
