// The one writer of the time scale. Whoever slows the game files a request under a name; the slowest wins.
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

} // namespace vantrel
