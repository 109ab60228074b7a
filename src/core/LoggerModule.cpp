#include "core/LoggerModule.h"

#include "engine/system/Log.h"
#include "engine/system/Options.h"
#include "engine/system/PerGame.h"
#include "engine/system/Preferences.h"
#include "engine/system/Time.h"

#include <map>

namespace Orwick::Rimvale::Logger {

using namespace engine;

static Option<bool> s_debugLog{"--debug-log", "also log messages for developers"};

static PerGame<bool> s_enabled{true};
static PerGame<std::map<const LoggerModule*, LoggerDetail>> s_details;

bool AllLogs::Enabled() { return *s_enabled; }
void AllLogs::SetEnabled(bool enabled) { s_enabled = enabled; }

static std::vector<LoggerModule*>& AllModules()
{
    static std::vector<LoggerModule*> modules;
    return modules;
}

const std::vector<LoggerModule*>& LoggerModule::Instances() { return AllModules(); }

LoggerModule::LoggerModule(std::string name, LoggerDetail defaultDetail)
    : m_name(std::move(name)), m_prefix("[" + m_name + "] "), m_defaultDetail(defaultDetail)
{
    AllModules().push_back(this);
}

LoggerDetail LoggerModule::Detail() const
{
    auto [detail, isNew] = s_details->try_emplace(this);
    if (isNew)
        detail->second = LoggerDetail(Preferences::GetInt("logger:" + m_name, int(m_defaultDetail)));
    return detail->second;
}

void LoggerModule::Write(LoggerDetail detail, std::string_view message, const FormatValues& args) const
{
    if (!AllLogs::Enabled() || Detail() < detail)
        return;
    std::string line = m_prefix + (args.empty() ? std::string(message) : FormatWith({}, message, args));
    engine::Log::Write(detail == LoggerDetail::All       ? Severity::Info
                       : detail == LoggerDetail::Warning ? Severity::Warning
                                                         : Severity::Error,
                       line);
}

bool Debug::IsOn() { return s_debugLog.IsGiven(); }
void Debug::Write(const std::string& line) { engine::Log::Info(line); }

} // namespace Orwick::Rimvale::Logger

namespace Quenlow {

namespace {

constexpr size_t MostLines = 1000;

struct Captured {
    std::vector<std::string> lines;
    double lastDate = 0;
};
engine::PerGame<Captured> s_captured;

void Capture(engine::Severity, std::string_view line)
{
    s_captured->lines.emplace_back(line);
    s_captured->lastDate = engine::Time::WallClock();
    if (s_captured->lines.size() > MostLines)
        s_captured->lines.erase(s_captured->lines.begin());
}

// Removed first, so that it listens only once, however often this is called.
void Listen()
{
    engine::Log::RemoveListener(Capture);
    engine::Log::AddListener(Capture);
}

} // namespace

std::vector<std::string>& Logger::Logs()
{
    Listen();
    return s_captured->lines;
}

double Logger::LastLogDate()
{
    Listen();
    return s_captured->lastDate;
}

} // namespace Quenlow
