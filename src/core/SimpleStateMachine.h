// A state out of an enumeration, with the time spent in it. Its owner calls UpdateState every frame.
#pragma once

#include "core/Common.h"
#include "engine/system/Time.h"

namespace vantrel {

template <class T>
class SimpleStateMachine {
public:
    Event<T> StateEntered;
    // The state that ends and the one that follows.
    Event<T, T> StateExited;
    // With the real and the game time that it has been in the state, this frame included.
    Event<T, float, float> StateUpdated;

    T State() const { return m_state; }
    float StateRealTime() const { return float(Time::RealSinceStart() - m_stateStartTime); }
    float StateGameTime() const { return m_stateTotalDeltaTime; }

    // Listeners may change the state again; that change is finished first.
    void SetState(T state, bool allowReEntry = false)
    {
        if (state == m_state && m_initialised && !allowReEntry)
            return;
        if (m_initialised)
            StateExited.Raise(m_state, state);
        m_initialised = true;
        m_state = state;
        m_stateStartTime = Time::RealSinceStart();
        m_stateTotalDeltaTime = 0;
        StateEntered.Raise(state);
    }

    void UpdateState()
    {
        m_stateTotalDeltaTime += Time::Delta();
        if (m_initialised)
            StateUpdated.Raise(m_state, StateRealTime(), m_stateTotalDeltaTime);
    }

private:
    T m_state{};
    bool m_initialised = false;
    double m_stateStartTime = 0;
    float m_stateTotalDeltaTime = 0;
};

} // namespace vantrel

namespace Quenlow {
template <class T>
using SimpleStateMachine = vantrel::SimpleStateMachine<T>;
}
