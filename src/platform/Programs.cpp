#include "platform/Programs.h"

#include "engine/system/Lists.h"
#include "engine/system/Text.h"

#include <algorithm>
#include <cstdlib>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

namespace platform {

static std::vector<pid_t> s_running;

static void Collect()
{
    std::erase_if(s_running, [](pid_t one) { return waitpid(one, nullptr, WNOHANG) != 0; });
}

pid_t Programs::Start(std::vector<std::string> arguments, int output)
{
    Collect();
    std::vector<char*> texts;
    for (std::string& one : arguments)
        texts.push_back(one.data());
    texts.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (output >= 0)
        posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
    pid_t program = 0;
    bool hasStarted = posix_spawnp(&program, texts[0], &actions, nullptr, texts.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    if (!hasStarted)
        return 0;
    s_running.push_back(program);
    return program;
}

bool Programs::IsRunning(pid_t program)
{
    Collect();
    return engine::Contains(s_running, program);
}

bool Programs::IsInstalled(const std::string& name)
{
    const char* path = std::getenv("PATH");
    for (std::string_view folder : engine::Split(path ? path : "", ':'))
        if (access(engine::Concat(folder, "/", name).c_str(), X_OK) == 0)
            return true;
    return false;
}

} // namespace platform
