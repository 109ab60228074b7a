// Lines about what the game does. Log::Info("Loaded ", name, " in ", seconds, " s")
#pragma once

#include "engine/system/Text.h"

namespace engine {

enum class Severity { Info, Warning, Error };

struct Log {
    template <class... Parts>
    static void Info(const Parts&... parts)
    {
        Write(Severity::Info, Concat(parts...));
    }
    template <class... Parts>
    static void Warning(const Parts&... parts)
    {
        Write(Severity::Warning, Concat(parts...));
    }
    template <class... Parts>
    static void Error(const Parts&... parts)
    {
        Write(Severity::Error, Concat(parts...));
    }
    static void Write(Severity severity, std::string_view line);

    // Every line also goes here. A listener's own lines do not come back to it.
    using Listener = void (*)(Severity, std::string_view line);
    static void AddListener(Listener listener);
    static void RemoveListener(Listener listener);

    // Tests that provoke errors keep them off the terminal.
    static void SetTerminal(bool on);
};

} // namespace engine
