#include "bench/Bench.h"

#include "engine/system/Text.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

struct Cost {
    double processorSeconds = std::numeric_limits<double>::infinity();
    double megabytes = std::numeric_limits<double>::infinity();
};

// What a whole game of its own takes, without a display or sound.
Cost Play(const std::vector<std::string>& options)
{
    namespace fs = std::filesystem;
    std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "vantrel";
    std::string data = fs::temp_directory_path() / engine::Concat("vantrel-start-", getpid());
    std::vector<const char*> arguments{program.c_str(), "--data", data.c_str()};
    for (const std::string& option : options)
        arguments.push_back(option.c_str());
    arguments.push_back(nullptr);
    std::fflush(stdout);
    pid_t game = fork();
    if (game == 0) {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        if (std::freopen("/dev/null", "w", stdout))
            execv(program.c_str(), const_cast<char**>(arguments.data()));
        _exit(1);
    }
    // What the system reports of a child's memory at its end includes ours, as the child began as a copy. So its own is
    // read while it runs.
    double kilobytes = 0;
    rusage used{};
    int ending = 0;
    while (wait4(game, &ending, WNOHANG, &used) == 0) {
        std::ifstream status(engine::Concat("/proc/", game, "/status"));
        std::string told{std::istreambuf_iterator<char>(status), {}};
        size_t peak = told.find("VmHWM:");
        if (told.starts_with("Name:\tvantrel\n") && peak != told.npos)
            kilobytes = std::strtod(told.c_str() + peak + 6, nullptr);
        usleep(2000);
    }
    fs::remove_all(data);
    if (ending != 0)
        return {};
    auto seconds = [](timeval time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    return {seconds(used.ru_utime), kilobytes / 1024};
}

const Bench s_picture{"processor time until the first picture is seen : 0.6 s", [] {
                          return BenchRatio{Play({"--seconds", "0.05"}).processorSeconds, 0.6, 1};
                      }};

const Bench s_memory{"memory of a ride without a window : 150 MB", [] {
                         return BenchRatio{
                             Play({"--headless", "--mission", "missions/WorldMountain", "--seconds", "60"}).megabytes,
                             150, 1};
                     }};

} // namespace
