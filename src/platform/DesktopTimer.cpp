#include "platform/DesktopTimer.h"

#include "engine/content/Loader.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Text.h"
#include "platform/Notifications.h"
#include "platform/Programs.h"

#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <unistd.h>

namespace platform {

using namespace engine;

namespace {

// The path of the timer's two files, without their endings.
std::string UnitPath()
{
    const char* settings = std::getenv("XDG_CONFIG_HOME");
    const char* home = std::getenv("HOME");
    return Concat(settings && *settings ? settings : Concat(home ? home : "", "/.config"),
                  "/systemd/user/vantrel-notices");
}

std::string OwnProgram()
{
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/exe", error).string();
}

// Quoted as the timer's files want it: a path may have anything in it.
std::string Quoted(const std::string& text)
{
    std::string quoted = "\"";
    for (char c : text)
        if (c == '"' || c == '\\')
            quoted += {'\\', c};
        else if (c == '%')
            quoted += "%%";
        else if (c == '\n')
            quoted += "\\n";
        else
            quoted += c;
    return quoted + "\"";
}

std::string ServiceText()
{
    // The timer starts the program in the player's home, and not where the game was started: the folder needs its whole
    // path.
    std::error_code error;
    std::string folder = std::filesystem::absolute(Files::DataFolder(), error).string();
    // The colon keeps a $ in the paths from being taken for a variable.
    return Concat("[Unit]\nDescription=Notices of Vantrel\n\n[Service]\nExecStart=:", Quoted(OwnProgram()),
                  " --notices ", Quoted(folder), "\n");
}

std::string TimerText(const std::vector<double>& dates)
{
    std::string text = "[Unit]\nDescription=Notices of Vantrel\n\n[Timer]\n";
    for (double date : dates) {
        auto seconds = std::time_t(date);
        std::tm parts;
        char line[64];
        std::strftime(line, sizeof line, "OnCalendar=%Y-%m-%d %H:%M:%S UTC\n", gmtime_r(&seconds, &parts));
        text += line;
    }
    // What fell due while the computer was off comes when it is on again.
    return text + "Persistent=true\n\n[Install]\nWantedBy=timers.target\n";
}

// In these scripts $0 is the UnitPath.
constexpr const char* TakeUp = "systemctl --user daemon-reload && systemctl --user enable vantrel-notices.timer && "
                               "systemctl --user restart vantrel-notices.timer";
constexpr const char* TakeAway = "systemctl --user disable --now vantrel-notices.timer; "
                                 "systemctl --user clean --what=state vantrel-notices.timer; "
                                 "rm -f \"$0.timer\" \"$0.service\"; systemctl --user daemon-reload";

pid_t s_change = 0;

} // namespace

bool DesktopTimer::IsAvailable()
{
    const char* session = std::getenv("XDG_RUNTIME_DIR");
    std::error_code error;
    return session && std::filesystem::exists(Concat(session, "/systemd/private"), error) &&
           Programs::IsInstalled("systemctl") && Programs::IsInstalled("notify-send");
}

bool DesktopTimer::Set(const std::vector<double>& dates)
{
    if (Programs::IsRunning(s_change))
        return false;
    std::string path = UnitPath();
    auto present = Files::Read(path + ".timer");
    if (dates.empty()) {
        if (present)
            s_change = Programs::Start({"sh", "-c", TakeAway, path});
        return true;
    }
    std::string timer = TimerText(dates), service = ServiceText();
    if (present == timer && Files::Read(path + ".service") == service)
        return true;
    if (Files::MakeFolder(path.substr(0, path.rfind('/'))) && Files::Write(path + ".service", service) &&
        Files::Write(path + ".timer", timer))
        s_change = Programs::Start({"sh", "-c", TakeUp});
    return true;
}

pid_t DesktopTimer::ShowNotice(const std::string& title, const std::string& text, int answers)
{
    std::vector<std::string> arguments{"notify-send", "--app-name=Vantrel"};
    if (const std::string* icon = ContentIndex::Get().FindPath("interface/Window.png"))
        arguments.push_back("--icon=" + *icon);
    if (answers >= 0)
        arguments.push_back("--action=default=Vantrel");
    arguments.insert(arguments.end(), {"--", title, text});
    return Programs::Start(arguments, answers);
}

int DesktopTimer::ShowNotices(const std::string& dataFolder)
{
    Log::SetTerminal(false);
    int answers[2];
    if (pipe2(answers, O_CLOEXEC) != 0)
        return 1;
    std::vector<pid_t> shown;
    do {
        // The folder is in use: the game runs, and shows its notices itself.
        if (!Files::UseDataFolder(dataFolder))
            return 0;
        Notifications::ReadAgain();
        Notifications::ShowDue(
            [&](const Notification& one) { shown.push_back(ShowNotice(one.title, one.text, answers[1])); });
        Files::LeaveDataFolder();
        // Another one may fall due while this one is still to be seen.
        pollfd wait{answers[0], POLLIN, 0};
        if (poll(&wait, 1, 10000) > 0) {
            std::string program = OwnProgram();
            execl(program.c_str(), program.c_str(), "--data", dataFolder.c_str(), nullptr);
            return 1;
        }
        std::erase_if(shown, [](pid_t one) { return !Programs::IsRunning(one); });
    } while (!shown.empty());
    return 0;
}

} // namespace platform
