#include "engine/system/Log.h"

#include "engine/system/Time.h"

#include <cstdio>
#include <mutex>

namespace engine {

static std::recursive_mutex s_mutex;
static std::vector<Log::Listener> s_logListeners;
static bool s_terminal = true;
static bool s_telling = false;

void Log::Write(Severity severity, std::string_view line)
{
    std::scoped_lock lock(s_mutex);
    if (s_terminal) {
        // So a complaint stands between the right lines, also where all go into one file.
        if (severity != Severity::Info)
            std::fflush(stdout);
        const char* mark = severity == Severity::Error ? "ERROR " : severity == Severity::Warning ? "warning " : "";
        std::fprintf(severity == Severity::Info ? stdout : stderr, "%8.2f  %s%.*s\n", Time::RealSinceStart(), mark,
                     int(line.size()), line.data());
    }
    if (s_telling)
        return;
    s_telling = true;
    for (size_t i = 0; i < s_logListeners.size(); i++)
        s_logListeners[i](severity, line);
    s_telling = false;
}

void Log::AddListener(Listener listener)
{
    std::scoped_lock lock(s_mutex);
    s_logListeners.push_back(listener);
}

void Log::RemoveListener(Listener listener)
{
    std::scoped_lock lock(s_mutex);
    std::erase(s_logListeners, listener);
}

void Log::SetTerminal(bool on)
{
    std::scoped_lock lock(s_mutex);
    s_terminal = on;
}

} // namespace engine
