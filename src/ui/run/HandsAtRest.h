// Hands go on for a while after a ride: what they press then isn't meant for the screen that has come over it.
#pragma once

#include "core/Common.h"

namespace vantrel {

class HandsAtRest {
public:
    // Real seconds without a press.
    static constexpr double Rest = 0.5;

    // Something new asks for an answer. Keys and pads can give it at the earliest after so many real seconds. Who
    // hammers on and on for the longer time means it, too.
    void Begin(double seconds = Rest, double secondsAtMost = 1e9);
    // In every frame.
    void Update();
    // From then on every press is meant.
    bool HaveRested() const { return m_haveRested; }
    // The same for a finger or the mouse, which aims at what it presses: only who hammers doesn't mean it.
    bool DoesTouchCount();

private:
    double m_readyTime = 0;
    double m_latestTime = 0;
    bool m_haveRested = false;
};

} // namespace vantrel
