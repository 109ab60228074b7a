// The one writer of the time scale. Everything that slows the game makes a request under a name; the slowest wins.
#pragma once

#include "core/Singleton.h"

#include <map>

namespace vantrel {

class TimeScaleManager : public Singleton<TimeScaleManager> {
    COMPONENT(TimeScaleManager, Singleton<TimeScaleManager>)
public:
    // 0..1; a request of 1 weighs nothing. Without a manager nothing happens.
    static void SetTimeScale(const std::string& requestId, float timeScale);
    static void Reset();

private:
    void Apply() const;

    std::map<std::string, float> m_requests;
};

// The game stands still from Hold to Release, or until its owner is gone. For screens that cover the game.
class TimeStop {
public:
    explicit TimeStop(const char* requestId) : m_requestId(requestId) {}
    ~TimeStop() { Release(); }
    TimeStop(const TimeStop&) = delete;

    void Hold()
    {
        TimeScaleManager::SetTimeScale(m_requestId, 0);
        m_isHeld = true;
    }
    void Release()
    {
        if (std::exchange(m_isHeld, false))
            TimeScaleManager::SetTimeScale(m_requestId, 1);
    }

private:
    const char* m_requestId;
    bool m_isHeld = false;
};

} // namespace vantrel
