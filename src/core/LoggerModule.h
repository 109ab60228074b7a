// Named channels of the log. A device preference "logger:" + name raises or lowers each: 0 nothing, 1 errors, 2
// warnings too, 3 all.
#pragma once

#include "core/Common.h"
#include "core/Debug.h"
#include "engine/language/Format.h"

#include <string>
#include <vector>

namespace Orwick::Rimvale::Logger {

enum class LoggerDetail { None, Error, Warning, All };

struct AllLogs {
    static bool Enabled();
    static void SetEnabled(bool enabled);
};

class LoggerModule {
public:
    explicit LoggerModule(std::string name, LoggerDetail defaultDetail = LoggerDetail::All);

    const std::string& Name() const { return m_name; }
    // Read from the preference at the first need, and kept for the game.
    LoggerDetail Detail() const;
    bool Enabled() const { return Detail() == LoggerDetail::All; }

    // With {0}, {1} for the arguments. Without arguments the message is taken as it is, whatever it contains.
    template <class... Args>
    void Log(std::string_view message, const Args&... args) const
    {
        Write(LoggerDetail::All, message, {engine::FormatValue(args)...});
    }
    template <class... Args>
    void LogWarning(std::string_view message, const Args&... args) const
    {
        Write(LoggerDetail::Warning, message, {engine::FormatValue(args)...});
    }
    template <class... Args>
    void LogError(std::string_view message, const Args&... args) const
    {
        Write(LoggerDetail::Error, message, {engine::FormatValue(args)...});
    }

    // All that were ever made, in that order.
    static const std::vector<LoggerModule*>& Instances();

private:
    void Write(LoggerDetail detail, std::string_view message, const engine::FormatValues& args) const;

    std::string m_name;
    std::string m_prefix;
    LoggerDetail m_defaultDetail;
};

// Stands where a build has a channel switched off.
class DisabledLoggerModule {
public:
    explicit DisabledLoggerModule(std::string name) : m_name(std::move(name)) {}
    const std::string& Name() const { return m_name; }
    bool Enabled() const { return false; }
    void SetEnabled(bool) {}
    template <class... Args>
    void Log(std::string_view, const Args&...) const
    {}
    template <class... Args>
    void LogWarning(std::string_view, const Args&...) const
    {}
    template <class... Args>
    void LogError(std::string_view, const Args&...) const
    {}

private:
    std::string m_name;
};

} // namespace Orwick::Rimvale::Logger

namespace Quenlow {

// The last 1000 lines of the whole log, from its first use on.
struct Logger {
    static std::vector<std::string>& Logs();
    // Seconds since 1970.
    static double LastLogDate();
};

} // namespace Quenlow

namespace vantrel {

using Orwick::Rimvale::Logger::AllLogs;
using Orwick::Rimvale::Logger::DisabledLoggerModule;
using Orwick::Rimvale::Logger::LoggerDetail;
using Orwick::Rimvale::Logger::LoggerModule;

// The game's own channels.
struct Logger {
    static inline DisabledLoggerModule Assets{"Assets"};
    static inline DisabledLoggerModule Notifications{"Notif"};
    static inline DisabledLoggerModule Gifts{"Gifts"};
    static inline DisabledLoggerModule Items{"Items"};
    static inline DisabledLoggerModule Account{"Account"};
    static inline DisabledLoggerModule GUI{"GUI"};
    static inline DisabledLoggerModule Ads{"Ads"};
};

} // namespace vantrel
